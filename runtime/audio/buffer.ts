/** Samples as the rest of the program hands them over. */
export interface SampleBuffer {
  readonly numberOfChannels: number;
  readonly sampleRate: number;
  readonly length: number;
  getChannelData(channel: number): Float32Array;
}

/** A buffer that can be played. It holds one silent sample at least, since the platform allows none without. */
export function makeBuffer(sampleRate: number, channels: readonly Float32Array[]): AudioBuffer {
  const buffer = new AudioBuffer({
    length: Math.max(1, channels[0]?.length ?? 0),
    numberOfChannels: Math.max(1, channels.length),
    sampleRate,
  });
  for (const [channel, samples] of channels.entries()) buffer.getChannelData(channel).set(samples);
  return buffer;
}

export function toAudioBuffer(buffer: SampleBuffer): AudioBuffer {
  if (buffer instanceof AudioBuffer) return buffer;
  const channels = Array.from({ length: buffer.numberOfChannels }, (_, channel) => buffer.getChannelData(channel));
  return makeBuffer(buffer.sampleRate, channels);
}
