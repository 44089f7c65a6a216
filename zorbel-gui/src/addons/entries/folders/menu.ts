/*
 * Builds the context menu entries for a tile in the sprite, costume and sound lists. The function
 * it returns finds the tile's row by id in the list last shown, then offers renaming and removing
 * for a folder, or creating, leaving and joining folders for an item. All changes go through
 * `Folders`, where null as the new folder means none.
 */
import type { AssetKind } from "../../../lib/editor-hooks/assets.ts";
import type { AddonPublicAPI } from "../../api.ts";
import type { DynamicItems } from "../../tab/editor-menus.ts";
import type { Folders } from "./folders.ts";
import { getNameWithoutFolder, isValidFolderName } from "./names.ts";

/**
 * Typed as plain strings so that `includes` accepts any menu type.
 */
const kinds: readonly string[] = ["sprite", "costume", "sound"] satisfies AssetKind[];

/** The entries of folders, and those that bring items into them. */
export function menuItems({ addon: { tab }, msg }: AddonPublicAPI, folders: Folders): DynamicItems {
  const item = (name: string, order: number, label: string, callback: () => void, border = false) => ({
    label,
    className: `za-folders-${name}`,
    position: "assetContextMenuAfterDelete" as const,
    order,
    border,
    callback,
  });

  const askForFolder = async (
    title: string,
    label: string,
    name: string,
    act: (folder: string | null) => void,
  ): Promise<void> => {
    const answer = await tab.prompt(msg(title), msg(label), name, { useEditorClasses: true });
    // Cancelling changes nothing, whereas `act(null)` takes items out of their folder.
    if (answer === null) return;
    // A name of blanks only would leave nothing to see.
    if (isValidFolderName(answer)) return act(answer.trim() === "" ? null : answer);
    alert(msg("name-not-allowed"));
    // The refused answer is offered again, so the user can correct it.
    await askForFolder(title, label, answer, act);
  };

  return (type, { itemId, menuItem }) => {
    if (!kinds.includes(type)) return null;
    const kind = type as AssetKind;
    const list = folders.lists[kind];
    const row = list?.rowOf(itemId);
    // The list may not be on show, or the tile may be gone from it.
    if (!row) return null;
    // Styles tell the two menus apart by it.
    menuItem.setAttribute("za-folders-context-type", row.items ? "folder" : "asset");
    const { folder } = row;
    if (row.items) {
      const rename = (newFolder: string | null) => folders.renameFolder(kind, row.folder, newFolder);
      return [
        item("rename-folder", 10, msg("rename-folder"), () =>
          askForFolder("rename-folder-prompt-title", "rename-folder-prompt", row.folder, rename),
        ),
        item("remove-folder", 11, msg("remove-folder"), () => rename(null)),
      ];
    }
    // Others in a room may move it while its menu is open.
    const { dragPayload, name } = row.entry;
    const move = (newFolder: string | null) => folders.moveItemToFolder(kind, dragPayload, newFolder);
    // The item's own name is suggested: for Animals//Dog the prompt starts with Dog.
    const create = () => askForFolder("name-prompt-title", "name-prompt", getNameWithoutFolder(name), move);
    // A folder whose items are apart has several rows, and the set offers it once. The item's own
    // folder is left out.
    const others = new Set(list!.rows.flatMap((each) => (each.items && each.folder !== folder ? each.folder : [])));
    // An item in no folder yields `false` for the second entry, which the filter drops. Orders
    // from 20 up keep the folders in the sequence of the list.
    return [
      item("create-folder", 13, msg("create-folder"), create, true),
      folder !== null && item("remove-from-folder", 14, msg("remove-from-folder"), () => move(null)),
      ...[...others].map((other, i) =>
        item("add-to-folder", 20 + i, msg("add-to-folder", { folder: other }), () => move(other)),
      ),
    ].filter((each) => each !== false);
  };
}
