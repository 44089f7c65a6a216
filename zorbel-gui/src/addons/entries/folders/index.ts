import type { Costume, Sound } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import { assetHooks } from "../../../lib/editor-hooks/assets.ts";
import { roomHooks } from "../../../lib/editor-hooks/room.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import type { FolderPayload } from "./folder-list.ts";
import { Folders } from "./folders.ts";
import { menuItems } from "./menu.ts";
import { getFolderFromName, setFolderOfName } from "./names.ts";
import { sortItemsByFolder } from "./order.ts";
import style from "./style.css?inline";

function userscript(api: AddonPublicAPI) {
  const { tab } = api.addon;
  const { vm } = tab.traps;
  const folders = new Folders(vm, api.msg);

  assetHooks.listItems.add("folders", (entries, { kind, list }) => folders.tiles(entries, kind, list), { first: true });
  assetHooks.itemClick.add("folders", ({ kind, entry }, next) => {
    const row = folders.lists[kind]?.rowOf(entry.id);
    if (row?.items) folders.toggle(kind, row.folder);
    else next();
  });
  assetHooks.listDrop.add("folders", ({ kind, index, newIndex, rows }, next) => {
    if (!folders.drop(kind, rows[index]?.key, rows[newIndex]?.key)) next();
  });
  tab.createEditorContextMenu(menuItems(api, folders));
  keepFoldersInBackpack(api);
  addIntoFolders(api, folders);
}

/** A folder that is dropped on the backpack is saved item by item. */
function keepFoldersInBackpack({ addon: { tab }, msg }: AddonPublicAPI): void {
  const save = async (dragType: string, payloads: readonly unknown[]) => {
    if (!(await tab.confirm("", msg("confirm-backpack-folder"), { useEditorClasses: true }))) return;
    // The backpack shows what came last first. It tells of a failure itself, and the rest is then left out.
    for (const payload of payloads.toReversed()) {
      await assetHooks.saveToBackpack({ dragType: dragType as "COSTUME" | "SOUND" | "SPRITE", payload });
    }
  };
  assetHooks.backpackDrop.add("folders", ({ dragType, payload }, next) => {
    const items = (payload as Partial<FolderPayload> | null)?.za_folder_items;
    if (!items) return next();
    void save(
      dragType,
      items.map(({ dragPayload }) => dragPayload),
    );
  });
}

/**
 * What the user adds goes into the folder that is open around the selected item. The agent and others in a room add their
 * things in other ways, and so does whatever brings back something deleted: that keeps its name and its place.
 */
function addIntoFolders({ addon: { tab } }: AddonPublicAPI, folders: Folders): void {
  const { vm } = tab.traps;
  const ownerOf = (id?: string | null): Target | null => (id ? vm.runtime.getTargetById(id) : vm.editingTarget) ?? null;

  const rename = (record: Partial<Costume | Sound>, kind: "costume" | "sound", owner: Target | null) => {
    const folder = folders.folderForNew(kind, owner);
    const { name } = record;
    if (folder !== null && name && getFolderFromName(name) === null) record.name = setFolderOfName(name, folder);
  };

  tab.wrap(vm, "addSprite", async (next, sprite, nameOf = (name) => name) => {
    const folder = folders.folderForNew("sprite");
    await next(sprite, (name) => (folder === null ? nameOf(name) : setFolderOfName(nameOf(name), folder)));
    folders.group("sprite");
  });
  tab.wrap(vm, "duplicateSprite", async (next, ...values) => {
    await next(...values);
    folders.group("sprite");
  });
  tab.wrap(vm, "addCostumes", async (next, records, targetId) => {
    const owner = ownerOf(targetId);
    for (const record of records) rename(record, "costume", owner);
    await next(records, targetId);
    folders.group("costume", owner);
  });
  tab.wrap(vm, "addSound", async (next, record, targetId) => {
    const owner = ownerOf(targetId);
    rename(record, "sound", owner);
    const sound = await next(record, targetId);
    folders.group("sound", owner);
    return sound;
  });
  // A guest has the project of the host, who decides how it is sorted.
  tab.wrap(vm, "installTargets", (next, targets, extensions, wholeProject, isShown) =>
    next(
      wholeProject && !roomHooks.isGuest() ? sortItemsByFolder(targets, (target) => target.getName()) : targets,
      extensions,
      wholeProject,
      isShown,
    ),
  );
}

export const resources: AddonResources = { "userscript.js": userscript, "style.css": style };
