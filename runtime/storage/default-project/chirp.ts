export const chirpRate = 22050;

/** One whistled note that slides from one pitch to another, in Hz. */
const notes = [
  { start: 0.01, length: 0.12, from: 2100, to: 2900 },
  { start: 0.18, length: 0.2, from: 2500, to: 3400 },
];

/** A short bird chirp of two notes. */
export function chirpSamples(): Float32Array {
  const samples = new Float32Array(Math.round(chirpRate * 0.42));
  for (const { start, length, from, to } of notes) {
    const count = Math.round(length * chirpRate);
    let phase = 0;
    for (let i = 0; i < count; i++) {
      const t = i / count;
      const trill = Math.sin(t * length * 2 * Math.PI * 32) * 90;
      phase += (2 * Math.PI * (from + (to - from) * t * t + trill)) / chirpRate;
      // Soft at both ends, so that the note neither clicks nor startles.
      const loudness = Math.sin(Math.PI * t ** 0.7) ** 2;
      const tone = Math.sin(phase) + 0.18 * Math.sin(2 * phase);
      samples[Math.round(start * chirpRate) + i] = tone * loudness * 0.42;
    }
  }
  return samples;
}
