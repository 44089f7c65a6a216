import { type AudioEngine, encodeWav } from "../audio/index.ts";

/** A sound of one channel that follows a function of the time in seconds. */
export function makeSound(seconds: number, valueAt: (time: number) => number, sampleRate = 22050): Uint8Array {
  const samples = Float32Array.from({ length: seconds * sampleRate }, (_, i) => valueAt(i / sampleRate));
  return encodeWav(sampleRate, [samples]);
}

export const tone = (frequency: number) => (time: number) => 0.5 * Math.sin(2 * Math.PI * frequency * time);

/** What lately came out of an engine: some two thirds of a second, without a gap. */
export function listen({ audioContext, inputNode }: AudioEngine) {
  const splitter = new ChannelSplitterNode(audioContext, { numberOfOutputs: 2 });
  inputNode.connect(splitter);
  const meters = [0, 1].map((channel) => {
    const meter = new AnalyserNode(audioContext, { fftSize: 32768 });
    splitter.connect(meter, channel);
    return meter;
  });
  return {
    read(milliseconds = 600): { left: Float32Array; right: Float32Array } {
      const [left, right] = meters.map((meter) => {
        const samples = new Float32Array(meter.fftSize);
        meter.getFloatTimeDomainData(samples);
        return samples.slice(-Math.round((milliseconds / 1000) * audioContext.sampleRate));
      });
      return { left: left!, right: right! };
    },
  };
}

export const loudest = (samples: Float32Array) => samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);

/** The largest change from one sample to the next; a click is one that the sound itself does not have. */
export const steepest = (samples: Float32Array) =>
  samples.reduce((most, sample, i) => Math.max(most, i > 0 ? Math.abs(sample - samples[i - 1]!) : 0), 0);

/** In Hz, from how often a tone rises through zero. */
export function frequencyOf(samples: Float32Array, sampleRate: number): number {
  const rises: number[] = [];
  for (let i = 1; i < samples.length; i++) if (samples[i - 1]! < 0 && samples[i]! >= 0) rises.push(i);
  return ((rises.length - 1) * sampleRate) / (rises.at(-1)! - rises[0]!);
}

export const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
