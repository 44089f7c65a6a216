/*
 * Draws the backdrops, stores each as an SVG and returns their catalogue entries.
 */
import type { CostumeCatalogueEntry } from "#gui/lib/libraries/catalogue-types.ts";
import { type Assets, firstDrawing } from "./assets.ts";
import { backdrops } from "./backdrops/index.ts";
import { crop, height, width } from "./backdrops/scene.ts";
import { toSvg } from "./figures/svg.ts";

export function makeBackdrops(assets: Assets): CostumeCatalogueEntry[] {
  const scenes = backdrops.map(({ name, tags, draw }) => ({
    name,
    tags,
    svg: toSvg(crop(draw()), { left: 0, top: 0, width, height }),
  }));
  // This one is a finished SVG and skips `crop` and `toSvg`. It still gets the centre computed
  // below, so it has to have the size of the scenes.
  scenes.push({ name: "Hills", tags: ["outdoors"], svg: firstDrawing("hills") });
  return scenes.map(({ name, tags, svg }) => {
    const { assetId, md5ext, dataFormat } = assets.add(svg, "svg");
    const centre = { rotationCenterX: width / 2, rotationCenterY: height / 2 };
    return { name, tags, assetId, bitmapResolution: 1, dataFormat, md5ext, ...centre };
  });
}
