import { newId } from "../util/ids.ts";
import { uniqueName } from "../util/unique-name.ts";
import { Blocks } from "./blocks.ts";
import type { RuntimeHost, SoundBankLike, SoundPlayerLike } from "./host.ts";
import type { Costume, Sound } from "./records.ts";
import { Target } from "./target.ts";

/** What an original and its clones share: name, scripts, costumes and sounds. */
export class Sprite {
  name = "";
  blocks: Blocks;
  /** All targets of the sprite, the original first. */
  clones: Target[] = [];
  costumes_: Costume[] = [];
  private sounds_: Sound[] = [];
  /** Those of removed sounds, which go with them unless somebody brings them back. */
  private readonly removedPlayers = new WeakMap<Sound, SoundPlayerLike>();
  /** Players by sound id; null without an audio engine. */
  soundBank: SoundBankLike | null;

  constructor(
    blocks: Blocks | null,
    readonly runtime: RuntimeHost,
  ) {
    this.blocks = blocks ?? new Blocks(runtime);
    this.soundBank = runtime.audioEngine?.createSoundBank() ?? null;
  }

  get costumes(): Costume[] {
    return this.costumes_;
  }

  /** Installs a new list; every clone goes on wearing the costume it wears. */
  set costumes(costumes: Costume[]) {
    const worn = this.clones.map((clone) => clone.getCurrentCostume());
    this.costumes_ = costumes;
    for (const [i, clone] of this.clones.entries()) {
      const index = worn[i] ? costumes.indexOf(worn[i]) : -1;
      clone.currentCostume = index >= 0 ? index : Math.max(0, Math.min(clone.currentCostume, costumes.length - 1));
    }
  }

  get sounds(): Sound[] {
    return this.sounds_;
  }

  /** Installs a new list. Its players hold the samples of whole pieces of music, so they leave with their sounds. */
  set sounds(sounds: Sound[]) {
    const former = this.sounds_;
    this.sounds_ = sounds;
    const players = this.soundBank?.soundPlayers;
    if (!players) return;
    const ids = new Set(sounds.map(({ soundId }) => soundId));
    for (const sound of former) {
      const player = players[sound.soundId];
      if (!player || ids.has(sound.soundId)) continue;
      this.removedPlayers.set(sound, player);
      delete players[sound.soundId];
    }
    for (const sound of sounds) {
      const player = this.removedPlayers.get(sound);
      if (player) players[sound.soundId] ??= player;
      this.removedPlayers.delete(sound);
    }
  }

  /** Adds the record itself; a taken name is numbered on. */
  addCostumeAt(costume: Costume, index: number): void {
    costume.name = uniqueName(
      costume.name,
      this.costumes_.map(({ name }) => name),
    );
    this.costumes = this.costumes_.toSpliced(index, 0, costume);
  }

  addSoundAt(sound: Sound, index: number): void {
    sound.name = uniqueName(
      sound.name,
      this.sounds.map(({ name }) => name),
    );
    sound.soundId ||= newId();
    this.sounds = this.sounds.toSpliced(index, 0, sound);
  }

  /** A new target of this sprite, not yet part of the runtime. */
  createClone(): Target {
    const target = new Target(this, this.runtime);
    target.isOriginal = this.clones.length === 0;
    if (target.isOriginal) this.blocks.owner = target;
    this.clones.push(target);
    target.originalTargetId = this.clones[0]!.id;
    return target;
  }

  /** Undoes the removal of the original, whose drawable and sounds are made anew. */
  revive(original: Target): void {
    const { audioEngine } = this.runtime;
    this.clones.unshift(original);
    this.soundBank = audioEngine?.createSoundBank() ?? null;
    original.soundChannel = audioEngine?.createChannel() ?? null;
    original.applySoundSettings();
  }

  /** Costumes that are shown again get new ones. */
  freeSkins(): void {
    for (const costume of this.costumes_) {
      if (typeof costume.skinId === "number") this.runtime.renderer?.removeSkin(costume.skinId);
      costume.skinId = null;
    }
  }

  removeClone(target: Target): void {
    const index = this.clones.indexOf(target);
    if (index >= 0) this.clones.splice(index, 1);
  }
}
