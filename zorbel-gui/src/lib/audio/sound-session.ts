import type { SoundFile } from "#runtime/machine/assets.ts";
import { finishInTurns } from "#runtime/util/steps.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { guiLog } from "../log.ts";
import { getSharedAudioContext } from "./audio-context.ts";
import { AudioBufferPlayer } from "./buffer-player.ts";
import { AudioEffects, type EffectName } from "./effects.ts";
import { CHUNK, computeChunkLevels, computeLevelsOfLong } from "./levels.ts";
import {
  addRecordedSound,
  concatenate,
  cut,
  fromBuffer,
  mixed,
  mixedPart,
  resample,
  type Samples,
  type Selection,
  toBuffer,
  toWav,
  WHOLE,
} from "./samples.ts";

/** A state to which undo and redo lead. The file that a sound came with can be smaller than one of ours, and in stereo. */
interface Step {
  buffer: AudioBuffer;
  file: SoundFile;
  selection: Selection | null;
}

interface Edited extends Samples {
  /** What is selected afterwards; left out, the selection stays. */
  selection?: Selection | null;
  /** Plays the result, or what is selected of it. */
  plays?: boolean;
}

const MOST_STEPS = 99;
/**
 * Samples in all steps that can be undone, half a gigabyte: a long sound has fewer steps. The last one always stays. Sounds
 * that the user has left share as much.
 */
const MOST_STEP_SAMPLES = 128 * 1024 * 1024;
/** Two bytes a sample. Longer sounds are stored with fewer samples a second. */
const MOST_BYTES = 10_000_000;
const RATE_OF_LONG = 22_050;
/** Levels of what is shorter than this are there at once. */
const SHORT = 1000 * CHUNK;

/** A chunk above this would be cut off if it were made louder. */
const TOO_LOUD = 1.2;

/** Sessions with edits that are still being worked out, by the id of their sound. */
const busy = new Map<string, SoundSession>();
/** Sessions with edits that the user has left, by what their sounds were then. */
const left = new WeakMap<AudioBuffer, SoundSession>();
/** The one that was left last at the end. Those of closed projects can go. */
let leftBuffers: WeakRef<AudioBuffer>[] = [];

/** The last steps, as many as may be kept. */
export function latestSteps<T extends { buffer: Pick<AudioBuffer, "length"> }>(
  steps: readonly T[],
  mostSamples: number,
): T[] {
  let count = 0;
  const tooMany = steps.findLastIndex(({ buffer }, i) => {
    count += buffer.length;
    return i < steps.length - 1 && (count > mostSamples || steps.length - i > MOST_STEPS);
  });
  return steps.slice(tooMany + 1);
}

/**
 * One sound while it is edited. Edits take their time, so the session keeps its sound: it delivers them there, whatever
 * the user has chosen meanwhile, and one after another.
 */
export class SoundSession {
  /** What the user sees selected. */
  selection: Selection | null = null;
  /** What is selected for the next edit in turn: the user may have selected something else since he asked for it. */
  private editedPart: Selection | null = null;
  /** How often he has done so while edits were being worked out. */
  private laterSelections = 0;
  /** Where it plays, as a part of the whole sound; null while it is silent. */
  playhead: number | null = null;
  /** One for each 1024 samples. Empty while those of a long sound are being worked out. */
  levels: readonly number[] = [];
  /** All channels as one, once an edit has asked for it: with a long sound that takes a while. */
  private mono: Samples | null = null;
  private player!: AudioBufferPlayer;
  private undoStack: Step[] = [];
  private redoStack: Step[] = [];
  private work: Promise<unknown> = Promise.resolve();
  private isShown = true;

  /**
   * The user may come back to a sound before its edits are done: these go on then, and new ones follow them. Who was only
   * in another tab can go on undoing, also where he finds another sound selected first.
   */
  static open(...[vm, targetId, soundId, buffer, changed]: ConstructorParameters<typeof SoundSession>): SoundSession {
    const session = busy.get(soundId) ?? left.get(buffer);
    if (
      session?.soundId !== soundId ||
      session.vm !== vm ||
      session.targetId !== targetId ||
      session.buffer !== buffer
    ) {
      return new SoundSession(vm, targetId, soundId, buffer, changed);
    }
    session.changed = changed;
    session.isShown = true;
    if (session.levels.length === 0) session.keep(buffer);
    return session;
  }

  constructor(
    private readonly vm: VirtualMachine,
    private readonly targetId: string,
    readonly soundId: string,
    /** As the runtime has it. Another one means that somebody else has changed the sound. */
    public buffer: AudioBuffer,
    private changed: () => void,
  ) {
    this.keep(buffer);
  }

