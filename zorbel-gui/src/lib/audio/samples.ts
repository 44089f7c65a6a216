import { fillBuffer, inStretches, writeWav } from "#runtime/audio/index.ts";
import type { Sound } from "#runtime/model/records.ts";
import { nameByContent } from "#runtime/storage/index.ts";
import { finishAtOnce, finishInTurns, type Steps } from "#runtime/util/steps.ts";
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

/**
 * What was made of samples already, or what they came from. Samples never change, and to copy or encode those of a long
 * sound again would take longer than most effects.
 */
const buffers = new WeakMap<Float32Array, AudioBuffer>();
const files = new WeakMap<Float32Array, Uint8Array<ArrayBuffer>>();

/** A part of the sound with all channels as one: each may hold what the others lack. */
export function mixedPart(buffer: AudioBuffer, start: number, end: number): Float32Array<ArrayBuffer> {
  const { numberOfChannels: count } = buffer;
  const first = buffer.getChannelData(0) as Float32Array<ArrayBuffer>;
  if (count === 1) return first.subarray(start, end);
  const samples = new Float32Array(Math.min(end, buffer.length) - start);
  for (let channel = 0; channel < count; channel++) {
    const part = buffer.getChannelData(channel);
    for (let i = 0; i < samples.length; i++) samples[i]! += part[start + i]! / count;
  }
  return samples;
}

export function* mixed(buffer: AudioBuffer): Steps<Samples> {
  const { length, numberOfChannels, sampleRate } = buffer;
  if (numberOfChannels === 1) {
    const samples = buffer.getChannelData(0) as Float32Array<ArrayBuffer>;
    buffers.set(samples, buffer);
    return { samples, sampleRate };
  }
  const samples = new Float32Array(length);
  yield* inStretches(length, (start, end) => samples.set(mixedPart(buffer, start, end), start));
  return { samples, sampleRate };
}

export const fromBuffer = (buffer: AudioBuffer): Samples => finishAtOnce(mixed(buffer));

/** A copy that may be changed. */
export const copyToBuffer = ({ samples, sampleRate }: Samples): Promise<AudioBuffer> =>
  finishInTurns(fillBuffer(sampleRate, [samples]));

export const toBuffer = async (sound: Samples): Promise<AudioBuffer> =>
  buffers.get(sound.samples) ?? copyToBuffer(sound);

/** The sound as a WAV file whose name as an asset is known. */
export async function toWav({ samples, sampleRate }: Samples): Promise<Uint8Array<ArrayBuffer>> {
  const file = files.get(samples) ?? (await finishInTurns(writeWav(sampleRate, [samples])));
  files.set(samples, file);
  await nameByContent(file);
  return file;
}

export function concatenate(parts: readonly Float32Array[]): Float32Array<ArrayBuffer> {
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
  if (sound.sampleRate === sampleRate || sound.samples.length === 0) return { ...sound, sampleRate };
  const length = Math.max(1, Math.floor((sampleRate / sound.sampleRate) * sound.samples.length));
  const context = new OfflineAudioContext(1, length, sampleRate);
  const source = new AudioBufferSourceNode(context, { buffer: await toBuffer(sound) });
  source.connect(context.destination);
  source.start();
  return fromBuffer(await context.startRendering());
}

/** Adds a new sound to the edited sprite, or to the one named. */
export async function addRecordedSound(
  vm: VirtualMachine,
  sound: Samples,
  name: string,
  targetId?: string,
): Promise<Sound | undefined> {
  const storage = vm.storage!;
  const asset = storage.createAsset(storage.AssetType.Sound, "wav", await toWav(sound), null, true);
  const { assetId } = asset;
  const md5 = `${assetId}.wav`;
  const record = { format: "", dataFormat: "wav", rate: sound.sampleRate, sampleCount: sound.samples.length };
  return vm.addSound({ ...record, asset, assetId, md5, md5ext: md5, name }, targetId);
}
