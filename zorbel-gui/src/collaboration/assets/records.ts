import type { RuntimeHost, SoundBankLike, SoundPlayerLike } from "#runtime/model/host.ts";
import type { AssetLike, Costume, Sound } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import { takeAsset } from "#runtime/serialise/assets.ts";
import { PictureBounds } from "#runtime/serialise/bounds.ts";
import { loadCostume, showCostume } from "#runtime/serialise/costumes.ts";
import { loadSound, openSound } from "#runtime/serialise/sounds.ts";
import { newId } from "#runtime/util/ids.ts";
import { isLabel, isName, isNumber } from "../fields.ts";
import { type Files, isFileName } from "./files.ts";
import type { Item, ItemKind } from "./items.ts";

/** What a costume or sound may bring along, beside its name and file. */
const numbers = {
  costume: ["rotationCenterX", "rotationCenterY", "bitmapResolution"],
  sound: ["rate", "sampleCount"],
} as const;

/** The same of what came from outside. */
export function readDetails(kind: ItemKind, fields: object): Partial<Costume & Sound> {
  const given = fields as Record<string, unknown>;
  const details = numbers[kind].flatMap((name): [string, unknown][] =>
    isNumber(given[name]) ? [[name, given[name]]] : [],
  );
  // How a sound of an old project is packed.
  if (kind === "sound" && given.format && isName(given.format)) details.push(["format", given.format]);
  return Object.fromEntries(details);
}

const isDrawable = (name: string, { data, dataFormat }: AssetLike): boolean => {
  try {
    if (dataFormat !== "wav") new PictureBounds().add(name, data);
    return true;
  } catch {
    return false;
  }
};

/** Makes a costume or sound of what came from outside; nothing when it is none. A missing file gives a stand-in. */
export async function makeItem(
  kind: ItemKind,
  fields: unknown,
  files: Files,
  target: Target,
  given?: unknown,
): Promise<Item | null> {
  const { name, md5, md5ext = md5 } = (fields ?? {}) as Record<string, unknown>;
  if (!isLabel(name) || !isFileName(md5ext)) return null;
  const asset = await files.findOrStandIn(md5ext, given);
  const record = { name, md5ext, ...readDetails(kind, fields as object) } as Item;
  if (kind === "sound") {
    record.asset = asset;
    return loadSound(record as Sound, target.runtime, target.sprite.soundBank);
  }
  record.asset = asset && isDrawable(name, asset) ? asset : files.standIn(md5ext);
  return loadCostume(md5ext, record as Costume, target.runtime);
}

/** The same with another name and player, for the same list. */
export async function copyItem(kind: ItemKind, item: Item, target: Target): Promise<Item> {
  if (kind === "sound") {
    return openSound({ ...(item as Sound), soundId: newId() }, target.runtime, target.sprite.soundBank);
  }
  const copy = { ...(item as Costume), skinId: null };
  return copy.asset ? showCostume(copy, target.runtime) : copy;
}

export function freeSkin({ renderer }: RuntimeHost, { skinId }: Item): void {
  if (typeof skinId === "number") renderer?.removeSkin(skinId);
}

/** What plays the file of a sound that is not in place yet. */
const players = new WeakMap<Item, SoundPlayerLike>();

/** Gets another file ready for a costume or sound: as it will be with it. The project keeps the old one until then. */
export async function prepareFile(
  kind: ItemKind,
  item: Item,
  asset: AssetLike,
  details: Partial<Costume & Sound>,
  { runtime, sprite }: Target,
): Promise<Item> {
  const next = { ...item, ...(kind === "sound" && { format: "" }), ...details } as Item;
  takeAsset(next, asset);
  if (kind === "sound") {
    const bank: Pick<SoundBankLike, "soundPlayers"> | null = sprite.soundBank && { soundPlayers: {} };
    const { soundId } = await openSound(next as Sound, runtime, bank);
    const player = bank?.soundPlayers[soundId];
    if (player) players.set(next, player);
    return next;
  }
  if (!isDrawable(item.name, asset)) throw new Error(`The picture of ${item.name} is too large.`);
  return showCostume(next as Costume, runtime);
}

/** Puts it in place. */
export function putFile(item: Item, next: Item, { runtime, sprite }: Target): void {
  const old = { ...item };
  // It may have been renamed meanwhile.
  Object.assign(item, next, { name: item.name });
  const player = players.get(next);
  if (player && sprite.soundBank) sprite.soundBank.soundPlayers[(item as Sound).soundId] = player;
  if (old.skinId === item.skinId) return;
  for (const clone of sprite.clones) clone.updateAllDrawableProperties();
  freeSkin(runtime, old);
}
