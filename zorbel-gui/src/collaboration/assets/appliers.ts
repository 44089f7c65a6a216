/*
 * Carries out the edits of others to sprites, costumes and sounds, with an applier chosen by the
 * kind of the event. An applier finds the target and the item, prepares a file where one is
 * needed, and passes an act to `editItems` or `editSprites` of the context. The host does more: it
 * corrects places, looks for missing files, and merges drawings and sounds that two people changed
 * at once. It writes corrections and merged content into the event object itself, so the event
 * must not be passed on before its applier is done.
 */
import { encodeWav } from "#runtime/audio/index.ts";
import type { AssetLike, Costume } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import { assetTypeOf, splitFileName } from "#runtime/serialise/assets.ts";
import {
  discardTarget,
  fileNameOf,
  fixJSON,
  readTwin,
  type StoredCostume,
  type StoredSound,
  type StoredTarget,
  wearsStandIn,
} from "#runtime/serialise/index.ts";
import { AssetType, detectFormat } from "#runtime/storage/asset.ts";
import { fromBase64 } from "#runtime/util/base64.ts";
import { addedByOthers } from "../../lib/added-by-others.ts";
import { allStored } from "../../lib/costumes/under-way.ts";
import { isLabel, isName } from "../fields.ts";
import type { AssetEvent, AssetEventKinds, AssetKind, ItemPlace, Samples, TargetName } from "../messages.ts";
import { poseFields, readPose } from "../stage/poses.ts";
import type { AssetContext } from "./context.ts";
import { isFileName } from "./files.ts";
import { entryOf, findTarget, type Item, type ItemKind, isSameFile, lists, originalsOf, spriteEntry } from "./items.ts";
import { type MergedSound, mergeSounds } from "./merge-sounds.ts";
import { findFormerFile, type Picture, putTogether } from "./put-together.ts";
import { copyItem, freeSkin, makeItem, prepareFile, putFile, readDetails } from "./records.ts";
import { type Entry, findPlace } from "./shared-list.ts";

type Applier<Kind extends AssetKind> = (event: AssetEventKinds[Kind], context: AssetContext) => void | Promise<void>;
export type Appliers<Kinds extends AssetKind> = { [Kind in Kinds]: Applier<Kind> };

/** The costume or sound that an edit means, as the host had it. */
function find(kind: ItemKind, target: Target, at: ItemPlace, { known, confirmed }: AssetContext): Item | undefined {
  // The sender's index and name refer to the host's list, which may differ from the list shown
  // here. Callers must expect undefined if nothing there fits.
  const list = known.itemsOf(kind, target).hostList(confirmed());
  return list[findPlace(list, at)]?.thing;
}

/**
 * Scripts of the page may name a picture or sound of the catalogues without bringing it. The edits that follow do not wait
 * for the host to look there.
 */
async function findMissing(kind: ItemKind, target: Target, { isHost, known, vm }: AssetContext): Promise<void> {
  // Only the host looks; for others the loop has nothing to go through. The list is copied since
  // it may change while a file is awaited.
  for (const item of isHost() ? [...lists[kind].of(target)] : []) {
    if (!wearsStandIn(item)) continue;
    const { id, format } = splitFileName(item.md5ext);
    const asset = await vm.storage?.load(assetTypeOf(format), id, format).catch(() => null);
    const next = asset && (await prepareFile(kind, item, asset, {}, target).catch(() => null));
    if (!next) continue;
    // Somebody may have brought it meanwhile, or taken it away.
    if (wearsStandIn(item) && originalsOf(vm).includes(target) && lists[kind].of(target).includes(item)) {
      // The file goes straight into the item, without an act. In the other case no item will ever
      // hold the prepared skin, so it is freed.
      putFile(item, next, target);
      known.tellFile(kind, target, item);
      vm.emitTargetsUpdate();
    } else freeSkin(vm.runtime, next);
  }
}

/**
 * Picks out the three fields, so that an act carries nothing else of the event and later changes
 * to the event do not reach it.
 */
const placeIn = ({ index, name, md5 }: ItemPlace): ItemPlace => ({ index, name, md5 });

/**
 * The target of an edit. Its sender may have called the item by a name that it no longer has. The host puts the present one in
 * its place, since not everybody knows the old one.
 */
function targetOf(kind: ItemKind, event: TargetName & ItemPlace, { isHost, known, vm }: AssetContext) {
  const target = findTarget(vm, event);
  const list = target && isHost() ? known.itemsOf(kind, target).known : [];
  const index = findPlace(list, event);
  const entry = list[index];
  // If the sender says "cat" and the host has renamed that item to "dog", the event says "dog"
  // from here on. For everybody but the host the list is empty and the event stays as it came.
  if (entry) Object.assign(event, { index, name: entry.name, md5: entry.md5 });
  return target;
}

