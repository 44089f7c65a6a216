/*
 * Builds a small graph of Web Audio nodes for one note or one drum and returns a handle to stop
 * it. Oscillators and noise run through gains that shape their loudness into one output gain,
 * which leads to the destination. Everything is scheduled ahead on the context's clock, so no code
 * has to run while the sound lasts. When the last source has ended, play disconnects the output
 * and ended settles. Waves and noise are made once for each context and shared by later sounds.
 */
import type { Drum } from "./drums.ts";
import type { Instrument } from "./instruments.ts";

/** A sound that is playing. */
export interface Playing {
  /**
   * Fades out within a few hundredths of a second instead of cutting off, which would click; ended
   * settles after that.
   */
  stop(): void;
  /** Settles when it has died away. */
  ended: Promise<void>;
}

/**
 * An exponential ramp cannot reach 0, so drums fade to this value.
 */
const silence = 0.0001;
/** Leaves room for three notes at once. */
const loudness = 0.32;
/**
 * Keyed by context first, as a wave is made by one, then by the instrument object itself. The weak
 * keys let a context that is no longer used be collected.
 */
const waves = new WeakMap<BaseAudioContext, Map<Instrument, PeriodicWave>>();
const noises = new WeakMap<BaseAudioContext, AudioBuffer>();

function waveOf(context: BaseAudioContext, instrument: Instrument): PeriodicWave {
  const known = waves.get(context) ?? new Map<Instrument, PeriodicWave>();
  waves.set(context, known);
  let wave = known.get(instrument);
  if (!wave) {
    // Index 0 of a periodic wave is no harmonic, so the fundamental has to stand at index 1: [1,
    // 0.1] becomes [0, 1, 0.1]. The browser normalises the wave, so only the proportions of the
    // harmonics count and gain sets the loudness.
    const sines = Float32Array.of(0, ...instrument.harmonics);
    wave = context.createPeriodicWave(new Float32Array(sines.length), sines);
    known.set(instrument, wave);
  }
  return wave;
}

function noiseOf(context: BaseAudioContext): AudioBuffer {
  let noise = noises.get(context);
  if (!noise) {
    // Two seconds in one channel. The sources do not loop, so a drum's noise must not be longer
    // than that.
    noise = context.createBuffer(1, context.sampleRate * 2, context.sampleRate);
    const samples = noise.getChannelData(0);
    for (let i = 0; i < samples.length; i++) samples[i] = Math.random() * 2 - 1;
    noises.set(context, noise);
  }
  return noise;
}

/** Ends all sources together; the last one to end ends the sound. */
function play(sources: readonly AudioScheduledSourceNode[], output: GainNode): Playing {
  const ends = sources.map(
    (source) =>
      new Promise<void>((resolve) => {
        // Fires both when the scheduled end is reached and after an early stop.
        source.onended = () => resolve();
      }),
  );
  return {
    ended: Promise.all(ends).then(() => output.disconnect()),
    stop() {
      const now = output.context.currentTime;
      output.gain.cancelScheduledValues(now);
      output.gain.setTargetAtTime(0, now, 0.01);
      // Six time constants of the fade, when about 0.25% of the loudness is left. This replaces
      // the stop time set before.
      for (const source of sources) source.stop(now + 0.06);
    },
  };
}

