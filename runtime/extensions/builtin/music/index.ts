/*
 * Turns the music blocks into Web Audio sounds and into pauses of the script. A block that lasts
 * for beats goes through #forBeats, which works out the seconds from the stage's tempo, begins the
 * sound on the first call and only waits on later ones. Sounds pass through #play, which feeds
 * them into an outlet of the target's sound channel and keeps them in #running until they end.
 * That set limits how many sound at once and lets a project stop reach them. The instrument
 * belongs to each target, the tempo to the stage and so to all.
 */
import type { BlockUtility } from "../../../engine/block-utility.ts";
import type { BlockArguments } from "../../../engine/plan.ts";
import type { Runtime } from "../../../engine/runtime.ts";
import type { Target } from "../../../model/target.ts";
import { toNumber } from "../../../util/cast.ts";
import { clamp, goRound } from "../../../util/numbers.ts";
import { describe } from "../describe.ts";
import { TargetState } from "../target-state.ts";
import { drums } from "./drums.ts";
import { instruments } from "./instruments.ts";
import { menuTexts } from "./names.ts";
import { type Playing, playDrum, playNote } from "./synth.ts";

/** Old projects number drums and instruments as MIDI does: first number of a group -> ours. */
const midiDrums = new Map([
  [35, 2],
  [37, 3],
  [38, 1],
  [39, 8],
  [40, 1],
  [41, 13],
  [42, 6],
  [45, 14],
  [46, 5],
  [49, 4],
  [54, 7],
  [56, 11],
  [58, 17],
  [59, 4],
  [60, 13],
  [62, 14],
  [69, 15],
  [73, 16],
  [75, 9],
  [76, 10],
  [78, 18],
  [80, 12],
]);
/**
 * Keys must rise from entry to entry, here and in midiDrums, because fromMidi takes the last one
 * that fits.
 */
const midiInstruments = new Map([
  [1, 1],
  [5, 2],
  [10, 16],
  [12, 18],
  [14, 19],
  [15, 20],
  [17, 3],
  [25, 4],
  [27, 5],
  [33, 6],
  [41, 8],
  [46, 7],
  [53, 15],
  [57, 14],
  [58, 11],
  [65, 13],
  [72, 12],
  [89, 15],
  [106, 9],
  [107, 10],
  [113, 16],
  [115, 17],
]);

/**
 * Walks the whole table and keeps the last entry whose first number is not above the given one.
 * Drum 44 passes 42 but not 45 and becomes 6; a number below the first key gives 1.
 */
function fromMidi(table: ReadonlyMap<number, number>, number: number): number {
  let found = 1;
  for (const [first, ours] of table) if (first <= number) found = ours;
  return found;
}

/** Numbers beyond the list begin again at its start. */
const entryOf = <T>(list: readonly T[], number: unknown): T =>
  list[goRound(Math.round(toNumber(number)) - 1, list.length)]!;

/**
 * Beyond this many a new sound is left out, but its script still waits its beats.
 */
const mostSounds = 30;
/** In milliseconds. Within less, time may stand still for sounds that can be heard. */
const MOMENT = 100;

interface Run {
  sound: Playing;
  /** Its time has passed, and sound stood still all the while. */
  isMissed(): boolean;
  /**
   * Can come twice for one sound, from #play when it was missed and from ended later, so both
   * steps have to bear repetition.
   */
  end(): void;
}

/** Plays instruments and drums that it makes itself. */
export class Music {
  readonly #runtime: Runtime;
  readonly #states: TargetState<{ instrument: number }>;
  /**
   * Sounds from their beginning until they have ended or were found missed.
   */
  readonly #running = new Set<Run>();
  readonly #stopListening: () => void;

  constructor(runtime: Runtime) {
    this.#runtime = runtime;
    this.#states = new TargetState(runtime, "music", () => ({ instrument: 1 }));
    this.#stopListening = runtime.listen({ PROJECT_STOP_ALL: () => this.#silence() });
  }

  /**
   * Removes nothing from the set: each run leaves it by itself once its sound has faded and ended
   * settles.
   */
  #silence(): void {
    for (const { sound } of this.#running) sound.stop();
  }

  dispose(): void {
    this.#stopListening();
    this.#states.dispose();
    this.#silence();
  }

  getInfo() {
    // The keys under texts are the names of this class's methods. The two midi entries share the
    // messages of their newer counterparts.
    return describe("music", {
      name: { id: "music.categoryName", defaultMessage: "Music" },
      icon: "M9 18V5l12-2v13M9 18a3 3 0 1 1-6 0a3 3 0 0 1 6 0M21 16a3 3 0 1 1-6 0a3 3 0 0 1 6 0",
      texts: {
        playDrumForBeats: { id: "music.playDrum", defaultMessage: "play drum [DRUM] for [BEATS] beats" },
        restForBeats: { id: "music.rest", defaultMessage: "rest for [BEATS] beats" },
        playNoteForBeats: { id: "music.playNote", defaultMessage: "play note [NOTE] for [BEATS] beats" },
        setInstrument: { id: "music.setInstrument", defaultMessage: "set instrument to [INSTRUMENT]" },
        setTempo: { id: "music.setTempo", defaultMessage: "set tempo to [TEMPO]" },
        changeTempo: { id: "music.changeTempo", defaultMessage: "change tempo by [TEMPO]" },
        getTempo: { id: "music.getTempo", defaultMessage: "tempo" },
        midiPlayDrumForBeats: { id: "music.playDrum", defaultMessage: "play drum [DRUM] for [BEATS] beats" },
        midiSetInstrument: { id: "music.setInstrument", defaultMessage: "set instrument to [INSTRUMENT]" },
      },
      menuTexts,
    });
  }

