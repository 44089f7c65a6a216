import { assetHooks } from "../../../lib/editor-hooks/assets.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import type { EditorMenuContext } from "../../tab/editor-menus.ts";

function userscript({ addon: { tab }, msg }: AddonPublicAPI) {
  const { vm } = tab.traps;

  /** Where the clicked costume or sound is among those of its sprite; null for rows that stand for none. */
  const placeOf = ({ target, type }: EditorMenuContext) => {
    const owner = vm.editingTarget;
    const asset = assetHooks.tileInfo(target);
    if (!owner || !asset) return null;
    const { length } = type === "costume" ? owner.getCostumes() : owner.getSounds();
    return { owner, index: asset.index, last: length - 1 };
  };

  const move = (context: EditorMenuContext, isUp: boolean) => {
    const place = placeOf(context);
    if (!place) return;
    const to = isUp ? 0 : place.last;
    if (context.type === "costume") vm.reorderCostume(place.owner.id, place.index, to);
    else vm.reorderSound(place.owner.id, place.index, to);
    assetHooks.selectItem(context.type === "costume" ? "costume" : "sound", to);
  };

  const item = (label: string, order: number, isUp: boolean) => ({
    label,
    order,
    position: "assetContextMenuAfterExport" as const,
    types: ["costume", "sound"],
    condition: (context: EditorMenuContext) => {
      const place = placeOf(context);
      return place !== null && place.index !== (isUp ? 0 : place.last);
    },
    callback: (context: EditorMenuContext) => move(context, isUp),
  });
  // Made at each opening, in the present language.
  tab.createEditorContextMenu(() => [item(msg("top"), 1, true), item(msg("bottom"), 2, false)]);
}

export const resources: AddonResources = { "userscript.js": userscript };
