/*
 * Makes the sounds one after another, masters them, stores them as ADPCM files and lists them.
 */
import type { SoundCatalogueEntry } from "#gui/lib/libraries/catalogue-types.ts";
import type { Assets } from "./assets.ts";
import { encodeAdpcmWav } from "./sounds/adpcm.ts";
import { sounds } from "./sounds/index.ts";
import { master } from "./sounds/master.ts";
import { rate } from "./sounds/signal.ts";

export async function makeSounds(assets: Assets): Promise<SoundCatalogueEntry[]> {
  const entries: SoundCatalogueEntry[] = [];
  for (const { name, tags, loops, make } of sounds) {
    const sound = master(await make(), { loops });
    const { assetId, md5ext, dataFormat } = assets.add(encodeAdpcmWav(sound), "wav");
    // The length is that of the mastered sound before packing, and the library test expects the
    // unpacked file to have exactly as many samples.
    entries.push({ name, tags, assetId, dataFormat, format: "adpcm", rate, sampleCount: sound.length, md5ext });
  }
  return entries;
}
