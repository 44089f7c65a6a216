import type { Sound } from "#runtime/model/records.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { guiLog } from "../log.ts";
import type { CostumeCatalogueEntry, SoundCatalogueEntry, SpriteCatalogueEntry } from "./catalogue-types.ts";
import {
  type CatalogueLoader,
  loadBackdropCatalogue,
  loadCostumeCatalogue,
  loadSoundCatalogue,
  loadSpriteCatalogue,
} from "./catalogues.ts";
import { randomizeSpritePosition } from "./random-position.ts";

// The project always gets a copy: the lists belong to all.

const costumeOf = (entry: CostumeCatalogueEntry) => ({
  name: entry.costumeName ?? entry.name,
  rotationCenterX: entry.rotationCenterX,
  rotationCenterY: entry.rotationCenterY,
  bitmapResolution: entry.bitmapResolution,
  skinId: null,
});

/** To the sprite that is edited now, unless another one is named. */
export const addLibraryCostume = (vm: VirtualMachine, entry: CostumeCatalogueEntry, targetId?: string) =>
  vm.addCostumeFromLibrary(entry.md5ext, costumeOf(entry), targetId);

export const addLibraryBackdrop = (vm: VirtualMachine, entry: CostumeCatalogueEntry) =>
  vm.addBackdrop(entry.md5ext, costumeOf(entry));

/** To the sprite that is edited now, unless another one is named. */
export const addLibrarySound = (vm: VirtualMachine, entry: SoundCatalogueEntry, targetId?: string) => {
  const { format, md5ext: md5, name, rate, sampleCount } = entry;
  return vm.addSound({ format, md5, name, rate, sampleCount }, targetId);
};

/** It keeps its tags, by which add-ons tell it from other new sprites. */
export const addLibrarySprite = (vm: VirtualMachine, entry: SpriteCatalogueEntry) => {
  const sprite = { ...entry, x: 0, y: 0 };
  randomizeSpritePosition(sprite);
  return vm.addSprite(JSON.stringify(sprite));
};

export const logFailedAddition = (error: unknown) => guiLog.error("Something of a library could not be added:", error);

/** Any entry of a list, each as likely as the others. */
async function surprise<Entry>(load: CatalogueLoader<Entry>, isWanted: (entry: Entry) => boolean = () => true) {
  const entries = (await load()).filter(isWanted);
  const entry = entries[Math.floor(Math.random() * entries.length)];
  if (!entry) throw new Error("The library is empty.");
  return entry;
}

export async function addSurpriseCostume(vm: VirtualMachine): Promise<void> {
  const targetId = vm.editingTarget?.id;
  await addLibraryCostume(vm, await surprise(loadCostumeCatalogue), targetId);
}

export const addSurpriseBackdrop = async (vm: VirtualMachine) =>
  addLibraryBackdrop(vm, await surprise(loadBackdropCatalogue));

export async function addSurpriseSound(vm: VirtualMachine): Promise<Sound | undefined> {
  const targetId = vm.editingTarget?.id;
  return addLibrarySound(vm, await surprise(loadSoundCatalogue), targetId);
}

const isFigure = ({ tags }: SpriteCatalogueEntry) => !tags.includes("letters") && !tags.includes("numbers");

export const addSurpriseSprite = async (vm: VirtualMachine) =>
  addLibrarySprite(vm, await surprise(loadSpriteCatalogue, isFigure));
