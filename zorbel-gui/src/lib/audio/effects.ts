/*
 * Applies one named effect to the selected part of a mono sound and returns new samples with the
 * selection's place in them. Speed changes resample the selected part and join it to its untouched
 * neighbours, and reversing works on a copied buffer. The other effects build a small graph of
 * audio nodes, which an offline context renders over the whole sound. Their start and end are
 * seconds from the beginning of the sound, while selections are fractions of its length.
 */
import {
  concatenate,
  copyToBuffer,
  cut,
  fromBuffer,
  resample,
  type Samples,
  type Selection,
  toBuffer,
} from "./samples.ts";

/** An effect's place between a sound and what it is played into. Outside the times given it changes nothing. */
interface Chain {
  input: AudioNode;
  output: AudioNode;
}

/** Evens out what effects make too loud. */
const softLimit = { threshold: -5, knee: 15, ratio: 12, attack: 0, release: 0.25 };

class VolumeEffect implements Chain {
  readonly input: GainNode;
  readonly output: GainNode;
  /** The change lies just outside the selection. */
  readonly rampLength = 0.01;

  constructor(context: BaseAudioContext, volume: number, start: number, end: number) {
    this.input = this.output = new GainNode(context);
    const { gain } = this.input;
    // A ramp runs from the event before it, so the gain is pinned at 1 just ahead of the
    // selection. Times below 0 are refused, hence the clamp.
    gain.setValueAtTime(1, Math.max(0, start - this.rampLength));
    // An exponential ramp cannot reach or leave 0, so the volume must be above it.
    gain.exponentialRampToValueAtTime(volume, start);
    // Without this event the way back to 1 would stretch over the whole selection.
    gain.setValueAtTime(volume, end);
    gain.exponentialRampToValueAtTime(1, end + this.rampLength);
  }
}

class FadeEffect implements Chain {
  readonly input: GainNode;
  readonly output: GainNode;

  constructor(context: BaseAudioContext, fadeIn: boolean, start: number, end: number) {
    this.input = this.output = new GainNode(context);
    const { gain } = this.input;
    gain.setValueAtTime(1, 0);
    gain.setValueAtTime(fadeIn ? 0 : 1, start);
    gain.linearRampToValueAtTime(fadeIn ? 1 : 0, end);
    // The gain jumps back here, so after a fade out the rest of the sound is at full volume again.
    gain.setValueAtTime(1, end);
  }
}

class MuteEffect implements Chain {
  readonly input: GainNode;
  readonly output: GainNode;
  readonly rampLength = 0.001;

  constructor(context: BaseAudioContext, start: number, end: number) {
    this.input = this.output = new GainNode(context);
    const { gain } = this.input;
    gain.setValueAtTime(1, Math.max(0, start - this.rampLength));
    // Linear, because the target is 0.
    gain.linearRampToValueAtTime(0, start);
    gain.setValueAtTime(0, end);
    gain.linearRampToValueAtTime(1, end + this.rampLength);
  }
}

/** The whole sound goes through the limiter; what is selected comes back ever more softly. */
class EchoEffect implements Chain {
  static readonly DELAY_TIME = 0.25;
  static readonly TAIL_SECONDS = 0.75;
  readonly input: GainNode;
  readonly output: GainNode;

  constructor(context: BaseAudioContext, start: number, end: number) {
    this.input = new GainNode(context);
    this.output = new GainNode(context);
    const effectInput = new GainNode(context, { gain: 0 });
    effectInput.gain.setValueAtTime(0.75, start);
    // Closes only the way into the delay: what is already in the loop goes on sounding after the
    // selection.
    effectInput.gain.setValueAtTime(0, end);
    const delay = new DelayNode(context, { maxDelayTime: 1, delayTime: EchoEffect.DELAY_TIME });
    const decay = new GainNode(context, { gain: 0.3 });
    const compressor = new DynamicsCompressorNode(context, softLimit);
    this.input.connect(effectInput).connect(delay).connect(compressor).connect(this.output);
    this.input.connect(compressor);
    // Each round adds 0.25 seconds and multiplies by 0.3, so the repeats have gains of 0.75,
    // 0.225, 0.0675 and so on, before the limiter. A loop of nodes is allowed only with a delay in
    // it.
    delay.connect(decay).connect(delay);
  }
}

