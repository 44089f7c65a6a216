/** Samples from -1 to 1 at the common rate. Sounds are made and mixed in this form. */
export type Signal = Float32Array;

export const rate = 44100;
export const samples = (seconds: number) => Math.round(seconds * rate);

export const silence = (seconds: number): Signal => new Float32Array(samples(seconds));

/** Makes a sound from its value at each time. */
export function signal(seconds: number, value: (time: number) => number): Signal {
  const result = silence(seconds);
  for (let i = 0; i < result.length; i++) result[i] = value(i / rate);
  return result;
}

export const scaled = (sound: Signal, gain: number): Signal => sound.map((sample) => sample * gain);

/** Plays sounds together, each from its own time on. */
export function mix(...parts: (readonly [at: number, sound: Signal, gain?: number])[]): Signal {
  const length = Math.max(...parts.map(([at, sound]) => samples(at) + sound.length));
  const result = new Float32Array(length);
  for (const [at, sound, gain = 1] of parts) {
    const start = samples(at);
    for (let i = 0; i < sound.length; i++) result[start + i]! += sound[i]! * gain;
  }
  return result;
}

/** The same numbers at each call, so that the libraries come out the same each time. */
export function random(seed: number): () => number {
  let state = (seed * 2654435761) >>> 0 || 1;
  return () => {
    state ^= state << 13;
    state ^= state >>> 17;
    state ^= state << 5;
    return (state >>> 0) / 2 ** 32;
  };
}

export function noise(seconds: number, seed = 1): Signal {
  const next = random(seed);
  for (let i = 0; i < 8; i++) next();
  return signal(seconds, () => 2 * next() - 1);
}

/** A curve through points of time and value. Between two positive values it moves evenly for the ear. */
export function curve(...points: [time: number, value: number][]): (time: number) => number {
  return (time) => {
    const next = points.findIndex(([at]) => at > time);
    if (next < 0) return points.at(-1)![1];
    if (next === 0) return points[0]![1];
    const [[from, a], [to, b]] = [points[next - 1]!, points[next]!];
    const part = (time - from) / (to - from);
    return a > 0 && b > 0 ? a * (b / a) ** part : a + (b - a) * part;
  };
}

/** Loudness over time: rises in `attack` seconds and then falls to a thousandth in `decay`. */
export const struck = (attack: number, decay: number) => (time: number) =>
  time < attack ? time / attack : 10 ** ((-3 * (time - attack)) / decay);

export const shaped = (sound: Signal, volume: (time: number) => number): Signal =>
  sound.map((sample, i) => sample * volume(i / rate));

/** Swings around 1, `speed` times a second: a factor for pitches that tremble, or for the volume. */
export const wobble = (speed: number, depth: number) => (time: number) =>
  1 + depth * Math.sin(2 * Math.PI * speed * time);

type Wave = (phase: number) => number;
const sine: Wave = (phase) => Math.sin(2 * Math.PI * phase);
export const triangle: Wave = (phase) => 1 - 4 * Math.abs(((((phase + 0.25) % 1) + 1) % 1) - 0.5);

/** A tone whose pitch may move. `shape` gets the phase in turns. */
export function tone(seconds: number, pitch: number | ((time: number) => number), shape: Wave = sine): Signal {
  let phase = 0;
  return signal(seconds, (time) => {
    phase += (typeof pitch === "number" ? pitch : pitch(time)) / rate;
    return shape(phase);
  });
}

/** Overtones up to the limit of hearing, so that sharp waves stay clean: `strength` of each partial. */
export function harmonics(
  seconds: number,
  pitch: (time: number) => number,
  strength: (partial: number) => number,
): Signal {
  let phase = 0;
  return signal(seconds, (time) => {
    const frequency = pitch(time);
    phase = (phase + frequency / rate) % 1;
    let sum = 0;
    const last = Math.min(60, Math.floor(16000 / frequency));
    for (let partial = 1; partial <= last; partial++)
      sum += strength(partial) * Math.sin(2 * Math.PI * partial * phase);
    return sum;
  });
}

type FilterKind = "low" | "high" | "band";

/** A second-order filter whose frequency may move. */
export function filter(
  sound: Signal,
  kind: FilterKind,
  frequency: number | ((time: number) => number),
  q = Math.SQRT1_2,
): Signal {
  const result = new Float32Array(sound.length);
  let [b0, b1, b2, a1, a2] = [0, 0, 0, 0, 0];
  let [x1, x2, y1, y2] = [0, 0, 0, 0];
  for (let i = 0; i < sound.length; i++) {
    if (i % 32 === 0 && (i === 0 || typeof frequency === "function")) {
      const at = typeof frequency === "number" ? frequency : frequency(i / rate);
      const w = (2 * Math.PI * Math.min(at, rate * 0.45)) / rate;
      const alpha = Math.sin(w) / (2 * q);
      const cos = Math.cos(w);
      const a0 = 1 + alpha;
      const sides = { low: (1 - cos) / 2, high: (1 + cos) / 2, band: alpha }[kind];
      b0 = sides / a0;
      b1 = { low: 1 - cos, high: -(1 + cos), band: 0 }[kind] / a0;
      b2 = (kind === "band" ? -sides : sides) / a0;
      a1 = (-2 * cos) / a0;
      a2 = (1 - alpha) / a0;
    }
    const x = sound[i]!;
    const y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
    [x2, x1, y2, y1] = [x1, x, y1, y];
    result[i] = y;
  }
  return result;
}

/** A small room: a few echoes that grow dull. */
export function room(sound: Signal, seconds: number, amount: number): Signal {
  const result = new Float32Array(sound.length + samples(seconds));
  result.set(sound);
  for (const [delay, sign] of [
    [0.0297, 1],
    [0.0371, -1],
    [0.0411, 1],
    [0.0437, -1],
  ] as const) {
    const length = samples(delay);
    const keep = 10 ** ((-3 * delay) / seconds);
    const ring = new Float32Array(length);
    let dull = 0;
    for (let i = 0; i < result.length; i++) {
      const old = ring[i % length]!;
      dull += 0.45 * (old - dull);
      ring[i % length] = (sound[i] ?? 0) + dull * keep;
      result[i]! += old * amount * 0.35 * sign;
    }
  }
  return result;
}

/** Softens what is too loud. */
export const squeezed = (sound: Signal, drive: number): Signal => sound.map((sample) => Math.tanh(sample * drive));

export const backwards = (sound: Signal): Signal => sound.slice().reverse();
