// @bench page
import { Renderer, type SpineSkin } from "#runtime/renderer/index.ts";
import { drawFigure, figureFiles, figurePage } from "#runtime/testing/skeleton-figure.ts";
import { framesOf, reportFrames } from "./frames.ts";

/** Large ones that walk across each other, on a stage of twice its own size. */
const COUNT = 20;

export default async function measure(): Promise<void> {
  const renderer = new Renderer(document.createElement("canvas"), -240, 240, -180, 180, [960, 720]);
  const files = figureFiles("newer", drawFigure(figurePage));
  const ids: number[] = [];
  for (let i = 0; i < COUNT; i++) {
    const skin = renderer.getSkin(renderer.createSkeletonSkin()) as SpineSkin;
    await skin.setSkeleton(...files, "", "walk", true);
    ids.push(renderer.createDrawable("sprite"));
    renderer.updateDrawable(ids[i]!, { skinId: skin.id });
  }
  const walk = (touching: boolean) => (frame: number) => {
    for (const [i, id] of ids.entries()) {
      const position = [((i * 24 + frame * 2) % 480) - 240, (i % 5) * 20 - 40] as const;
      renderer.updateDrawable(id, { position: renderer.keepOnStage(id, ...position) });
    }
    if (touching) for (const id of ids) renderer.touchesDrawables(id, ids);
    renderer.draw();
    // Waits until the picture is really there.
    renderer.gl!.readPixels(0, 0, 1, 1, renderer.gl!.RGBA, renderer.gl!.UNSIGNED_BYTE, new Uint8Array(4));
  };
  await reportFrames(`${COUNT} walking skeletons`, await framesOf(200, walk(false)));
  await reportFrames(`${COUNT} walking skeletons that feel each other`, await framesOf(200, walk(true)));
}
