import { encodeWav } from "#runtime/audio/index.ts";
import type { Sound } from "#runtime/model/records.ts";
import { rememberDecoded } from "#runtime/serialise/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";

export const SOUND_FILES = ".wav, .mp3, .ogg, .flac, .aac, .m4a";

const storedFormats: Record<string, string | undefined> = {
  "audio/mp3": "mp3",
  "audio/mpeg": "mp3",
  "audio/wav": "wav",
  "audio/wave": "wav",
  "audio/x-wav": "wav",
  "audio/x-pn-wav": "wav",
};

/** Turns a sound file into a record that can be added. What projects do not store becomes a WAV file. */
export async function soundUpload(
  data: Uint8Array<ArrayBuffer>,
  type: string,
  name: string,
  vm: VirtualMachine,
): Promise<Partial<Sound>> {
  // Decoding tells whether it is a sound at all.
  const { buffer } = await vm.runtime.audioEngine!.decodeSoundPlayer({ md5: "", name, format: "", data });
  // An empty one gets a silent sample.
  if (buffer.length < 2) throw new Error("This file holds no sound.");
  const format = storedFormats[type] ?? "wav";
  const channels = Array.from({ length: buffer.numberOfChannels }, (_, channel) => buffer.getChannelData(channel));
  const bytes = storedFormats[type] ? data : encodeWav(buffer.sampleRate, channels);
  const storage = vm.storage!;
  const asset = storage.createAsset(storage.AssetType.Sound, format, bytes, null, true);
  await rememberDecoded(asset, buffer);
  const md5 = `${asset.assetId}.${format}`;
  return { name, dataFormat: format, format: "", asset, assetId: asset.assetId, md5, md5ext: md5 };
}
