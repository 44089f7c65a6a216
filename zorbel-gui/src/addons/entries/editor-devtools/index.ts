/*
 * Extends the block editor's menus, clipboard and keyboard. The user script waits for the block
 * kit, then wraps cleanUp and paste, so that calls from elsewhere pass through it too, and adds
 * entries to the menus of the workspace and of blocks. Listeners keep the latest pointer event in
 * one shared variable, which the paste wrapper reads as the place for the blocks. Ctrl or Cmd with
 * an arrow key walks through the costumes, and one more menu entry moves the uses of a variable or
 * list to another.
 */
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { VariableMap } from "#block-kit/variables.ts";
import { isDialogOpen } from "#runtime/util/element.ts";
import { assetHooks } from "../../../lib/editor-hooks/assets.ts";
import { COSTUMES_TAB_INDEX } from "../../../reducers/editor-tab.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import type { MarkedItem } from "../../shared/add-menu-items.ts";
import { doCleanUp } from "./clean-up.ts";

/** By the category of the block whose menu is open. */
const swappable = {
  data: { kind: "variables", field: "VARIABLE" },
  "data-lists": { kind: "lists", field: "LIST" },
} as const;

async function userscript({ addon, msg }: AddonPublicAPI): Promise<void> {
  const { settings, tab } = addon;
  const { vm } = tab.traps;
  const kit = await tab.traps.getBlockly();

  tab.wrap(kit.WorkspaceSvg.prototype, "cleanUp", function (next) {
    if (settings.get("enableCleanUpPlus")) doCleanUp({ kit, msg, vm, workspace: this });
    else next();
  });

  /** Where the mouse was last. */
  let pointer: PointerEvent | null = null;
  tab.whileEnabled((signal) => {
    const follow = (event: PointerEvent) => {
      pointer = event;
    };
    // A tap can come without a move before it, so presses and releases update the place as well.
    // Capturing hears events even if an element further down stops them.
    for (const type of ["pointermove", "pointerdown", "pointerup"] as const) {
      document.addEventListener(type, follow, { capture: true, passive: true, signal });
    }
    document.addEventListener("keydown", chooseCostume, { capture: true, signal });
  });
  tab.wrap(kit.Clipboard, "paste", (next, x, y) => {
    // A caller that names a place keeps it. The setting is read at each paste, so a change counts
    // at once.
    const isWanted = settings.get("enablePasteBlocksAtMouse") && x === undefined;
    if (!isWanted || !kit.clipboardXml_ || !pointer) return next(x, y);
    // Nothing hangs at a finger.
    if (pointer.pointerType === "touch") return next(pointer.clientX, pointer.clientY);
    return kit.Clipboard.take(kit.clipboardXml_, pointer);
  });

  function chooseCostume(event: KeyboardEvent): void {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (!step || !(event.ctrlKey || event.metaKey) || tab.editorMode !== "editor") return;
    if (tab.redux.state.zorbelGui.editorTab.activeTabIndex !== COSTUMES_TAB_INDEX) return;
    if (document.activeElement?.matches("input, textarea, select, [contenteditable]")) return;
    if (isDialogOpen()) return;
    event.preventDefault();
    event.stopPropagation();
    // With no index known, counting starts at 0. At the first costume a step left gives -1, where
    // the list has no entry, so the selection stays: the ends do not join.
    const index = (assetHooks.selectedIndex("costume") ?? 0) + step;
    if (vm.editingTarget?.getCostumes()[index]) assetHooks.selectItem("costume", index);
  }

  /** Has all blocks of the sprite that use one variable or list use another one. */
  async function swap(id: string, field: string): Promise<void> {
    const variables = tab.traps.getWorkspace()?.getVariableMap() as VariableMap | undefined;
    const variable = variables?.getVariableById(id);
    if (!variables || !variable) return;
    const answer = await prompt(msg("replace", { name: variable.name }));
    if (!answer) return;
    // Looking up by type as well keeps a variable from being swapped for a list of the same name.
    // The name is tried as typed before it is trimmed, so one with spaces at its ends can be
    // found.
    const find = (name: string) => variables.getVariable(name, variable.type);
    const other = find(answer) ?? find(answer.trim());
    if (!other) {
      alert(msg("var-not-exist"));
      return;
    }
    kit.asOneStep(() => {
      for (const block of variables.getVariableUsesById(id)) block.getField(field)?.setValue(other.getId());
    });
  }

  tab.createBlockContextMenu(
    (items) => {
      const isPlus = settings.get("enableCleanUpPlus");
      // The entry is known by its text alone. A copy gets the new label and keeps its other
      // properties.
      const shown = items.map((item) =>
        isPlus && item.text === kit.Msg.CLEAN_UP ? { ...item, text: msg("clean-plus") } : item,
      );
      const paste: MarkedItem = {
        text: msg("paste"),
        enabled: !!kit.clipboardXml_,
        separator: true,
        // Without coordinates, x is undefined in the paste wrapper above, which then chooses the
        // pointer's place.
        callback: () => void kit.Clipboard.paste(),
        _isDevtoolsFirstItem: true,
      };
      return [...shown, paste];
    },
    { workspace: true },
  );
  tab.createBlockContextMenu(
    (items, block) => {
      const own: MarkedItem[] = [
        {
          text: msg("make-space"),
          separator: true,
          callback: () => doCleanUp({ kit, msg, vm, workspace: block!.workspace as never }, block),
          _isDevtoolsFirstItem: true,
        },
        { text: msg("copy-all"), separator: true, callback: () => copy(block!) },
        { text: msg("copy-block"), callback: () => copy(block!, { below: false }) },
        { text: msg("cut-block"), enabled: block!.isDeletable(), callback: () => cut(block!) },
      ];
      return [...items, ...own];
    },
    { blocks: true },
  );
  const copy = (block: BlockSvg, options?: { below: boolean }) => {
    block.select();
    kit.Clipboard.copy(block, options);
  };
  const cut = (block: BlockSvg) => kit.Clipboard.cut(block, { below: false });
  tab.createBlockContextMenu(
    (items, block) => {
      const category = block!.getCategory();
      const id = block!.getVars()[0];
      // Blocks of other categories, or without a variable, keep their menu as it was; past this
      // check the category is a key of swappable.
      if (!id || !(category === "data" || category === "data-lists")) return items;
      const { field, kind } = swappable[category];
      return [
        ...items,
        { text: msg("swap", { var: msg(kind) }), separator: true, callback: () => void swap(id, field) },
      ];
    },
    { blocks: true, flyout: true },
  );
}

export const resources: AddonResources = { "userscript.js": userscript };