  private keep(buffer: AudioBuffer): void {
    this.player?.stop();
    this.playhead = null;
    this.buffer = buffer;
    this.mono = null;
    const player = new AudioBufferPlayer(getSharedAudioContext(this.vm)!, buffer);
    this.player = player;
    const { length } = buffer;
    const read = (start: number, end: number) => mixedPart(buffer, start, end);
    this.levels = length <= SHORT ? computeChunkLevels(read(0, length)) : [];
    if (length <= SHORT) return;
    void computeLevelsOfLong(length, read, () => this.player === player && this.isShown).then((levels) => {
      if (!levels) return;
      this.levels = levels;
      this.changed();
    });
  }

  /** What is still being worked out can be undone as well, once it is there. */
  get canUndo(): boolean {
    return this.undoStack.length > 0 || this.isBusy;
  }
  get canRedo(): boolean {
    return this.redoStack.length > 0;
  }
  get tooLoud(): boolean {
    const { levels } = this;
    const { start, end } = this.selection ?? WHOLE;
    const chunks = levels.slice(Math.floor(start * levels.length), Math.ceil(end * levels.length));
    return chunks.some((level) => level > TOO_LOUD);
  }

  private get sound(): Samples {
    this.mono ??= fromBuffer(this.buffer);
    return this.mono;
  }

  private get editedRange(): Selection {
    return this.editedPart ?? WHOLE;
  }

  private get isBusy(): boolean {
    return busy.get(this.soundId) === this;
  }

  // ---- playing ----

  play(): void {
    this.player.play(this.selection ?? WHOLE, (position) => {
      this.playhead = position;
      this.changed();
    });
    this.changed();
  }

  stop(): void {
    this.player.stop();
    this.playhead = null;
    this.changed();
  }

  select(selection: Selection | null): void {
    this.selection = selection;
    if (this.isBusy) {
      this.laterSelections++;
      void this.enqueue(() => {
        this.laterSelections--;
        this.editedPart = selection;
      });
    } else this.editedPart = selection;
    this.stop();
  }

  /** Another sound is shown, or none. What is still being worked out goes on. */
  close(): void {
    this.isShown = false;
    this.keepSteps();
    this.player.stop();
    this.playhead = null;
  }

  private keepSteps(): void {
    if (!this.canUndo && !this.canRedo) return;
    left.set(this.buffer, this);
    const buffers = leftBuffers.flatMap((one) => one.deref() ?? []).filter((one) => left.get(one) !== this);
    const sessions = [...buffers, this.buffer].map((key) => ({ key, buffer: { length: left.get(key)!.stepSamples } }));
    const kept = latestSteps(sessions, MOST_STEP_SAMPLES);
    for (const { key } of sessions.slice(0, -kept.length)) left.delete(key);
    leftBuffers = kept.map(({ key }) => new WeakRef(key));
  }

  private get stepSamples(): number {
    return [...this.undoStack, ...this.redoStack].reduce((sum, { buffer }) => sum + buffer.length, 0);
  }

  // ---- edits ----

  /** Runs an edit after those before it. One that fails changes nothing. */
  private edit(change: () => Promise<Edited | null> | Edited | null): Promise<void> {
    return this.enqueue(async () => {
      this.mono ??= await finishInTurns(mixed(this.buffer));
      const edited = await change();
      if (edited) await this.submitNewSamples(edited);
    });
  }

  private enqueue(act: () => Promise<void> | void): Promise<void> {
    const run = async () => {
      try {
        await act();
      } catch (error) {
        guiLog.error("Encountered error while trying to encode sound update:", error);
      }
    };
    const { pendingEdits } = this.vm;
    const done = this.work.then(run).finally(() => {
      pendingEdits.delete(done);
      if (this.work !== done || !this.isBusy) return;
      busy.delete(this.soundId);
      if (!this.isShown) this.keepSteps();
      this.changed();
    });
    // A save that was asked for meanwhile is to have the edit in it.
    pendingEdits.add(done);
    this.work = done;
    busy.set(this.soundId, this);
    this.changed();
    return done;
  }

  private async submitNewSamples(edited: Edited): Promise<void> {
    const isLong = edited.samples.length * 2 >= MOST_BYTES;
    const sound = isLong ? await resample(edited, RATE_OF_LONG) : edited;
    const [wav, buffer] = [await toWav(sound), await toBuffer(sound)];
    const now = this.now();
    if (!now) return;
    this.redoStack = [];
    this.undoStack = latestSteps([...this.undoStack, now.step], MOST_STEP_SAMPLES);
    const { selection = this.editedPart, plays = false } = edited;
    this.show(buffer, selection, plays, () => {
      this.vm.updateSoundBuffer(now.index, buffer, wav, this.targetId);
    });
  }