/** Plays a note of that pitch in Hz for that many seconds. */
export function playNote(destination: AudioNode, instrument: Instrument, frequency: number, seconds: number): Playing {
  const { context } = destination;
  const { attack, decay, release, brightness, overtones = [], vibrato, gain = 1 } = instrument;
  const start = context.currentTime;
  // A note shorter than its attack is lengthened to it, so that the rise is completed before the
  // release begins.
  const end = start + Math.max(seconds, attack);
  // The release falls with a time constant of release / 2, so this waits eight of them. A piano
  // note of 0.5 seconds stops at 0.5 + 0.18 * 4 = 1.22 seconds.
  const stop = end + release * 4;
  const output = new GainNode(context, { gain: loudness });
  output.connect(destination);
  const body = context.createGain();
  body.gain.setValueAtTime(0, start);
  body.gain.linearRampToValueAtTime(gain, start + attack);
  // Struck and plucked notes begin to die away right after the attack; held ones stay at gain
  // until end.
  if (decay > 0) body.gain.setTargetAtTime(silence, start + attack, decay / 2);
  body.gain.setTargetAtTime(0, end, release / 2);

  const tone = context.createOscillator();
  tone.setPeriodicWave(waveOf(context, instrument));
  tone.frequency.value = frequency;
  const sources: AudioScheduledSourceNode[] = [tone];
  if (brightness) {
    const filter = context.createBiquadFilter();
    // Keeps the filter below half the sample rate: at 48000 Hz the limit is about 21818 Hz.
    const limit = context.sampleRate / 2.2;
    filter.frequency.setValueAtTime(Math.min(frequency * brightness[0], limit), start);
    // For a piano at 440 Hz the filter goes from 3960 to 1320 Hz. Where the second factor is
    // larger, as for the trumpet, it opens instead. Held notes have a decay of 0 and use 0.3.
    filter.frequency.setTargetAtTime(Math.min(frequency * brightness[1], limit), start + attack, (decay || 0.3) / 3);
    tone.connect(filter).connect(body);
  } else tone.connect(body);
  body.connect(output);
  if (vibrato) {
    const wavering = context.createOscillator();
    const depth = context.createGain();
    wavering.frequency.value = 5.5;
    depth.gain.setValueAtTime(0, start);
    depth.gain.linearRampToValueAtTime(vibrato, start + 0.4);
    // The oscillator swings between -1 and 1, so a vibrato of 9 bends the pitch by up to 9 cents
    // each way.
    wavering.connect(depth).connect(tone.detune);
    sources.push(wavering);
  }
  for (const overtone of overtones) {
    const source = context.createOscillator();
    const fading = context.createGain();
    source.frequency.value = frequency * overtone.pitch;
    // Overtones bypass body and its filter, so they need the instrument's gain here, and they
    // start at full strength without the attack.
    fading.gain.setValueAtTime(overtone.gain * gain, start);
    fading.gain.setTargetAtTime(0, start, overtone.decay / 2);
    fading.gain.setTargetAtTime(0, end, Math.min(release, overtone.decay) / 2);
    source.connect(fading).connect(output);
    sources.push(source);
  }
  for (const source of sources) {
    source.start(start);
    source.stop(stop);
  }
  return play(sources, output);
}

export function playDrum(destination: AudioNode, drum: Drum): Playing {
  const { context } = destination;
  const output = new GainNode(context, { gain: loudness });
  output.connect(destination);
  const sources: AudioScheduledSourceNode[] = [];
  // Also starts, stops and collects the source, so each source must pass through here exactly once
  // for play to wait for it.
  const fade = (source: AudioScheduledSourceNode, start: number, length: number, gain: number): GainNode => {
    const fading = context.createGain();
    fading.gain.setValueAtTime(gain, start);
    fading.gain.exponentialRampToValueAtTime(silence, start + length);
    fading.connect(output);
    source.start(start);
    source.stop(start + length);
    sources.push(source);
    return fading;
  };
  // The 0 is the first stroke. Repeats of 0.012 and 0.026 give three strokes, all scheduled at
  // once.
  for (const delay of [0, ...(drum.repeats ?? [])]) {
    const start = context.currentTime + delay;
    for (const { from, to, length, gain, wave = "sine" } of drum.tones ?? []) {
      const tone = context.createOscillator();
      tone.type = wave;
      tone.frequency.setValueAtTime(from, start);
      // The pitch arrives after half the length and then stays: 150 to 46 Hz takes 0.16 of 0.32
      // seconds. Neither pitch may be 0 in an exponential ramp.
      tone.frequency.exponentialRampToValueAtTime(to, start + length / 2);
      tone.connect(fade(tone, start, length, gain));
    }
    if (drum.noise) {
      const { filter: type, frequency, sharpness = 0.7, length, gain } = drum.noise;
      const source = context.createBufferSource();
      source.buffer = noiseOf(context);
      const filter = context.createBiquadFilter();
      Object.assign(filter, { type });
      filter.frequency.value = frequency;
      filter.Q.value = sharpness;
      source.connect(filter).connect(fade(source, start, length, gain));
    }
  }
  return play(sources, output);
}
