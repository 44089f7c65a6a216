/*
 * Connects the popup to the editor. A middle click or a click with Shift on the workspace opens
 * it, and so does the space bar with Ctrl or Cmd, as long as the code tab is shown and neither a
 * drag nor a dialog is in the way. While the addon is enabled, the popup's root is in the page and
 * listeners follow pointer and caret; the function returned at the end closes the popup and takes
 * the root out again.
 */
import { isDialogOpen } from "#runtime/util/element.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { sharedBlockColorStyles } from "../../shared/block-colors.ts";
import { onTextCacheCleared } from "../../shared/text-width-cache.ts";
import { Popup } from "./popup.ts";
import style from "./style.css?inline";

const CODE = 0;
const MIDDLE = 1;

async function userscript(api: AddonPublicAPI): Promise<void> {
  const { tab } = api.addon;
  const kit = await tab.traps.getBlockly();
  const popup = new Popup(kit, api);

  /** Only where the user is at work on code. */
  const open = () => {
    const { activeTabIndex } = tab.redux.state.zorbelGui.editorTab;
    const isBusy = kit.getCodeWorkspace()?.isDragging() || isDialogOpen();
    if (tab.editorMode === "editor" && activeTabIndex === CODE && !isBusy) popup.open();
  };

  tab.whileEnabled((signal) => {
    document.body.append(popup.root);
    const follow = (event: PointerEvent) => {
      popup.pointer = event;
    };
    const options = { capture: true, passive: true, signal };
    document.addEventListener("pointermove", follow, options);
    document.addEventListener("pointerdown", follow, options);
    document.addEventListener("selectionchange", () => popup.isOpen && popup.followCaret(), { signal });
    // Taken in the capture phase and stopped there, so that the key does not reach handlers
    // further down the page. It is swallowed even when open then decides to do nothing.
    const handleKey = (event: KeyboardEvent) => {
      if (event.key !== " " || !(event.ctrlKey || event.metaKey)) return;
      event.preventDefault();
      event.stopPropagation();
      open();
    };
    document.addEventListener("keydown", handleKey, { capture: true, signal });
    return () => {
      popup.close();
      popup.root.remove();
    };
  });
  onTextCacheCleared(() => popup.close());

  tab.wrap(kit.Gesture.prototype, "doWorkspaceClick_", function (next, event) {
    next(event);
    // Where a middle click pastes, that must not go into the popup.
    if (!this.flyout_ && (event.button === MIDDLE || event.shiftKey)) setTimeout(open);
  });
  // Over the popup the workspace reports the toolbox's delete area, so a block dragged there is
  // treated as if it were over the palette.
  tab.wrap(kit.WorkspaceSvg.prototype, "isDeleteArea", (next, event) =>
    popup.covers(event) ? kit.DELETE_AREA_TOOLBOX : next(event),
  );
}

export const resources: AddonResources = {
  "userscript.js": userscript,
  "userstyle.css": [sharedBlockColorStyles, ["middle-click-popup", style]],
};