  /** Plays through the target's own volume and side. Nothing happens without sound. */
  #play(target: Target, seconds: number, begin: (destination: AudioNode) => Playing): void {
    // Browsers keep a page silent until its user does something. He must not hear all at once what he has missed.
    for (const run of this.#running) if (run.isMissed()) run.end();
    // Counted after the missed runs are gone, so that they take no places from sounds that can be
    // heard.
    const outlet = this.#running.size < mostSounds ? target.soundChannel?.createOutlet() : undefined;
    if (!outlet) return;
    const sound = begin(outlet.input);
    const { context } = outlet.input;
    const { currentTime } = context;
    // The next note of a script may begin a little early.
    const over = performance.now() + Math.max(MOMENT, seconds * 900);
    const run: Run = {
      sound,
      // The audio clock still shows the very value from the beginning although enough real time
      // has passed. A note of 2 seconds counts as missed after 1800 ms, one of 0.05 seconds after
      // 100 ms.
      isMissed: () => context.currentTime === currentTime && performance.now() > over,
      end: () => {
        this.#running.delete(run);
        outlet.close();
      },
    };
    this.#running.add(run);
    void sound.ended.then(run.end);
  }

  /** Begins a sound once, then holds the script for that many beats. */
  #forBeats(beats: unknown, util: BlockUtility, begin: (seconds: number) => void): void {
    // The stack frame keeps noteLength between calls of the same block; undefined means that the
    // sound has not begun.
    const frame = util.stackFrame as { noteLength?: number };
    if (frame.noteLength === undefined) {
      // Half a beat at a tempo of 120 is 0.5 * 60 / 120 = 0.25 seconds, stored as 250 ms. A later
      // change of tempo leaves the running wait as it is.
      const seconds = (clamp(toNumber(beats), 0, 100) * 60) / this.getTempo();
      if (seconds > 0) begin(seconds);
      // Stored for 0 beats too, which make no sound, so that the frame counts as begun.
      frame.noteLength = seconds * 1000;
    }
    // Cleared at the end, or the block's next turn in the same frame would wait without a sound.
    if (util.waitFor(frame.noteLength)) delete frame.noteLength;
  }

  #drum(number: unknown, beats: unknown, util: BlockUtility): void {
    this.#forBeats(beats, util, (seconds) => {
      // The drum rings for its own length; seconds only help #play to tell whether it was missed.
      this.#play(util.target, seconds, (destination) => playDrum(destination, entryOf(drums, number)));
    });
  }

  playDrumForBeats({ DRUM, BEATS }: BlockArguments, util: BlockUtility): void {
    this.#drum(DRUM, BEATS, util);
  }

  midiPlayDrumForBeats({ DRUM, BEATS }: BlockArguments, util: BlockUtility): void {
    this.#drum(fromMidi(midiDrums, toNumber(DRUM)), BEATS, util);
  }

  restForBeats({ BEATS }: BlockArguments, util: BlockUtility): void {
    this.#forBeats(BEATS, util, () => {});
  }

  playNoteForBeats({ NOTE, BEATS }: BlockArguments, util: BlockUtility): void {
    this.#forBeats(BEATS, util, (seconds) => {
      const { target } = util;
      // Ten units of the pitch effect are one half tone. Note 60 with a pitch of 90 becomes 69,
      // which the formula below turns into 440 Hz. The effect is added after the clamp and may
      // lead beyond 0 to 130.
      const note = clamp(toNumber(NOTE), 0, 130) + target.soundEffects.pitch / 10;
      const instrument = entryOf(instruments, this.#states.of(target).instrument);
      const frequency = 440 * 2 ** ((note - 69) / 12);
      this.#play(target, seconds, (destination) => playNote(destination, instrument, frequency, seconds));
    });
  }

  setInstrument({ INSTRUMENT }: BlockArguments, { target }: BlockUtility): void {
    // Kept as given, even beyond the list; entryOf brings it into range when a note is played.
    this.#states.of(target).instrument = Math.round(toNumber(INSTRUMENT));
  }

  midiSetInstrument({ INSTRUMENT }: BlockArguments, { target }: BlockUtility): void {
    this.#states.of(target).instrument = fromMidi(midiInstruments, toNumber(INSTRUMENT));
  }

  #setTempo(tempo: number): void {
    // Without a stage the new tempo is dropped, and getTempo goes on answering 60.
    const stage = this.#runtime.getTargetForStage();
    if (stage) stage.tempo = clamp(tempo, 20, 500);
  }

  setTempo({ TEMPO }: BlockArguments): void {
    this.#setTempo(toNumber(TEMPO));
  }

  changeTempo({ TEMPO }: BlockArguments): void {
    // The sum is clamped again: 480 changed by 50 gives 500.
    this.#setTempo(this.getTempo() + toNumber(TEMPO));
  }

  getTempo(): number {
    return this.#runtime.getTargetForStage()?.tempo ?? 60;
  }
}
