import { isArchive } from "#runtime/serialise/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { randomizeSpritePosition } from "../libraries/random-position.ts";
import { blankCostume, costumeUpload, IMAGE_FILES, isPicture, type NewCostume } from "./costume-upload.ts";
import type { ImportedFile } from "./import-files.ts";

export const SPRITE_FILES = `${IMAGE_FILES}, .sprite2, .sprite3`;

/** Most systems do not know the type of sprite files and name none. */
const SPRITE_TYPES = [
  "",
  "application/x-zorbel2-sprite",
  "application/x-zorbel3-sprite",
  "application/x.zorbel2.sprite",
  "application/x.zorbel3.sprite",
  "application/zip",
];

const newSprite = (name: string, costumes: NewCostume[]) => ({
  name,
  isStage: false,
  x: 0,
  y: 0,
  visible: true,
  size: 100,
  rotationStyle: "all around",
  direction: 90,
  draggable: false,
  currentCostume: 0,
  blocks: {},
  variables: {},
  costumes,
  sounds: [],
});

/** What the runtime takes as a sprite: the file itself, or a new sprite with the file's pictures as costumes. */
export async function spriteFromUploadedFile({ data, type, name }: ImportedFile, vm: VirtualMachine) {
  if (isArchive(data) || (SPRITE_TYPES.includes(type) && !isPicture(data))) return data;
  const sprite = newSprite(name, await costumeUpload(data, type, name, vm));
  randomizeSpritePosition(sprite);
  return sprite;
}

/** A sprite to draw from the start. */
export function blankSprite(name: string, costumeName: string, vm: VirtualMachine) {
  return { ...newSprite(name, [blankCostume(costumeName, vm)]), x: 36, y: 28 };
}
