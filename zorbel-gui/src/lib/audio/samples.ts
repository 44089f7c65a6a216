import { encodeWav } from "#runtime/audio/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";

/** One channel of sound. */
export interface Samples {
  samples: Float32Array<ArrayBuffer>;
  sampleRate: number;
}

/** A part of a sound, from 0 for its start to 1 for its end. */
export interface Selection {
  start: number;
  end: number;
}

export const WHOLE: Selection = { start: 0, end: 1 };

export function toBuffer({ samples, sampleRate }: Samples): AudioBuffer {
  const buffer = new AudioBuffer({ length: samples.length, numberOfChannels: 1, sampleRate });
  buffer.copyToChannel(samples, 0);
  return buffer;
}

export function concatenate(...parts: Float32Array[]): Float32Array<ArrayBuffer> {
  const result = new Float32Array(parts.reduce((length, part) => length + part.length, 0));
  let place = 0;
  for (const part of parts) {
    result.set(part, place);
    place += part.length;
  }
  return result;
}

/** What is selected, and what lies before and after it. */
export function cut(samples: Float32Array<ArrayBuffer>, { start, end }: Selection) {
  const [from, to] = [Math.floor(start * samples.length), Math.floor(end * samples.length)];
  return { before: samples.subarray(0, from), selected: samples.subarray(from, to), after: samples.subarray(to) };
}

export async function resample(sound: Samples, sampleRate: number): Promise<Samples> {
  if (sound.sampleRate === sampleRate) return sound;
  const length = Math.max(1, Math.floor((sampleRate / sound.sampleRate) * sound.samples.length));
  const context = new OfflineAudioContext(1, length, sampleRate);
  const source = new AudioBufferSourceNode(context, { buffer: toBuffer(sound) });
  source.connect(context.destination);
  source.start();
  return { samples: (await context.startRendering()).getChannelData(0), sampleRate };
}

/** Adds a new sound to the edited sprite, or to the one named. */
export async function addRecordedSound(
  vm: VirtualMachine,
  { samples, sampleRate }: Samples,
  name: string,
  targetId?: string,
): Promise<void> {
  const storage = vm.storage!;
  const asset = storage.createAsset(storage.AssetType.Sound, "wav", encodeWav(sampleRate, [samples]), null, true);
  const { assetId } = asset;
  const md5 = `${assetId}.wav`;
  const record = { format: "", dataFormat: "wav", rate: sampleRate, sampleCount: samples.length };
  await vm.addSound({ ...record, asset, assetId, md5, md5ext: md5, name }, targetId);
}
