const sampleRate = 22050;

/** One whistled note that slides from one pitch to another, in Hz. */
const notes = [
  { start: 0.01, length: 0.12, from: 2100, to: 2900 },
  { start: 0.18, length: 0.2, from: 2500, to: 3400 },
];

/** A short bird chirp of two notes as 16-bit samples. */
export function chirpSamples(): Int16Array {
  const samples = new Int16Array(Math.round(sampleRate * 0.42));
  for (const { start, length, from, to } of notes) {
    const count = Math.round(length * sampleRate);
    let phase = 0;
    for (let i = 0; i < count; i++) {
      const t = i / count;
      const trill = Math.sin(t * length * 2 * Math.PI * 32) * 90;
      phase += (2 * Math.PI * (from + (to - from) * t * t + trill)) / sampleRate;
      // Soft at both ends, so that the note neither clicks nor startles.
      const loudness = Math.sin(Math.PI * t ** 0.7) ** 2;
      const tone = Math.sin(phase) + 0.18 * Math.sin(2 * phase);
      samples[Math.round(start * sampleRate) + i] = Math.round(tone * loudness * 0.42 * 32767);
    }
  }
  return samples;
}

/** The samples as a WAV file of one channel. */
export function wavFile(samples: Int16Array): Uint8Array {
  const file = new DataView(new ArrayBuffer(44 + samples.length * 2));
  const word = (at: number, letters: string) => {
    for (let i = 0; i < 4; i++) file.setUint8(at + i, letters.charCodeAt(i));
  };
  word(0, "RIFF");
  file.setUint32(4, file.byteLength - 8, true);
  word(8, "WAVE");
  word(12, "fmt ");
  file.setUint32(16, 16, true);
  file.setUint16(20, 1, true);
  file.setUint16(22, 1, true);
  file.setUint32(24, sampleRate, true);
  file.setUint32(28, sampleRate * 2, true);
  file.setUint16(32, 2, true);
  file.setUint16(34, 16, true);
  word(36, "data");
  file.setUint32(40, samples.length * 2, true);
  for (let i = 0; i < samples.length; i++) file.setInt16(44 + i * 2, samples[i]!, true);
  return new Uint8Array(file.buffer);
}

export const chirpRate = sampleRate;
