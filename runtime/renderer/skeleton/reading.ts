import { renderLog } from "../../util/logger.ts";
import type { Rgba, TransformMix } from "./data.ts";
import type { TransformMixFile } from "./file.ts";

/** Written as rrggbbaa. */
export function colorOf(text: string | undefined): Rgba {
  const [red = 1, green = 1, blue = 1, alpha = 1] = (text?.match(/[\da-f]{2}/gi) ?? []).map(
    (part) => Number.parseInt(part, 16) / 255,
  );
  return [red, green, blue, alpha];
}

/** The shares of a transform constraint; all there is where nothing is said. */
export function transformMixOf(file: TransformMixFile): TransformMix {
  const { rotateMix = 1, translateMix = 1, scaleMix = 1, shearMix = 1 } = file;
  const { mixRotate = rotateMix, mixX = translateMix, mixScaleX = scaleMix, mixShearY = shearMix } = file;
  const { mixY = mixX, mixScaleY = mixScaleX } = file;
  return { rotation: mixRotate, x: mixX, y: mixY, scaleX: mixScaleX, scaleY: mixScaleY, shearY: mixShearY };
}

/** What a file names must be in it. */
export function found<T>(thing: T | null | undefined, what: string, name: string): T {
  if (thing === null || thing === undefined) throw new Error(`the skeleton has no ${what} "${name}"`);
  return thing;
}

/** One of the words that are known for a thing; the first where nothing is said, or something unknown. */
export function wordOf<Word extends string>(words: readonly Word[], text: string | undefined, what: string): Word {
  const known = words.find((word) => word === text);
  if (known === undefined && text !== undefined) noteLeftOut(`${what} "${text}"`);
  return known ?? words[0]!;
}

const named = new Set<string>();

/** Says once what a skeleton would need and does not get. */
export function noteLeftOut(what: string): void {
  if (named.has(what)) return;
  named.add(what);
  renderLog.warn(`Skeletons are shown without their ${what}.`);
}