  private show(buffer: AudioBuffer, selection: Selection | null, plays: boolean, store: () => void): void {
    this.keep(buffer);
    this.editedPart = selection;
    const isOvertaken = this.laterSelections > 0;
    if (!isOvertaken) this.selection = selection;
    store();
    if (plays && this.isShown && !isOvertaken) this.play();
    this.changed();
  }

  /** The sound's place and state; null when it was deleted meanwhile. */
  private now(): { index: number; step: Step } | null {
    const sounds = this.vm.runtime.getTargetById(this.targetId)?.getSounds() ?? [];
    const index = sounds.findIndex(({ soundId }) => soundId === this.soundId);
    const record = sounds[index];
    if (!record) return null;
    const { asset, format, rate, sampleCount } = record;
    const { buffer, editedPart: selection } = this;
    return { index, step: { buffer, file: { asset, format, rate, sampleCount }, selection } };
  }

  private go(direction: "back" | "forth"): Promise<void> {
    return this.enqueue(() => {
      // Only now: an edit before this one may have added a step.
      const [from, to] = direction === "back" ? [this.undoStack, this.redoStack] : [this.redoStack, this.undoStack];
      const now = this.now();
      const step = now && from.pop();
      if (!step) return;
      to.push(now.step);
      this.show(step.buffer, step.selection, true, () => {
        this.vm.putSound(now.index, step.file, step.buffer, this.targetId);
      });
    });
  }

  async undo(): Promise<void> {
    if (this.canUndo) await this.go("back");
  }
  async redo(): Promise<void> {
    if (this.canRedo || this.isBusy) await this.go("forth");
  }

  /** Takes out what is selected. A sound has one sample at least. */
  delete(): Promise<void> {
    return this.edit(() => {
      // Pressed again before the part was gone.
      if (!this.editedPart) return null;
      const { before, after } = cut(this.sound.samples, this.editedPart);
      return { ...this.sound, samples: orSilence(concatenate([before, after])), selection: null };
    });
  }

  /** Keeps nothing but what is selected. */
  deleteInverse(): Promise<void> {
    return this.edit(() => {
      if (!this.editedPart) return null;
      const { selected } = cut(this.sound.samples, this.editedPart);
      return { ...this.sound, samples: orSilence(selected.slice()), selection: null };
    });
  }

  /** As it is after the edits that were asked for before. */
  async copy(): Promise<Samples> {
    await this.work;
    // A part must not keep the whole of a long sound in memory.
    return this.editedPart
      ? { ...this.sound, samples: cut(this.sound.samples, this.editedPart).selected.slice() }
      : this.sound;
  }

  /** Makes a sound of what was just copied. The whole sound keeps its file. */
  async copyToNew(copied: Promise<Samples>, name: string): Promise<void> {
    const sound = await copied;
    // What is selected may have changed since.
    const file = sound === this.mono ? this.now()?.step.file : null;
    if (!file?.asset) {
      await addRecordedSound(this.vm, { ...sound, samples: orSilence(sound.samples) }, name, this.targetId);
      return;
    }
    const { assetId, dataFormat } = file.asset;
    const md5 = `${assetId}.${dataFormat}`;
    await this.vm.addSound({ ...file, assetId, dataFormat, md5, md5ext: md5, name }, this.targetId);
  }

  /** Puts samples in the place of what is selected, or at the end. */
  paste(clipboard: Promise<Samples>): Promise<void> {
    return this.edit(async () => {
      const { editedPart: selection, sound } = this;
      const { samples: pasted } = await resample(await clipboard, sound.sampleRate);
      if (!selection) return { ...sound, samples: concatenate([sound.samples, pasted]), plays: true };
      const { before, after } = cut(sound.samples, selection);
      const samples = concatenate([before, pasted, after]);
      const start = before.length / samples.length;
      return { ...sound, samples, selection: { start, end: start + pasted.length / samples.length }, plays: true };
    });
  }

  applyEffect(name: EffectName): Promise<void> {
    return this.edit(async () => {
      if (this.sound.samples.length < 2) return null;
      const { editedPart, editedRange } = this;
      const changed = await new AudioEffects(this.sound, name, editedRange).process();
      return { ...changed, selection: editedPart && changed.selection, plays: true };
    });
  }
}

const orSilence = (samples: Float32Array<ArrayBuffer>): Float32Array<ArrayBuffer> =>
  samples.length > 0 ? samples : new Float32Array(1);
