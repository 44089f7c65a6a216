import { writeWav } from "#runtime/audio/index.ts";
import type { Sound } from "#runtime/model/records.ts";
import { rememberDecoded } from "#runtime/serialise/index.ts";
import { detectFormat, nameByContent } from "#runtime/storage/index.ts";
import { finishInTurns } from "#runtime/util/steps.ts";
import type { VirtualMachine } from "#runtime/vm.ts";

export const SOUND_FILES = ".wav, .mp3, .ogg, .flac, .aac, .m4a";

/** Formats that projects store, by the types of files whose first bytes say nothing. */
const storedFormats: Record<string, string | undefined> = { "audio/mp3": "mp3", "audio/mpeg": "mp3" };

/** How WebM, MP4 and bare AAC begin, each with the place of these bytes. Converters on the web like to call them MP3. */
const others: readonly [at: number, bytes: readonly number[]][] = [
  [0, [0x1a, 0x45, 0xdf, 0xa3]],
  [4, [0x66, 0x74, 0x79, 0x70]],
  [0, [0xff, 0xf1]],
  [0, [0xff, 0xf9]],
];

/** The format by content. Only where that says nothing, the type counts: some MP3 files begin with a gap. */
function formatOf(data: Uint8Array, type: string): string | null | undefined {
  const content = skipTitle(data);
  const isOther = others.some(([at, bytes]) => bytes.every((byte, i) => content[at + i] === byte));
  return detectFormat(content) ?? (isOther ? null : storedFormats[type]);
}

/**
 * What follows the title and artist, if a file begins with them. MP3 files do, and some of other formats are given the
 * same. Their length has seven bits in each byte.
 */
function skipTitle(data: Uint8Array): Uint8Array {
  if (new TextDecoder().decode(data.subarray(0, 3)) !== "ID3") return data;
  return data.subarray(10 + data.subarray(6, 10).reduce((length, byte) => length * 128 + byte, 0));
}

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
  const found = formatOf(data, type);
  const isStored = found === "mp3" || found === "wav";
  const format = isStored ? found : "wav";
  const channels = () =>
    Array.from({ length: buffer.numberOfChannels }, (_, channel) => buffer.getChannelData(channel));
  const bytes = isStored ? data : await finishInTurns(writeWav(buffer.sampleRate, channels()));
  await nameByContent(bytes);
  const storage = vm.storage!;
  const asset = storage.createAsset(storage.AssetType.Sound, format, bytes, null, true);
  await rememberDecoded(asset, buffer);
  const md5 = `${asset.assetId}.${format}`;
  return { name, dataFormat: format, format: "", asset, assetId: asset.assetId, md5, md5ext: md5 };
}
