import type { AudioBufferLike, RuntimeHost, SoundBankLike } from "../model/host.ts";
import type { AssetLike, Sound } from "../model/records.ts";
import { AssetType } from "../storage/asset.ts";
import { newId } from "../util/ids.ts";
import { vmLog } from "../util/logger.ts";
import { fileNameOf, splitFileName, toAsset } from "./assets.ts";
import { Decoded } from "./decoded.ts";

/** Fills a sound record; a missing asset gives a silent stand-in, while the record keeps its own names. */
export async function loadSound(sound: Sound, runtime: RuntimeHost, soundBank: SoundBankLike | null): Promise<Sound> {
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
  return openSound(sound, runtime, soundBank);
}

const buffers = new Decoded<AudioBufferLike>();

/** Spares a sound that has been decoded already from being decoded again when it is opened. */
export async function rememberDecoded(asset: AssetLike, buffer: AudioBufferLike): Promise<void> {
  await buffers.get(asset, async () => buffer);
}

/** Makes the player of a sound whose asset is there. One that cannot be read is silent. */
export async function openSound(sound: Sound, runtime: RuntimeHost, soundBank: SoundBankLike | null): Promise<Sound> {
  const { audioEngine } = runtime;
  if (!audioEngine || !soundBank) return sound;
  const { md5, name, format, asset } = sound;
  try {
    if (!asset) throw new Error("it has no data");
    const { data } = asset;
    const decode = async () => (await audioEngine.decodeSoundPlayer({ md5, name, format, data })).buffer;
    soundBank.soundPlayers[sound.soundId] = audioEngine.createPlayer(await buffers.get(asset, decode));
  } catch (error) {
    vmLog.warn(`the sound ${name} cannot be read`, error);
    soundBank.soundPlayers[sound.soundId] = audioEngine.createPlayer();
  }
  return sound;
}
