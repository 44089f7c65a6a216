import type { Costume } from "#runtime/model/records.ts";
import { keepMembers, keptMembers, readTwin, wearsStandIn } from "#runtime/serialise/index.ts";
import { allStored } from "../../lib/costumes/under-way.ts";
import type { PartKind } from "../edits/parts.ts";
import { isId, isName } from "../fields.ts";
import { keepOwnWork } from "../transfer/open-project.ts";
import { type AssetContext, arrangeSprites, installItems } from "./context.ts";
import { entryOf, type Item, type ItemKind, lists, originalsOf, spritesOf, targetById, targetIds } from "./items.ts";
import { freeSkin, makeItem, prepareFile, putFile, readDetails } from "./records.ts";

/** In the order of the sprite pane, with what files say of each sprite that is unknown here. */
type SpriteList = { id: string; name: string }[];
const knownMembers = new Set(["id", "name"]);

const isSpriteList = (state: unknown): state is SpriteList =>
  Array.isArray(state) && state.every((sprite) => isId(sprite?.id) && isName(sprite.name));

/**
 * Which sprites there are. One that is missing is made without anything in it, and the parts that follow fill it; so this
 * one has to be written first.
 */
const spriteList = ({ change, known }: AssetContext): PartKind => ({
  name: "sprites",
  list: () => [""],
  read: (vm): SpriteList =>
    spritesOf(vm).map((target) => ({ ...keptMembers(target), id: target.id, name: target.getName() })),
  async write(vm, _key, state) {
    await null;
    if (!isSpriteList(state)) return;
    const empty = { isStage: false, costumes: [], sounds: [], blocks: {} };
    const missing = state.filter(({ id }) => !spritesOf(vm).some((target) => target.id === id));
    const made = await Promise.all(missing.map(({ id, name }) => readTwin({ ...empty, id, name }, vm.runtime)));
    const findGone = () => spritesOf(vm).filter((target) => !state.some(({ id }) => id === target.id));
    // Others have deleted them while this user was away, and do not know what he has done in them since.
    if (findGone().length > 0) await keepOwnWork(vm, false);
    const gone = findGone();
    if (gone.length > 0) vm.runtime.flushWorkspace();
    change(() => {
      for (const each of made) vm.admitTwin(each);
      for (const { id } of gone) vm.deleteSprite(id);
      arrangeSprites(vm, state);
      for (const target of spritesOf(vm)) {
        keepMembers(target, state.find(({ id }) => id === target.id) ?? {}, knownMembers);
      }
      vm.emitTargetsUpdate();
      known.reset();
    });
  },
});

/** A costume or sound as all members have it. Its file may have been lost with a connection. */
const readItem = (kind: ItemKind, item: Item) => ({
  name: item.name,
  md5ext: item.md5ext,
  ...readDetails(kind, item),
  ...(wearsStandIn(item) && { isMissing: true }),
});
type ItemState = ReturnType<typeof readItem>;

/** Finds for each wanted item one that is there already: the same, else one with the same file, else the same name. */
function match(wanted: readonly ItemState[], there: readonly Item[]): (Item | undefined)[] {
  const left = new Set(there);
  const found: (Item | undefined)[] = wanted.map(() => undefined);
  const rules: ((a: ItemState, b: Item) => boolean)[] = [
    (a, b) => a.md5ext === b.md5ext && a.name === b.name,
    (a, b) => a.md5ext === b.md5ext,
    (a, b) => a.name === b.name,
  ];
  for (const fits of rules) {
    for (const [i, state] of wanted.entries()) {
      found[i] ??= [...left].find((item) => fits(state, item));
      if (found[i]) left.delete(found[i]);
    }
  }
  return found;
}

const itemList = (kind: ItemKind, { files, change, known }: AssetContext): PartKind => ({
  name: `${kind}s`,
  list: targetIds,
  read: (vm, key) => {
    const target = targetById(vm, key);
    return target ? lists[kind].of(target).map((item) => readItem(kind, item)) : null;
  },
  async write(vm, key, state) {
    await null;
    const target = targetById(vm, key);
    if (!target || !Array.isArray(state)) return;
    const wanted = state.filter((fields): fields is ItemState => typeof fields === "object" && fields !== null);
    const old = [...lists[kind].of(target)];
    const found = match(wanted, old);
    const changed = new Map<Item, Item>();
    const names = new Map<Item, string>();
    const lacking: Item[] = [];
    for (const [i, fields] of wanted.entries()) {
      let item = found[i];
      const details = readDetails(kind, fields);
      const isSame =
        item?.md5ext === fields.md5ext &&
        JSON.stringify(readDetails(kind, item)) === JSON.stringify(details) &&
        (fields.isMissing || !wearsStandIn(item));
      if (item && isSame && fields.isMissing) lacking.push(item);
      if (item && !isSame) {
        const asset = await files.find(fields.md5ext, null);
        if (asset) changed.set(item, await prepareFile(kind, item, asset, details, target));
        else item = undefined;
      }
      const thing = item ?? (await makeItem(kind, fields, files, target));
      if (thing) names.set(thing, fields.name);
    }
    for (const item of changed.keys()) await allStored(item as Costume);
    if (old.some((item) => !names.has(item))) await keepOwnWork(vm, false);
    const now = lists[kind].of(target);
    const isStillSo =
      originalsOf(vm).includes(target) && now.length === old.length && old.every((item, i) => item === now[i]);
    if (!isStillSo || (kind === "costume" && names.size === 0)) {
      // The user was quicker. Another comparison will follow.
      for (const item of [...names.keys(), ...changed.values()]) if (!old.includes(item)) freeSkin(vm.runtime, item);
      return;
    }
    change(() => {
      for (const [item, next] of changed) putFile(item, next, target);
      const entries = [...names].map(([item, name]) => ({ ...entryOf(item), name }));
      installItems(vm, kind, target, entries);
      vm.emitTargetsUpdate();
      known.reset();
    });
    for (const item of lacking) known.tellFile(kind, target, item);
  },
});

export const assetParts = (context: AssetContext): PartKind[] => [
  spriteList(context),
  itemList("costume", context),
  itemList("sound", context),
];
