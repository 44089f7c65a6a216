import { reservedNames } from "#runtime/machine/sprites.ts";
import type { Costume, Sound } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import { wearsStandIn } from "#runtime/serialise/costumes.ts";
import { writeTarget } from "#runtime/serialise/targets.ts";
import { uniqueName } from "#runtime/util/unique-name.ts";
import type { AssetEvent, ItemPlace, TargetName } from "../messages.ts";
import type { Collaboration } from "../room/room.ts";
import { entryOf, type Item, type ItemKind, isSameFile, lists, originalsOf, spriteEntry, spritesOf } from "./items.ts";
import { type Entry, type ListEdit, SharedList } from "./shared-list.ts";
import { stepsBetween } from "./steps.ts";

/** A costume that is being drawn is told no more often than this, in milliseconds. */
const PAUSE = 50;

const kinds: readonly ItemKind[] = ["costume", "sound"];

const nameTarget = (target: Target, name = target.getName()): Required<TargetName> => ({
  targetId: target.id,
  targetName: name,
  isStage: target.isStage,
});

/**
 * What the room knows of the sprites, costumes and sounds. Compared with what is there, it tells what this user has done,
 * whatever did it: a tab, an add-on, or "Restore".
 */
export class KnownAssets {
  #stage: Target | undefined;
  #sprites!: SharedList<Target>;
  #items = new Map<Target, Record<ItemKind, SharedList<Item>>>();
  /** When a costume or sound was last told anew. */
  readonly #times = new WeakMap<Item, number>();
  #timer: ReturnType<typeof setTimeout> | undefined;
  isTelling = false;

  constructor(private readonly collaboration: Collaboration) {
    const { edits, vm } = collaboration;
    this.reset();
    vm.runtime.on("PROJECT_CHANGED", () => {
      if (!edits.isApplying) this.tell();
    });
    edits.localWork.push({ flush: () => this.tell(true) });
  }

  /** The others have what is here now. */
  reset(): void {
    const { vm } = this.collaboration;
    this.#stage = vm.runtime.getTargetForStage();
    this.#sprites = new SharedList(spritesOf(vm).map(spriteEntry), { reservedNames });
    this.#items = new Map();
    for (const target of originalsOf(vm)) this.itemsOf("costume", target);
  }

  get sprites(): SharedList<Target> {
    return this.#sprites;
  }

  /** Of a target that is new, the others have what it has now. */
  itemsOf(kind: ItemKind, target: Target): SharedList<Item> {
    let known = this.#items.get(target);
    if (!known) {
      known = {
        costume: new SharedList(target.getCostumes().map(entryOf), { keepsOne: true }),
        sound: new SharedList(target.getSounds().map(entryOf)),
      };
      this.#items.set(target, known);
    }
    return known[kind];
  }

  /** Tells the others what is not as they know it. With `isUrgent` also a stroke that would follow in a moment. */
  tell(isUrgent = false): void {
    // Whatever is told first asks everybody for what he has held back.
    if (this.isTelling) return;
    this.isTelling = true;
    try {
      this.#compare(isUrgent);
    } finally {
      this.isTelling = false;
    }
  }

  #compare(isUrgent: boolean): void {
    const { room, vm } = this.collaboration;
    // Another stage is another project, which is not told in single edits.
    if (!room.isMember || vm.runtime.getTargetForStage() !== this.#stage) {
      this.reset();
      return;
    }
    const known = new Set(this.#sprites.known.map(({ thing }) => thing));
    for (const target of originalsOf(vm)) {
      if (!target.isStage && !known.has(target)) continue;
      for (const kind of kinds) this.#tellItems(kind, target, isUrgent);
    }
    this.#tellSprites();
  }

