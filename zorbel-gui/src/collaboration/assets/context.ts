import type { Target } from "#runtime/model/target.ts";
import type { LoadedSprites } from "#runtime/serialise/index.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { AssetEvent } from "../messages.ts";
import type { Collaboration } from "../room/room.ts";
import { Files } from "./files.ts";
import { entryOf, type Item, type ItemKind, isSameFile, lists, originalsOf } from "./items.ts";
import { KnownAssets } from "./known-assets.ts";
import { freeSkin, putFile } from "./records.ts";
import type { Entry, ListEdit } from "./shared-list.ts";

/** What the edits of others work with. */
export interface AssetContext {
  vm: VirtualMachine;
  files: Files;
  known: KnownAssets;
  /** Number of this user's last edit that the host had carried out before the one that comes in now. */
  confirmed(): number;
  /** Changes the project as somebody else has done it. */
  change(act: () => void): void;
  /** With a file that has been got ready for one of them. */
  editItems(kind: ItemKind, target: Target, edit: ListEdit<Item>, file?: { item: Item; next: Item }): void;
  editSprites(edit: ListEdit<Target>, made?: LoadedSprites): void;
  isHost(): boolean;
  /** On the host: tells everybody, also the one whose edit is being carried out. */
  tellAll(event: AssetEvent): void;
}

/** Brings the sprites into this order and gives them these names. Menus in blocks are left alone. */
export function arrangeSprites(vm: VirtualMachine, wanted: readonly { id: string; name: string }[]): void {
  for (const [place, { id, name }] of wanted.entries()) {
    const index = originalsOf(vm).findIndex((target) => target.id === id);
    const target = originalsOf(vm)[index];
    if (!target) continue;
    target.sprite.name = name;
    vm.runtime.monitors.rename("sprite", id, name);
    vm.reorderTarget(index, place + 1);
  }
}

/** Puts a list of costumes or sounds in the place of the old one. */
export function installItems(
  vm: VirtualMachine,
  kind: ItemKind,
  target: Target,
  entries: readonly Entry<Item>[],
): void {
  const list = lists[kind];
  const items = entries.map(({ thing }) => thing);
  for (const { thing, name } of entries) thing.name = name;
  const old = list.of(target);
  if (items.length === old.length && items.every((item, i) => item === old[i])) return;
  list.replace(target, items);
  for (const item of old) if (!items.includes(item)) freeSkin(vm.runtime, item);
}

const contexts = new WeakMap<Collaboration, AssetContext>();

/** There is one for each window. */
export function contextOf(collaboration: Collaboration): AssetContext {
  const context = contexts.get(collaboration) ?? createContext(collaboration);
  contexts.set(collaboration, context);
  return context;
}

function createContext(collaboration: Collaboration): AssetContext {
  const { edits, vm } = collaboration;
  const known = new KnownAssets(collaboration);
  const confirmed = () => edits.confirmed;
  const change = (act: () => void) => {
    // What happened here just before is told first, or it would be taken for theirs.
    known.tell(true);
    edits.quietly(act);
  };
  return {
    vm,
    files: new Files(collaboration),
    known,
    confirmed,
    change,
    isHost: () => collaboration.room.isHost,
    tellAll(event) {
      void edits.inOrder(() => edits.publish("asset-event", event));
    },

    editItems(kind, target, edit, file) {
      change(() => {
        const entries = originalsOf(vm).includes(target) ? known.itemsOf(kind, target).addOther(edit, confirmed()) : [];
        const made = edit.act === "add" ? edit.entry.thing : edit.act === "duplicate" ? edit.thing : null;
        if (made && !entries.some(({ thing }) => thing === made)) freeSkin(vm.runtime, made);
        if (file) {
          // This user may have drawn on it since, and that comes after it everywhere.
          const next = entryOf(file.next);
          const isShown = entries.some((entry) => entry.thing === file.item && isSameFile(entry, next));
          if (isShown) putFile(file.item, file.next, target);
          else freeSkin(vm.runtime, file.next);
        }
        if (entries.length === 0 && kind === "costume") return;
        if (edit.act === "rename") {
          const index = entries.findIndex(({ thing, name }) => thing.name !== name);
          const place = index < 0 ? -1 : lists[kind].of(target).indexOf(entries[index]!.thing);
          if (place >= 0) lists[kind].rename(vm, place, entries[index]!.name, target.id);
        }
        installItems(vm, kind, target, entries);
        vm.emitTargetsUpdate();
      });
    },

    editSprites(edit, made) {
      // What this user has just done is still told as his, also what is not delivered yet.
      if (edit.act === "delete") vm.runtime.flushWorkspace();
      change(() => {
        const entries = known.sprites.addOther(edit, confirmed());
        if (made) vm.admitTwin(made);
        for (const target of made?.targets ?? []) known.itemsOf("costume", target);
        for (const { id, isStage } of originalsOf(vm)) {
          if (!isStage && !entries.some(({ thing }) => thing.id === id)) vm.deleteSprite(id);
        }
        const renamed = edit.act === "rename" && entries.find(({ thing, name }) => thing.getName() !== name);
        if (renamed) vm.renameSprite(renamed.thing.id, renamed.name);
        arrangeSprites(
          vm,
          entries.map(({ thing, name }) => ({ id: thing.id, name })),
        );
        if (made) {
          const place = entries.findIndex(({ thing }) => made.targets.includes(thing));
          for (const { thing } of entries.slice(place + 1)) thing.goToFront();
        }
        vm.emitTargetsUpdate();
      });
    },
  };
}