/** How a diode lets a voltage through, for what lies between -1 and 1. */
function diodeCurve(points = 1024): Float32Array<ArrayBuffer> {
  const [vb, vl, h] = [0.2, 0.4, 0.65];
  return Float32Array.from({ length: points }, (_, i) => {
    const x = (i / points) * 2 - 1;
    // Everything up to 0.2 is blocked, negative input included. That is why the ring also feeds
    // inverted signals to its shapers: they let the other half of the wave through.
    if (x <= vb) return 0;
    if (x <= vl) return (h * (x - vb) ** 2) / (2 * vl - 2 * vb);
    return h * x - h * vl + (h * (x - vb) ** 2) / (2 * vl - 2 * vb);
  });
}

/** A ring of diodes that multiplies the voice with a hum. */
class RobotEffect implements Chain {
  readonly input: GainNode;
  readonly output: GainNode;

  constructor(context: BaseAudioContext, start: number, end: number) {
    this.input = new GainNode(context);
    this.output = new GainNode(context);
    const passthrough = new GainNode(context);
    // Swaps the plain sound for the ring at the start and back at the end. Before the start the
    // default gain of 1 applies.
    passthrough.gain.setValueAtTime(0, start);
    passthrough.gain.setValueAtTime(1, end);
    const effectInput = new GainNode(context, { gain: 0 });
    effectInput.gain.setValueAtTime(1, start);
    effectInput.gain.setValueAtTime(0, end);

    const oscillator = new OscillatorNode(context, { frequency: 50 });
    oscillator.start(0);
    const carrier = new GainNode(context, { gain: 0.5 });
    oscillator.connect(carrier);

    const inverter = () => new GainNode(context, { gain: -1 });
    const curve = diodeCurve();
    const shaper = () => new WaveShaperNode(context, { curve });
    const [i1, i2, i3, i4] = [inverter(), inverter(), inverter(), inverter()];
    const [s1, s2, s3, s4] = [shaper(), shaper(), shaper(), shaper()];
    const compressor = new DynamicsCompressorNode(context, softLimit);
    const filter = new BiquadFilterNode(context, { type: "highpass", frequency: 1000, gain: 1.25 });

    // In each row the first node feeds all the others. Several connections into one node are added
    // up, which is how voice and carrier meet in i4.
    const wires: [AudioNode, ...AudioNode[]][] = [
      [this.input, effectInput, passthrough],
      [passthrough, this.output],
      [effectInput, i4, s4, filter],
      [i4, s3],
      [carrier, i1, i4, s4],
      [i1, i2, s2],
      [i2, s1],
      [s1, i3],
      [s2, i3],
      [i3, compressor],
      [s3, compressor],
      [s4, compressor],
      [filter, compressor],
      [compressor, this.output],
    ];
    for (const [from, ...ends] of wires) for (const to of ends) from.connect(to);
  }
}

/** Four semitones. */
const PITCH_RATIO = 2 ** (4 / 12);

/** Renders an effect on a part of a sound. Each object renders once. */
export class AudioEffects {
  static readonly effectTypes = {
    ROBOT: "robot",
    REVERSE: "reverse",
    LOUDER: "higher",
    SOFTER: "lower",
    FASTER: "faster",
    SLOWER: "slower",
    ECHO: "echo",
    FADEIN: "fade in",
    FADEOUT: "fade out",
    MUTE: "mute",
  } as const;

  constructor(
    private readonly sound: Samples,
    private readonly name: EffectName,
    private readonly selection: Selection,
  ) {}

