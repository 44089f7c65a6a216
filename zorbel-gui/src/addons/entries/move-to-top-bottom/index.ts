/*
 * Adds two entries to the context menu of costumes and sounds that send the clicked tile to either
 * end of its list. Each entry looks the tile up afresh, once to decide whether to appear and again
 * when chosen, so no position is kept between the two.
 */
import { assetHooks } from "../../../lib/editor-hooks/assets.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import type { EditorMenuContext } from "../../tab/editor-menus.ts";

function userscript({ addon: { tab }, msg }: AddonPublicAPI) {
  const { vm } = tab.traps;

  /** Where the clicked tile is among all that the list shows: rows of other add-ons count too. */
  const placeOf = ({ itemId, type }: EditorMenuContext) => {
    const kind = type === "costume" ? "costume" : "sound";
    const rows = assetHooks.shownRows(kind);
    const place = rows.findIndex(({ id }) => id === itemId);
    // A `realIndex` of null marks a row that is no costume or sound of the sprite. An item that
    // isn't found has place -1, which `condition` keeps from reaching `move`.
    return { kind, place, isAsset: rows[place]?.realIndex !== null, last: rows.length - 1 } as const;
  };

  const move = (context: EditorMenuContext, isUp: boolean) => {
    const { isAsset, kind, last, place } = placeOf(context);
    assetHooks.moveRow(kind, place, isUp ? 0 : last);
    const owner = vm.editingTarget;
    if (!owner || !isAsset) return;
    // Selection counts the sprite's own assets, not the rows shown: with 5 rows of which 3 are
    // assets, moving down selects index 2, not 4.
    const { length } = kind === "costume" ? owner.getCostumes() : owner.getSounds();
    assetHooks.selectItem(kind, isUp ? 0 : length - 1);
  };

  const item = (label: string, order: number, isUp: boolean) => ({
    label,
    order,
    position: "assetContextMenuAfterExport" as const,
    types: ["costume", "sound"],
    condition: (context: EditorMenuContext) => {
      const { last, place } = placeOf(context);
      // The end where the tile already is isn't offered, so a lone tile gets neither entry.
      return place !== -1 && place !== (isUp ? 0 : last);
    },
    callback: (context: EditorMenuContext) => move(context, isUp),
  });
  // Made at each opening, in the present language.
  tab.createEditorContextMenu(() => [item(msg("top"), 1, true), item(msg("bottom"), 2, false)]);
}

export const resources: AddonResources = { "userscript.js": userscript };
