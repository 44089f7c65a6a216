/*
 * Ties one FindBar to the editor's keys, block clicks and tabs. Ctrl or Cmd with F focuses the
 * field, and with a left or right arrow walks the jump history. A click on a block opens the list
 * on the entry which that block belongs to. The loop over tab lists comes last because it waits
 * for new ones, so what follows it would be held up.
 */
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { CustomBlock } from "#block-kit/procedures/custom-block.ts";
import { isDialogOpen } from "#runtime/util/element.ts";
import { namesOf } from "../../../lib/keys.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { sharedBlockColorStyles } from "../../shared/block-colors.ts";
import { eachNew, isEditing } from "../../shared/each-new.ts";
import { blocksToJumpFrom } from "../../shared/jump-clicks.ts";
import { FindBar } from "./find-bar.ts";
import style from "./style.css?inline";

/**
 * Same numbering as `lists` in the bar, where blocks come first.
 */
const CODE = 0;

async function userscript(api: AddonPublicAPI): Promise<void> {
  const { tab } = api.addon;
  const kit = await tab.traps.getBlockly();
  const { Gesture } = kit;
  const { vm } = tab.traps;
  const bar = new FindBar(api);

  const handleKey = (event: KeyboardEvent) => {
    if (!(event.ctrlKey || event.metaKey) || event.shiftKey || event.altKey) return;
    if (!bar.isShown || isDialogOpen()) return;
    // To jump would take a block out of the user's hand.
    if (kit.getCodeWorkspace()?.isDragging()) return;
    const isArrow = event.key === "ArrowLeft" || event.key === "ArrowRight";
    if (namesOf(event).includes("f")) bar.focus();
    else if (isArrow && !bar.isTyping && tab.redux.state.zorbelGui.editorTab.activeTabIndex === CODE) {
      // With the field focused, this is reached only while an entry is selected; otherwise the
      // arrows move the text cursor.
      bar.walk(event.key === "ArrowLeft" ? "back" : "forward");
    } else return;
    event.preventDefault();
    event.stopPropagation();
  };
  tab.whileEnabled((signal) => document.addEventListener("keydown", handleKey, { capture: true, signal }));

  /** By which id the list knows what a block is about. Blocks of the palette stand for no place in the project. */
  const subjectOf = (block: BlockSvg, isTaken: boolean): string | null | undefined => {
    switch (block.type) {
      case "procedures_definition":
      case "event_whenbroadcastreceived":
      case "event_broadcastandwait":
      case "event_broadcast":
        return block.isInFlyout ? null : block.id;
      case "data_variable":
      case "data_changevariableby":
      case "data_setvariableto":
        // Variable entries carry the variable's id, not a block's, so even a palette block can
        // lead to one.
        return block.getVars()[0];
      case "procedures_call":
        // Calls have no entry of their own, so the id of their definition stands in.
        return isTaken ? null : vm.editingTarget?.blocks.getProcedure((block as CustomBlock).getProcCode())?.definition;
      default:
        return null;
    }
  };
  tab.wrap(Gesture.prototype, "doBlockClick_", function (next) {
    for (const block of blocksToJumpFrom(this)) {
      const subject = subjectOf(block, !!this.jumpToDef);
      const open = subject && bar.findEntryOf(subject);
      if (!open) continue;
      // Where a middle click pastes, that must not go into the field.
      setTimeout(() => open(block.id));
      // Leaving without `next` skips the usual click; it runs only when no candidate block has an
      // entry.
      return;
    }
    next();
  });

  tab.whileEnabled(() => {
    bar.tabChanged();
    return tab.redux.on(["zorbel-gui/navigation/ACTIVATE_TAB"], () => bar.tabChanged());
  });
  for await (const tabList of eachNew(tab, 'ul[class*="gui_tab-list_"]', { reduxCondition: isEditing })) {
    // Appending moves the same element, so the bar leaves any earlier tab list.
    bar.moveTo(tabList);
  }
}

export const resources: AddonResources = {
  "userscript.js": userscript,
  "userstyle.css": [sharedBlockColorStyles, ["find-bar", style]],
};
