import { useMemo, useSyncExternalStore } from "react";
import type { AssetLike } from "#runtime/model/records.ts";
import {
  type CustomFont,
  completeRoot,
  getSvgSize,
  inlineSvgFonts,
  loadDrawingLetters,
  needsFonts,
} from "#runtime/svg/index.ts";

/** Anything with a picture, such as a costume's asset. */
export type PictureAsset = Pick<AssetLike, "assetId" | "encodeDataURI"> &
  Partial<Pick<AssetLike, "dataFormat" | "decodeText">>;

/** Larger fonts, in bytes, would weigh too much for pictures that are this small. */
const LARGE_FONT = 1_000_000;

let projectFonts: readonly CustomFont[] = [];
let last = { assetId: "", url: "" };
const listeners = new Set<() => void>();

/** Takes the fonts of the open project, whenever they have changed. */
export function setPictureFonts(fonts: readonly CustomFont[]): void {
  projectFonts = fonts;
  last = { assetId: "", url: "" };
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** For components that show costumes: other fonts need other addresses. */
export const usePictureFonts = (): readonly CustomFont[] => useSyncExternalStore(subscribe, () => projectFonts);

/** An address that shows a costume as a plain image, with the fonts that it names. */
export function getCostumeUrl(asset: PictureAsset): string {
  if (asset.assetId !== last.assetId) last = { assetId: asset.assetId, url: encode(asset) };
  return last.url;
}

/** The address for a component that shows a costume. */
export function useCostumeUrl(asset?: PictureAsset | null): string | undefined {
  const fonts = usePictureFonts();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the address holds the fonts
  return useMemo(() => (asset ? getCostumeUrl(asset) : undefined), [asset, fonts]);
}

let isToBeRenewed = false;

/** Pictures show rare letters in some other font until these are there; all of them then change at once. */
async function renewWith(letters: Promise<unknown> | null): Promise<void> {
  if (!letters || isToBeRenewed) return;
  isToBeRenewed = true;
  await letters;
  isToBeRenewed = false;
  setPictureFonts([...projectFonts]);
}

function encode(asset: PictureAsset): string {
  if (asset.dataFormat === "svg") {
    const text = asset.decodeText?.() ?? "";
    // Browsers cannot scale a drawing that tells nothing of its size.
    const sized = getSvgSize(text, [0, 0]).includes(0) ? completeRoot(text) : null;
    if (sized || needsFonts(text)) {
      void renewWith(loadDrawingLetters(text));
      const fonts = projectFonts.filter(({ data }) => typeof data === "object" && data.byteLength < LARGE_FONT);
      return `data:image/svg+xml;utf8,${encodeURIComponent(inlineSvgFonts(sized ?? text, fonts))}`;
    }
  }
  return asset.encodeDataURI();
}