/** The edits that both lists have. */
const listAppliers = (kind: ItemKind) => ({
  async add(event: TargetName & { assetData?: unknown }, fields: unknown, context: AssetContext) {
    const target = findTarget(context.vm, event);
    // Fields that give no item end the edit here, before anything is marked or changed.
    const item = target && (await makeItem(kind, fields, context.files, target, event.assetData));
    if (!item) return;
    addedByOthers.add(item);
    context.editItems(kind, target, { act: "add", entry: entryOf(item) });
    void findMissing(kind, target, context);
  },
  async duplicate(event: TargetName & ItemPlace & { newName?: string }, context: AssetContext) {
    const target = targetOf(kind, event, context);
    // Has to follow `targetOf`, which may have just corrected the place in the event that is
    // searched for here.
    const item = target && find(kind, target, event, context);
    if (!item) return;
    const thing = await copyItem(kind, item, target);
    addedByOthers.add(thing);
    context.editItems(kind, target, { act: "duplicate", at: placeIn(event), thing, newName: event.newName });
  },
  delete(event: TargetName & ItemPlace, context: AssetContext) {
    const target = targetOf(kind, event, context);
    if (target) context.editItems(kind, target, { act: "delete", at: placeIn(event) });
  },
  rename(event: TargetName & ItemPlace & { newName: string }, context: AssetContext) {
    const target = targetOf(kind, event, context);
    if (target) context.editItems(kind, target, { act: "rename", at: placeIn(event), newName: event.newName });
  },
  reorder(event: TargetName & ItemPlace & { newIndex: number }, context: AssetContext) {
    const target = targetOf(kind, event, context);
    if (target) context.editItems(kind, target, { act: "reorder", at: placeIn(event), newIndex: event.newIndex });
  },
});
/**
 * The methods use `kind` from the closure and never `this`, so they can be handed on below as bare
 * functions.
 */
const costumes = listAppliers("costume");
const sounds = listAppliers("sound");

/** False when it was to take the place of one file, and there is another by now. */
async function changeFile(
  kind: ItemKind,
  event: TargetName & ItemPlace,
  asset: AssetLike,
  context: AssetContext,
  expected?: Entry<Item>,
): Promise<boolean> {
  const target = findTarget(context.vm, event);
  const item = target && find(kind, target, event, context);
  if (!item) return true;
  const next = await prepareFile(kind, item, asset, readDetails(kind, event), target);
  // Both entries are read only after this last wait. Nothing is awaited between here and
  // `editItems`, so the comparison still holds when the edit is made.
  await allStored(item as Costume);
  const { md5, look } = entryOf(next);
  const before = entryOf(item);
  // Without `expected` the change is never outdated, and the latest file simply wins.
  const isOutdated = expected !== undefined && !isSameFile(expected, before);
  if (isOutdated || (isSameFile({ md5, look }, before) && !wearsStandIn(item))) {
    // The prepared file may share the skin of the item, which is still in use; only a skin of its
    // own may be freed.
    if (next.skinId !== item.skinId) freeSkin(target.runtime, next);
    return !isOutdated;
  }
  context.editItems(kind, target, { act: "draw", at: placeIn(event), md5, look }, { item, next });
  return true;
}

type Drawn = AssetEventKinds["costume-update-svg"] | AssetEventKinds["costume-update-bitmap"];

/**
 * A costume has been drawn on. If somebody else has done so as well since the file that it was drawn on, the host adds those
 * strokes to the event before anybody else gets it, and tells its sender too.
 */
