import type { AudioBufferLike, RuntimeHost, SoundBankLike } from "../model/host.ts";
import type { AssetLike, Sound } from "../model/records.ts";
import { AssetType } from "../storage/asset.ts";
import { newId } from "../util/ids.ts";
import { vmLog } from "../util/logger.ts";
import { fileNameOf, splitFileName, toAsset } from "./assets.ts";
import { Decoded } from "./decoded.ts";

/**
 * In seconds. Decoded, an hour of music fills more than a gigabyte, so that only this much is ready from the start; what
 * goes beyond is decoded whenever it is played.
 */
const READY = 600;
/** How much a file of a common format holds in a second, for records that don't tell. */
const BYTES_PER_SECOND = 16_000;

/** Of sounds that are opened together. */
export class SoundsReady {
  #left = READY;

  /** Whether there is room for this one. */
  add({ asset, rate, sampleCount }: Sound): boolean {
    const seconds = rate && sampleCount ? sampleCount / rate : (asset?.data.length ?? 0) / BYTES_PER_SECOND;
    if (seconds > this.#left) return false;
    this.#left -= seconds;
    return true;
  }
}

/** Fills a sound record; a missing asset gives a silent stand-in, while the record keeps its own names. */
export async function loadSound(
  sound: Sound,
  runtime: RuntimeHost,
  soundBank: SoundBankLike | null,
  ready?: SoundsReady,
): Promise<Sound> {
  sound.soundId ||= newId();
  const md5ext = fileNameOf(sound);
  const { id, format } = splitFileName(md5ext);
  Object.assign(sound, { assetId: id, dataFormat: format, md5: md5ext, md5ext });
  sound.format ??= "";
  const { storage } = runtime;
  sound.asset = toAsset(sound.asset, AssetType.Sound, md5ext);
  if (!sound.asset && storage) {
    try {
      sound.asset = await storage.load(AssetType.Sound, id, format);
      if (!sound.asset) throw new Error(`${md5ext} is missing`);
    } catch (error) {
      vmLog.error("Error loading sound: ", sound.name, error);
      sound.asset = storage.getDefaultAsset(AssetType.Sound);
    }
  }
  return openSound(sound, runtime, soundBank, ready);
}

const buffers = new Decoded<AudioBufferLike>();

/** Spares a sound that has been decoded already from being decoded again when it is opened. */
export async function rememberDecoded(asset: AssetLike, buffer: AudioBufferLike): Promise<void> {
  await buffers.get(asset, async () => buffer);
}

/** Makes the player of a sound whose asset is there. One that cannot be read is silent. */
export async function openSound(
  sound: Sound,
  runtime: RuntimeHost,
  soundBank: Pick<SoundBankLike, "soundPlayers"> | null,
  ready = new SoundsReady(),
): Promise<Sound> {
  const { audioEngine } = runtime;
  if (!audioEngine || !soundBank) return sound;
  const { md5, name, format, asset } = sound;
  const decode = async () => {
    if (!asset) throw new Error("it has no data");
    const { data } = asset;
    return buffers.get(asset, async () => (await audioEngine.decodeSoundPlayer({ md5, name, format, data })).buffer);
  };
  const read = () =>
    decode().catch((error) => {
      vmLog.warn(`the sound ${name} cannot be read`, error);
      return undefined;
    });
  soundBank.soundPlayers[sound.soundId] = audioEngine.createPlayer(ready.add(sound) ? await read() : read);
  return sound;
}
