/*
 * Checks the finished library: the catalogues and the stored files they point to. It makes nothing
 * itself, so a change to a figure or a sound shows here only after the library has been made
 * again. The four catalogues are read once and shared by the tests, and `bytesOf` compares every
 * file it opens with its name.
 */
import { createHash } from "node:crypto";
import fs from "node:fs";
import path from "node:path";
import { brotliDecompressSync } from "node:zlib";
import { expect, test } from "vitest";
import type {
  CatalogueCostume,
  CatalogueSound,
  CostumeCatalogueEntry,
  SoundCatalogueEntry,
  SpriteCatalogueEntry,
} from "#gui/lib/libraries/catalogue-types.ts";
import { backdropTags, soundTags, spriteTags } from "#gui/lib/libraries/library-tags.ts";
import { decodeWav } from "#runtime/audio/wav.ts";
import { readCatalogue } from "./assets.ts";

const costumes = readCatalogue<CostumeCatalogueEntry>("costumes");
const backdrops = readCatalogue<CostumeCatalogueEntry>("backdrops");
const sounds = readCatalogue<SoundCatalogueEntry>("sounds");
const sprites = readCatalogue<SpriteCatalogueEntry>("sprites");

/** The asset's bytes, if their name says what they are. */
function bytesOf({ assetId, md5ext, dataFormat }: CatalogueCostume | CatalogueSound): Buffer {
  // Files are stored packed, but the id is the MD5 of the unpacked bytes.
  const bytes = brotliDecompressSync(fs.readFileSync(path.join(import.meta.dirname, `files/${md5ext}.br`)));
  expect(createHash("md5").update(bytes).digest("hex")).toBe(assetId);
  expect(md5ext).toBe(`${assetId}.${dataFormat}`);
  return bytes;
}

test("the entries of a library have names of their own, in order", () => {
  for (const entries of [costumes, backdrops, sounds, sprites]) {
    const names = entries.map(({ name }) => name);
    // A set keeps the first of equal names, so a repeated one makes the lists differ, and the
    // message shows which.
    expect(names).toEqual([...new Set(names)]);
    // The costumes of a sprite lie together instead.
    if (entries !== costumes) expect(names).toEqual(names.toSorted());
  }
});

test("each entry is found by a button of its library", () => {
  const libraries = [
    [sprites, spriteTags],
    [costumes, spriteTags],
    [backdrops, backdropTags],
    [sounds, soundTags],
  ] as const;
  for (const [entries, buttons] of libraries) {
    // Collects the entries that no button finds; comparing their names with an empty list makes a
    // failure name them.
    const hidden = entries.filter(({ tags }) => !buttons.some(({ tag }) => tags.includes(tag)));
    expect(hidden.map(({ name }) => name)).toEqual([]);
  }
});

test("each picture is a plain drawing that turns around a point within it", () => {
  // The costumes of sprites are checked as well, because some of them may be missing from the
  // costume library.
  for (const costume of [...costumes, ...backdrops, ...sprites.flatMap((sprite) => sprite.costumes)]) {
    const svg = bytesOf(costume).toString();
    // `\1` and `\2` demand a view box of the same size as the picture. Without a match both sizes
    // are undefined, become NaN, and the comparisons below fail.
    const [, width, height] = /<svg [^>]*width="([\d.]+)" height="([\d.]+)" viewBox="0 0 \1 \2"/.exec(svg) ?? [];
    expect(costume.rotationCenterX, costume.name).toBeLessThan(Number(width));
    expect(costume.rotationCenterY, costume.name).toBeLessThan(Number(height));
    expect(svg, costume.name).not.toMatch(/NaN|Infinity|<(mask|filter|clipPath|image|script)/);
  }
});

test("each sound is as long as its entry says, neither silent nor too loud, and ends without a click", () => {
  for (const sound of sounds) {
    const { sampleRate, channels } = decodeWav(bytesOf(sound));
    const samples = channels[0]!;
    expect([sampleRate, channels.length, samples.length], sound.name).toEqual([sound.rate, 1, sound.sampleCount]);
    // The largest distance from zero, whichever the sign.
    const peak = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
    expect(peak, sound.name).toBeGreaterThan(0.1);
    expect(peak, sound.name).toBeLessThan(0.95);
    // A sound that starts or stops far from zero jumps there, which is heard as a click.
    expect(Math.max(Math.abs(samples[0]!), Math.abs(samples.at(-1)!)), sound.name).toBeLessThan(0.01);
  }
});

test("sprites bring sounds of the sound library", () => {
  const known = new Map(sounds.map(({ name, md5ext }) => [name, md5ext]));
  for (const sprite of sprites) {
    expect(sprite.sounds.length, sprite.name).toBeGreaterThan(0);
    // Sprites hold copies of the sound entries. If sounds are made anew without the figures, an
    // old copy no longer matches here; an unknown name gives undefined and fails too.
    for (const sound of sprite.sounds) expect(known.get(sound.name), sprite.name).toBe(sound.md5ext);
  }
});