  #publish<Thing>(event: AssetEvent, list: SharedList<Thing>, edit: ListEdit<Thing>): void {
    const { edits } = this.collaboration;
    edits.publish("asset-event", event);
    list.addOwn(edit, edits.made, edits.confirmed);
  }

  #tellSprites(): void {
    const sprites = this.#sprites;
    const now = spritesOf(this.collaboration.vm);
    for (const { thing, name: oldName } of sprites.known) {
      const newName = thing.getName();
      if (newName === oldName || !now.includes(thing)) continue;
      const edit = { act: "rename", at: { index: -1, md5: thing.id }, newName } as const;
      this.#publish({ kind: "sprite-rename", ...nameTarget(thing, oldName), newName }, sprites, edit);
    }
    const before = sprites.known.map(({ thing }) => thing);
    for (const step of stepsBetween(before, now)) {
      const { act, item: target } = step;
      const at = { index: -1, md5: target.id };
      if (act === "add") {
        this.#publish(this.#creationOf(target), sprites, { act, entry: spriteEntry(target) });
        this.itemsOf("costume", target);
      } else if (act === "delete") {
        this.#publish({ kind: "sprite-delete", ...nameTarget(target) }, sprites, { act, at });
        this.#items.delete(target);
      } else if (act === "reorder") {
        const { index, newIndex } = step;
        // There the stage counts as the first.
        const places = { targetIndex: index + 1, newIndex: newIndex + 1 };
        this.#publish({ kind: "sprite-reorder", ...places, targetId: target.id }, sprites, { act, at, newIndex });
      }
    }
  }

  #creationOf(target: Target): AssetEvent {
    const files = (items: Item[]) => items.map((item) => this.#bytesOf(item));
    return {
      kind: "sprite-create",
      ...nameTarget(target),
      jsonData: JSON.parse(JSON.stringify(writeTarget(target, undefined, true))),
      costumesData: files(target.getCostumes()),
      soundsData: files(target.getSounds()),
    };
  }

  /** Null when the others have the file already, from another costume or sound of the project. */
  #bytesOf(item: Item): Uint8Array | null {
    const { asset, md5ext } = item;
    if (!asset || wearsStandIn(item)) return null;
    // Others may have deleted a sprite that can come back here.
    const targets = [this.#stage, ...this.#sprites.known.map(({ thing }) => thing)];
    const known = targets.flatMap((target) => {
      const { costume, sound } = (target && this.#items.get(target)) ?? {};
      return [...(costume?.known ?? []), ...(sound?.known ?? [])];
    });
    return known.some(({ md5, thing }) => md5 === md5ext && thing !== item) ? null : asset.data;
  }

  /** Gives the others the file of a costume or sound that they know already, but not what is in it. */
  tellFile(kind: ItemKind, target: Target, item: Item): void {
    const list = this.itemsOf(kind, target);
    const index = list.known.findIndex(({ thing }) => thing === item);
    const entry = list.known[index];
    const event = entry && fileEvent(kind, target, entry, index);
    if (event) this.#publish(event, list, { act: "draw", at: placeOf(entry, index), md5: entry.md5, look: entry.look });
  }

  #tellItems(kind: ItemKind, target: Target, isUrgent: boolean): void {
    const list = this.itemsOf(kind, target);
    const items = lists[kind].of(target);
    const isCopy = (item: Item, original: Item) => {
      const [copy, entry] = [entryOf(item), entryOf(original)];
      const others = items.filter((other) => other !== item).map(({ name }) => name);
      return isSameFile(copy, entry) && copy.name === uniqueName(entry.name, others);
    };
    const before = list.known.map(({ thing }) => thing);
    const steps = stepsBetween(before, items, isCopy);
    // What comes after a change of the list may copy the picture, so that does not wait.
    const isDue = isUrgent || steps.length > 0;
    for (const [index, entry] of list.known.entries()) {
      const now = entryOf(entry.thing);
      if (isSameFile(now, entry) || this.#waits(entry.thing, isDue)) continue;
      const event = fileEvent(kind, target, entry, index);
      const { md5, look } = now;
      if (event) this.#publish(event, list, { act: "draw", at: placeOf(entry, index), md5, look });
    }
    for (const step of steps) {
      const { act, item } = step;
      if (act === "add") {
        const record = { ...lists[kind].write(item), md5: item.md5ext } as never;
        const event = { ...nameTarget(target), assetData: this.#bytesOf(item) };
        const content =
          kind === "costume"
            ? ({ kind: "costume-add", costume: record } as const)
            : ({ kind: "sound-add", sound: record } as const);
        this.#publish({ ...event, ...content }, list, { act, entry: entryOf(item) });
        continue;
      }
      const at = placeOf(list.known[step.index]!, step.index);
      const event = { ...nameTarget(target), ...at };
      if (act === "reorder") {
        const { newIndex } = step;
        this.#publish({ kind: `${kind}-reorder`, ...event, newIndex }, list, { act, at, newIndex });
      } else if (act === "duplicate") {
        const newName = item.name;
        this.#publish({ kind: `${kind}-duplicate`, ...event, newName }, list, { act, at, thing: item, newName });
      } else this.#publish({ kind: `${kind}-delete`, ...event }, list, { act, at });
    }
    for (const [index, entry] of list.known.entries()) {
      const newName = entry.thing.name;
      if (newName === entry.name) continue;
      const at = placeOf(entry, index);
      this.#publish({ kind: `${kind}-rename`, ...nameTarget(target), ...at, newName }, list, {
        act: "rename",
        at,
        newName,
      });
    }
  }

  /** A costume that is drawn in quick strokes is told now and then. */
  #waits(item: Item, isDue: boolean): boolean {
    const now = performance.now();
    const rest = (this.#times.get(item) ?? Number.NEGATIVE_INFINITY) + PAUSE - now;
    if (isDue || rest <= 0) {
      this.#times.set(item, now);
      return false;
    }
    this.#timer ??= setTimeout(() => {
      this.#timer = undefined;
      this.tell();
    }, rest);
    return true;
  }
}

const placeOf = ({ name, md5 }: Entry<Item>, index: number): ItemPlace => ({ index, name, md5 });

/** Tells what a costume or sound has become; nothing when that is not stored here. */
function fileEvent(
  kind: ItemKind,
  target: Target,
  { thing, name, md5, look }: Entry<Item>,
  index: number,
): AssetEvent | null {
  const { asset } = thing;
  if (!asset || wearsStandIn(thing)) return null;
  const targetName = nameTarget(target);
  if (kind === "sound") {
    const { rate, sampleCount } = thing as Sound;
    const content = { assetData: asset.data, rate, sampleCount };
    return { kind: "sound-update-buffer", ...targetName, soundIndex: index, soundName: name, md5, ...content };
  }
  const { rotationCenterX, rotationCenterY, bitmapResolution } = thing as Costume;
  const base = { costumeIndex: index, costumeName: name, md5, look };
  const place = { ...targetName, ...base, rotationCenterX, rotationCenterY };
  if (asset.dataFormat === "svg") return { kind: "costume-update-svg", ...place, svg: asset.decodeText() };
  return { kind: "costume-update-bitmap", ...place, bitmapResolution, bitmapData: asset.encodeDataURI() };
}
