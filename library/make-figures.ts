/*
 * Makes the sprites and the entries of the costume library from the figures. For each figure,
 * `store` draws the costumes into a common frame and saves them as SVG files; `add` then builds
 * the sprite and the entries for its single costumes. Pip takes the same way through `add`, but
 * with stored drawings. The sounds must exist beforehand, as sprites only look them up by name.
 */
import type {
  CatalogueCostume,
  CatalogueSound,
  CostumeCatalogueEntry,
  SpriteCatalogueEntry,
} from "#gui/lib/libraries/catalogue-types.ts";
import { type Assets, firstDrawing } from "./assets.ts";
import type { Drawing } from "./figures/drawing.ts";
import { type Figure, figures } from "./figures/index.ts";
import type { Costumes } from "./figures/motion.ts";
import { nameAlone } from "./figures/names.ts";
import { toSvg } from "./figures/svg.ts";

/** The sprites, and each of their costumes on its own. */
export function makeFigures(assets: Assets, sounds: ReadonlyMap<string, CatalogueSound>) {
  const costumesOf: Record<string, CostumeCatalogueEntry[]> = {};
  const sprites: SpriteCatalogueEntry[] = [];
  const add = (
    figure: Pick<Figure, "name" | "tags" | "sounds">,
    own: CatalogueCostume[],
    others: CatalogueCostume[],
  ) => {
    const { name, tags } = figure;
    // Figures need different names: a second one of the same name would empty this list.
    costumesOf[name] = [];
    // `others` go into the costume library only; the sprite below gets just its own.
    for (const costume of [...own, ...others]) {
      if (tags.includes("letters")) {
        // Letters keep the name of their figure, and the name of the costume goes along
        // separately.
        costumesOf[name].push({ ...withTags(name, tags, costume), costumeName: costume.name });
        continue;
      }
      const alone = nameAlone(name, costume.name, costume === own[0]);
      // Without a name of its own, a costume stays in the sprite but not in the costume library.
      if (alone) costumesOf[name].push(withTags(alone, tags, costume));
    }
    const ownSounds = figure.sounds.map((wanted) => {
      const sound = sounds.get(wanted);
      // Stops the whole run rather than making a sprite that lacks a sound.
      if (!sound) throw new Error(`${name} has a sound that is not there: ${wanted}`);
      return sound;
    });
    sprites.push({ name, tags, isStage: false, variables: {}, costumes: own, sounds: ownSounds, blocks: {} });
  };

  for (const figure of figures) {
    const store = (drawings: Costumes): CatalogueCostume[] => {
      // Worked out for each call, so the further costumes have a frame and scale apart from the
      // sprite's own.
      const { frame, scale, centre } = frameOf(figure, Object.values(drawings));
      return Object.entries(drawings).map(([name, drawing]) => {
        const { assetId, md5ext, dataFormat } = assets.add(toSvg(drawing, frame, scale), "svg");
        // A costume with an empty name is called after its figure.
        return { assetId, name: name || figure.name, bitmapResolution: 1, md5ext, dataFormat, ...centre };
      });
    };
    add(figure, store(figure.costumes()), figure.more ? store(figure.more()) : []);
  }
  const wings = ["wings up", "wings down"].map((name) => {
    const { assetId, md5ext, dataFormat } = assets.add(firstDrawing(name.replace(" ", "-")), "svg");
    return { assetId, name, bitmapResolution: 1, md5ext, dataFormat, rotationCenterX: 62, rotationCenterY: 64 };
  });
  add({ name: "Pip", tags: ["animals", "bird"], sounds: ["Chirp"] }, wings, []);
  // Those of a sprite lie together in the library.
  const costumes = Object.keys(costumesOf)
    .sort()
    .flatMap((name) => costumesOf[name]!);
  return { costumes, sprites };
}

function withTags(name: string, tags: string[], costume: CatalogueCostume): CostumeCatalogueEntry {
  // Picks the fields one by one, which drops the costume's own name in favour of the new one.
  const { assetId, bitmapResolution, dataFormat, md5ext, rotationCenterX, rotationCenterY } = costume;
  return { name, tags, assetId, bitmapResolution, dataFormat, md5ext, rotationCenterX, rotationCenterY };
}

/** All costumes of a figure lie in one frame with one centre, so that nothing jumps when they change. */
function frameOf({ size }: Figure, drawings: Drawing[]) {
  // The first drawing alone sets scale and centre, so there has to be one. If it is 28 by 20 and
  // `size` is 84, the scale is 3, and larger costumes may exceed `size`.
  const { width, height, center } = drawings[0]!.bounds;
  const scale = size / Math.max(width, height);
  const all = drawings.map(({ bounds }) => bounds).reduce((one, other) => one.unite(other));
  // Whole pixels of the stage, and one more on each side for the soft edges.
  const left = Math.floor(all.left * scale) - 1;
  const top = Math.floor(all.top * scale) - 1;
  const right = Math.ceil(all.right * scale) + 1;
  const bottom = Math.ceil(all.bottom * scale) + 1;
  // Rounds to half pixels: 10.3 becomes 10.5.
  const round = (value: number) => Math.round(value * 2) / 2;
  // The frame goes back into units of the drawing, because `toSvg` multiplies by the scale again.
  // With scale 3, a left edge at 2.1 gives 6.3, then 6 - 1 = 5 pixels; a centre at x 16 is then 48
  // - 5 = 43 pixels into the picture.
  return {
    scale,
    frame: { left: left / scale, top: top / scale, width: (right - left) / scale, height: (bottom - top) / scale },
    centre: {
      rotationCenterX: round(center.x * scale - left),
      rotationCenterY: round(center.y * scale - top),
    },
  };
}