async function draw(event: Drawn, asset: AssetLike, bitmapResolution: number, context: AssetContext): Promise<void> {
  // `md5` and `look` describe the file that was drawn on, not the result.
  const { costumeIndex: index, costumeName: name, md5, look, targetId, targetName, isStage } = event;
  const named = { targetId, targetName, isStage, index, name, md5 };
  // For everybody but the host this is undefined. Then `last` stays undefined too, nothing is
  // merged, and the loop below runs once.
  const target = context.isHost() ? findTarget(context.vm, event) : undefined;
  const costume = target && (find("costume", target, named, context) as Costume | undefined);
  const own = { asset, place: { ...readDetails("costume", event), bitmapResolution } as Picture["place"] };
  let picture: Picture;
  let last: Entry<Item> | undefined;
  // The host's user may go on drawing meanwhile.
  do {
    // Say the stroke was made on A and the host has B: the two are put together and B is expected.
    // If C has replaced B by the time the result is ready, `changeFile` returns false, and the
    // next turn starts from C.
    last = costume && entryOf(costume);
    const base = md5 && typeof look === "string" ? { md5, look } : null;
    const isOld = last && base && !isSameFile(base, last);
    // Always starts from `own`, not from the result of the last turn, or strokes merged once would
    // be merged again. If nothing can be put together, the sender's drawing replaces the present
    // one.
    picture = (isOld && (await putTogether(context, costume!, base, own))) || own;
  } while (!(await changeFile("costume", { ...named, ...picture.place }, picture.asset, context, last)));
  // Nothing was added, so the event already holds the right content and its sender needs no news.
  if (picture === own) return;
  const { asset: merged, place } = picture;
  // One of the two may have made a bitmap of it.
  const content =
    merged.dataFormat === "svg"
      ? { kind: "costume-update-svg", svg: merged.decodeText(), bitmapData: undefined }
      : { kind: "costume-update-bitmap", bitmapData: merged.encodeDataURI(), svg: undefined };
  // The kind may change here, for instance from SVG to bitmap. The content of the other kind is
  // set to undefined so that the event does not carry both.
  Object.assign(event, place, content);
  context.tellAll({ ...event, md5: `${merged.assetId}.${merged.dataFormat}` } as AssetEvent);
}

const drawingAppliers: Appliers<"costume-update-svg" | "costume-update-bitmap"> = {
  async "costume-update-svg"(event, context) {
    await draw(event, await context.files.take("svg", event.svg), 1, context);
  },

  async "costume-update-bitmap"(event, context) {
    // Anything but a PNG or JPEG data address in base64 leaves `data` undefined, and the edit is
    // dropped.
    const [, type, data] = /^data:image\/(png|jpeg);base64,(.+)$/s.exec(event.bitmapData) ?? [];
    if (!data) return;
    const asset = await context.files.take(type === "jpeg" ? "jpg" : "png", fromBase64(data));
    // A resolution that is missing, zero or not a number becomes 2, while SVG drawings use 1.
    await draw(event, asset, Number(event.bitmapResolution) || 2, context);
  },
};

function encodeSamples({ sampleRate, channels }: Samples): Uint8Array {
  // Each channel is copied into a Float32Array, so plain lists of numbers will do as well.
  return encodeWav(
    sampleRate,
    channels.map((channel) => Float32Array.from(channel)),
  );
}

/** A sprite with its files, as the others will find it in the project. */
async function addSprite(event: AssetEventKinds["sprite-create"], context: AssetContext) {
  const { vm, files } = context;
  const { targetId } = event;
  // As files of others are mended.
  const jsonData = fixJSON({ ...event.jsonData, isStage: false }) as StoredTarget;
  const pose = readPose(jsonData);
  // `readPose` serves as a check: a field that it leaves out is removed, and the others keep the
  // value that was sent.
  for (const field of poseFields) if (!(field in pose)) delete jsonData[field];
  // A name that is refused stops the whole sprite, whereas a costume or sound with a bad name is
  // only left out below.
  if (!isName(jsonData.name)) throw new Error("The name of a sprite is too long.");
  const withFiles = async <Record extends StoredCostume | StoredSound>(records: Record[], data: unknown) => {
    // `i` counts in the list as it was sent, so each record keeps its own data even if another is
    // left out. Of three records with the second refused, [[a], [], [c]] becomes [a, c], in the
    // old order.
    const read = records.map(async (record, i) => {
      const md5ext = fileNameOf(record as StoredCostume as Costume);
      if (!isFileName(md5ext) || !isLabel(record.name)) return [];
      const given = Array.isArray(data) ? data[i] : null;
      return [{ ...record, md5ext, asset: await files.findOrStandIn(md5ext, given) }];
    });
    return (await Promise.all(read)).flat();
  };
  const record: StoredTarget = {
    ...jsonData,
    id: targetId!,
    isStage: false,
    costumes: await withFiles(jsonData.costumes, event.costumesData),
    sounds: await withFiles(jsonData.sounds, event.soundsData),
  };
  const sprites = await readTwin(record, vm.runtime);
  const [target] = sprites.targets;
  if (!target) return;
  // Checked after the files have been awaited, since a sprite with this id may have come in
  // meanwhile. The one just read is then discarded instead of standing there twice.
  if (originalsOf(vm).some(({ id }) => id === targetId)) discardTarget(target);
  else {
    // Comes before the search for missing files, which fills in a file only if the target is among
    // the project's originals.
    context.editSprites({ act: "add", entry: spriteEntry(target) }, sprites);
    for (const kind of ["costume", "sound"] as const) void findMissing(kind, target, context);
  }
}

/**
 * Sprites are found by their id, which takes the `md5` field of a place. The index -1 fits no
 * position, so only the id can match. Without an id the result is null and the edit is skipped.
 */
