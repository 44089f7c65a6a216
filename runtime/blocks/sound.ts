import type { BlockUtility } from "../engine/block-utility.ts";
import type { BlockPackage } from "../engine/scripts.ts";
import type { Target } from "../model/target.ts";
import { toNumber, toText } from "../util/cast.ts";
import { clamp, goRound } from "../util/numbers.ts";

/** A name, or a number that counts from 1 and goes round. */
function findSound(target: Target, wanted: unknown): string | undefined {
  const sounds = target.getSounds();
  const byName = sounds.find(({ name }) => name === toText(wanted));
  if (byName) return byName.soundId;
  const number = Math.round(Number(wanted));
  if (sounds.length === 0 || !Number.isFinite(number) || toText(wanted).trim() === "") return undefined;
  return sounds[goRound(number - 1, sounds.length)]!.soundId;
}

function play(wanted: unknown, { target }: BlockUtility): Promise<unknown> | undefined {
  const soundId = findSound(target, wanted);
  const { soundBank } = target.sprite;
  if (soundId === undefined || !soundBank || !target.soundChannel) return undefined;
  return soundBank.play(soundId, target.soundChannel);
}

const ranges: Record<"pitch" | "pan", { usual: number; widest: number }> = {
  // 360 is three octaves.
  pitch: { usual: 360, widest: 1000 },
  pan: { usual: 100, widest: 100 },
};

/** A change of sound takes a frame, so that it is heard in loops without screen refresh too. */
function takeFrame(util: BlockUtility, change: () => void): void {
  const frame = util.stackFrame as { isChanged?: boolean };
  if (frame.isChanged) return;
  frame.isChanged = true;
  change();
  util.yieldTick();
}

function setEffect({ target, runtime }: BlockUtility, effect: unknown, change: (old: number) => number): void {
  const name = toText(effect).toLowerCase() as "pitch" | "pan";
  if (!Object.hasOwn(ranges, name)) return;
  const limit = runtime.runtimeOptions.miscLimits ? ranges[name].usual : ranges[name].widest;
  target.soundEffects[name] = clamp(change(target.soundEffects[name]), -limit, limit);
  target.applySoundSettings();
}

export const soundBlocks: BlockPackage = {
  primitives: {
    sound_play({ SOUND_MENU }, util) {
      // The script goes on at once.
      void play(SOUND_MENU, util);
    },
    sound_playuntildone: ({ SOUND_MENU }, util) => play(SOUND_MENU, util)?.then(() => undefined),
    sound_stopallsounds(_args, { runtime }) {
      for (const { sprite, soundChannel } of runtime.targets) if (soundChannel) sprite.soundBank?.stopAll(soundChannel);
    },
    sound_changeeffectby: ({ EFFECT, VALUE }, util) =>
      takeFrame(util, () => setEffect(util, EFFECT, (old) => old + toNumber(VALUE))),
    sound_seteffectto: ({ EFFECT, VALUE }, util) =>
      takeFrame(util, () => setEffect(util, EFFECT, () => toNumber(VALUE))),
    sound_cleareffects(_args, { target }) {
      target.soundEffects = { pitch: 0, pan: 0 };
      target.applySoundSettings();
    },
    sound_changevolumeby: ({ VOLUME }, util) =>
      takeFrame(util, () => util.target.setVolume(util.target.volume + toNumber(VOLUME))),
    sound_setvolumeto: ({ VOLUME }, util) => takeFrame(util, () => util.target.setVolume(toNumber(VOLUME))),
    sound_volume: (_args, { target }) => target.volume,
  },
};
