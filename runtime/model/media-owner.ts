import { clamp } from "../util/numbers.ts";
import { uniqueName } from "../util/unique-name.ts";
import type { Costume, Sound } from "./records.ts";
import type { Target } from "./target.ts";
import { VariableScope } from "./variable-scope.ts";

/** The costumes and sounds of a target, which all clones of its sprite share. */
export abstract class MediaOwner extends VariableScope {
  abstract setCostume(index: number): void;

  getCostumes(): Costume[] {
    return this.sprite.costumes_;
  }

  getSounds(): Sound[] {
    return this.sprite.sounds;
  }

  /** The record itself joins the list and may get another name. */
  addCostume(costume: Costume, index = this.sprite.costumes_.length): void {
    this.sprite.addCostumeAt(costume, index);
  }

  /** The only costume stays. */
  deleteCostume(index: number): Costume | undefined {
    const { costumes_ } = this.sprite;
    const costume = costumes_[index];
    if (!costume || costumes_.length === 1) return undefined;
    const wearers = this.sprite.clones.filter((clone) => clone.currentCostume === index);
    this.sprite.costumes = costumes_.toSpliced(index, 1);
    for (const clone of wearers) clone.setCostume(Math.max(0, index - 1));
    return costume;
  }

  /** The result are the targets whose menus in blocks have followed. */
  renameCostume(index: number, name: string): Target[] {
    const costumes = this.sprite.costumes_;
    const costume = costumes[index];
    if (!costume || name.trim() === "" || name === costume.name) return [];
    const oldName = costume.name;
    costume.name = uniqueName(
      name,
      costumes.filter((other) => other !== costume).map((other) => other.name),
    );
    if (!this.isStage) return this.renameInMenus("costumes", oldName, costume.name);
    return this.runtime.targets.filter(
      ({ blocks, isOriginal }) => isOriginal && blocks.renameInMenus("backdrops", oldName, costume.name),
    );
  }

  /** True when the order changed; the worn costume stays worn. */
  reorderCostume(from: number, to: number): boolean {
    const order = moved(this.sprite.costumes_, from, to);
    if (!order) return false;
    this.sprite.costumes = order;
    return true;
  }

  addSound(sound: Sound, index = this.sprite.sounds.length): void {
    this.sprite.addSoundAt(sound, index);
  }

  deleteSound(index: number): Sound | undefined {
    const sound = this.sprite.sounds[index];
    if (!sound) return undefined;
    for (const clone of this.sprite.clones) {
      if (clone.soundChannel) this.sprite.soundBank?.stop(sound.soundId, clone.soundChannel);
    }
    this.sprite.sounds = this.sprite.sounds.toSpliced(index, 1);
    return sound;
  }

  /** As `renameCostume`. */
  renameSound(index: number, name: string): Target[] {
    const { sounds } = this.sprite;
    const sound = sounds[index];
    if (!sound || name.trim() === "" || name === sound.name) return [];
    const oldName = sound.name;
    sound.name = uniqueName(
      name,
      sounds.filter((other) => other !== sound).map((other) => other.name),
    );
    return this.renameInMenus("sounds", oldName, sound.name);
  }

  private renameInMenus(source: "costumes" | "sounds", oldName: string, newName: string): Target[] {
    return this.blocks.renameInMenus(source, oldName, newName) ? [this.sprite.clones[0]!] : [];
  }

  reorderSound(from: number, to: number): boolean {
    const order = moved(this.sprite.sounds, from, to);
    if (!order) return false;
    this.sprite.sounds = order;
    return true;
  }

  /** Number of the costume with this name, or -1. */
  getCostumeIndexByName(name: string): number {
    return this.sprite.costumes_.findIndex((costume) => costume.name === name);
  }
}

/** The list with one entry moved, or nothing when that changes nothing. `to` may be infinity. */
function moved<T>(list: readonly T[], from: number, to: number): T[] | undefined {
  const target = clamp(to, 0, list.length - 1);
  if (!(from in list) || from === target || !Number.isInteger(target)) return undefined;
  const order = list.slice();
  order.splice(target, 0, ...order.splice(from, 1));
  return order;
}