const idOf = (event: TargetName, { vm }: AssetContext): ItemPlace | null => {
  const id = event.targetId ?? findTarget(vm, event)?.id;
  return id ? { index: -1, md5: id } : null;
};

/** How the edits of others to sprites, costumes and sounds are carried out. */
export const assetAppliers: Appliers<Exclude<AssetKind, `extension-${string}`>> = {
  "sprite-create": addSprite,
  "sprite-delete"(event, context) {
    const at = idOf(event, context);
    if (at) context.editSprites({ act: "delete", at });
  },
  "sprite-rename"(event, context) {
    const at = idOf(event, context);
    if (at) context.editSprites({ act: "rename", at, newName: event.newName });
  },
  "sprite-reorder"({ targetId, targetIndex, newIndex }, context) {
    // The stage counts as the first there.
    const at = targetId ? { index: -1, md5: targetId } : { index: targetIndex - 1 };
    // The list of sprites has no stage: newIndex 1, the place right behind the stage, becomes 0.
    context.editSprites({ act: "reorder", at, newIndex: newIndex - 1 });
  },

  "costume-add": (event, context) => costumes.add(event, event.costume, context),
  "costume-delete": costumes.delete,
  "costume-rename": costumes.rename,
  "costume-reorder": costumes.reorder,
  "costume-duplicate": costumes.duplicate,
  ...drawingAppliers,
  "costume-update-during-edit": (event, context) => {
    // Fields of the event win over these defaults, which fill in what the two appliers for
    // finished drawings expect.
    const drawn = { svg: "", bitmapData: "", bitmapResolution: 2, ...event };
    const kind = event.isVector ? "costume-update-svg" : "costume-update-bitmap";
    return drawingAppliers[kind](drawn, context);
  },

  "sound-add": (event, context) => sounds.add(event, event.sound, context),
  "sound-delete": sounds.delete,
  "sound-rename": sounds.rename,
  "sound-reorder": sounds.reorder,
  "sound-duplicate": sounds.duplicate,
  async "sound-update-buffer"(event, context) {
    const { audioData, assetData } = event;
    // Only raw samples tell their rate and count here; a whole file is taken with whatever details
    // the event itself gives.
    const samples = !assetData && audioData ? { rate: audioData.sampleRate, sampleCount: audioData.length } : {};
    // The event calls them `soundIndex` and `soundName`, but finding an item needs `index` and
    // `name`.
    const place = { ...event, ...samples, index: event.soundIndex, name: event.soundName };
    const data = assetData ?? (audioData && encodeSamples(audioData));
    if (!data) return;
    // Edited sounds are WAV files, but this one may only have been missing here.
    const format = detectFormat(Uint8Array.from(data.slice(0, 16))) ?? "";
    // A format that is unknown or not one of sounds is taken as "wav", which is also what
    // `encodeSamples` makes.
    const asset = await context.files.take(assetTypeOf(format) === AssetType.Sound ? format : "wav", data);
    const target = context.isHost() ? findTarget(context.vm, event) : undefined;
    const sound = target && find("sound", target, place, context);
    let merged: MergedSound | null;
    let last: Entry<Item> | undefined;
    // As with drawings.
    do {
      // Read anew in each turn, because `changeFile` refuses the result if the sound has changed
      // since.
      last = sound && entryOf(sound);
      // Only a sound that was edited from another file than the present one needs merging. An
      // event without `md5` replaces the present sound.
      const isOld = last && event.md5 && event.md5 !== last.md5;
      // If the former file is not found, there is nothing to compare both edits with, and the
      // sender's sound is used as it is.
      const base = isOld ? await findFormerFile(context, event.md5!) : null;
      merged = base && sound?.asset ? await mergeSounds(context, base, sound.asset, asset) : null;
    } while (!(await changeFile("sound", { ...place, ...merged?.length }, merged?.asset ?? asset, context, last)));
    if (!merged) return;
    // Raw samples may stay in the event, but `assetData` is preferred wherever it is applied, so
    // the merged sound is the one that counts.
    Object.assign(event, { assetData: merged.asset.data, ...merged.length });
    context.tellAll({ ...event, kind: "sound-update-buffer", md5: `${asset.assetId}.${asset.dataFormat}` });
  },
};

export async function applyAssetEvent(
  appliers: Appliers<AssetKind>,
  event: AssetEvent,
  context: AssetContext,
): Promise<void> {
  // The type of the event cannot be tied to the applier looked up by its kind, hence the cast.
  // `appliers` must therefore have an entry for every kind that can arrive. A failure of the
  // applier reaches the caller as a rejection.
  await (appliers[event.kind] as Applier<AssetKind>)(event, context);
}