  /** The changed sound, and where in it the selection lies. */
  async process(): Promise<Samples & { selection: Selection }> {
    const { FASTER, SLOWER, REVERSE } = AudioEffects.effectTypes;
    const { name, selection, sound } = this;
    if (name === FASTER) return this.changeSpeed(PITCH_RATIO);
    if (name === SLOWER) return this.changeSpeed(1 / PITCH_RATIO);
    const changed = fromBuffer(await (name === REVERSE ? this.reverse() : this.render()));
    // An echo makes it longer.
    const rest = sound.samples.length / changed.samples.length;
    // The selection is scaled to the new length. One second selected whole becomes 1.75 seconds
    // with an echo, so its end moves from 1 to about 0.57.
    return { ...changed, selection: { start: selection.start * rest, end: selection.end * rest } };
  }

  /** Only what is selected is played anew: each sample around it stays as it is. */
  private async changeSpeed(speed: number): Promise<Samples & { selection: Selection }> {
    const { sampleRate } = this.sound;
    const { before, selected, after } = cut(this.sound.samples, this.selection);
    // The samples are declared to have another rate and then converted back to the real one, which
    // changes pitch and length together. At 1.26 times the speed, 1000 samples become 793. An
    // empty selection comes back empty.
    const changed = await resample({ samples: selected, sampleRate: sampleRate * speed }, sampleRate);
    const samples = concatenate([before, changed.samples, after]);
    const [start, end] = [before.length, before.length + changed.samples.length];
    return { samples, sampleRate, selection: { start: start / samples.length, end: end / samples.length } };
  }

  private async render(): Promise<AudioBuffer> {
    const { name, selection, sound } = this;
    const { samples, sampleRate } = sound;
    const [start, end] = [selection.start, selection.end].map((part) => (part * samples.length) / sampleRate) as [
      number,
      number,
    ];
    // Only an echo may need more room: the tail counts from the end of the selection, so one that
    // ends early enough fits into the sound as it is.
    const room = name === AudioEffects.effectTypes.ECHO ? Math.floor((end + EchoEffect.TAIL_SECONDS) * sampleRate) : 0;
    // The context refuses a length of 0, so an empty sound is rendered as one sample.
    const context = new OfflineAudioContext(1, Math.max(1, samples.length, room), sampleRate);
    const source = new AudioBufferSourceNode(context, { buffer: await toBuffer(sound) });
    // Faster, slower and reverse have no entry in the table. They must be handled in process
    // before it comes to this lookup.
    const chain = chains[name]!(context, start, end);
    source.connect(chain.input);
    chain.output.connect(context.destination);
    source.start(0);
    return context.startRendering();
  }

  private async reverse(): Promise<AudioBuffer> {
    // Must be a copy: toBuffer may hand out a buffer remembered for these samples, and reversing
    // that would change the original sound too.
    const buffer = await copyToBuffer(this.sound);
    const { start, end } = this.selection;
    // The subarray is a view, so reversing it changes the buffer itself. Rounding both ends down
    // matches how cut splits a sound.
    buffer
      .getChannelData(0)
      .subarray(Math.floor(start * buffer.length), Math.floor(end * buffer.length))
      .reverse();
    return buffer;
  }
}

export type EffectName = (typeof AudioEffects.effectTypes)[keyof typeof AudioEffects.effectTypes];

/**
 * Keyed by the values of effectTypes, not by its keys: LOUDER is found under "higher".
 */
const chains: Partial<Record<EffectName, (context: BaseAudioContext, start: number, end: number) => Chain>> = {
  higher: (context, start, end) => new VolumeEffect(context, 1.25, start, end),
  lower: (context, start, end) => new VolumeEffect(context, 0.75, start, end),
  echo: (context, start, end) => new EchoEffect(context, start, end),
  robot: (context, start, end) => new RobotEffect(context, start, end),
  "fade in": (context, start, end) => new FadeEffect(context, true, start, end),
  "fade out": (context, start, end) => new FadeEffect(context, false, start, end),
  mute: (context, start, end) => new MuteEffect(context, start, end),
};
