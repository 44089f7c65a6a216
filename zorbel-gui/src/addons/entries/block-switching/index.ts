/*
 * Offers entries in the context menu of blocks that switch the clicked block to a related one.
 * When a menu is built, the entries are looked up by procedure code for calls of custom blocks and
 * by type for others; argument reporters get theirs from the parameters of custom blocks. The
 * settings are read at that moment too, so a change shows in the next menu.
 */
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import { argumentKinds } from "#block-kit/procedures/code.ts";
import type { CustomBlock } from "#block-kit/procedures/custom-block.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { addMenuItems, type MarkedItem } from "../../shared/add-menu-items.ts";
import { switchBlock } from "./switch-block.ts";
import { buildBlockSwitches, buildProcCodeSwitches, type SwitchEntry } from "./switch-table.ts";

/** The names of those arguments of custom blocks that are Boolean, or of those that are not. */
const argumentNames = (heads: readonly CustomBlock[], areBoolean: boolean): string[] =>
  heads.flatMap((head) => {
    // Kinds and names are matched by position, so both must list the arguments in the same order.
    const kinds = argumentKinds(head.getProcCode());
    return head.displayNames_.filter((_name, i) => (kinds[i] === "b") === areBoolean);
  });

async function userscript({ addon: { settings, tab }, msg }: AddonPublicAPI): Promise<void> {
  const kit = await tab.traps.getBlockly();
  const isOn = (setting: string): boolean => settings.get(setting);

  /** What the reporter of an argument can be switched to: other arguments of its kind. */
  const argumentSwitches = (block: BlockSvg): SwitchEntry[] => {
    const isText = block.type === "argument_reporter_string_number";
    if (!isOn("customargs") || block.isShadow() || !(isText || block.type === "argument_reporter_boolean")) return [];
    // In the narrower mode the root of the block's own stack has to hold a prototype. A reporter
    // that lies loose finds none and gets an empty list.
    const heads =
      settings.get("customargsmode") === "all"
        ? block.workspace.getBlocksByType("procedures_prototype", false)
        : [block.getRootBlock().getInputTargetBlock("custom_block") ?? []].flat();
    const names = new Set(argumentNames(heads as unknown as CustomBlock[], !isText));
    const own = block.getFieldValue("VALUE");
    return [...names].map((name) => ({ fieldValue: name, msg: name, isNoop: name === own }));
  };

  const switchesOf = (block: BlockSvg): SwitchEntry[] => {
    if (block.type !== "procedures_call") return buildBlockSwitches(isOn)[block.type] ?? argumentSwitches(block);
    return buildProcCodeSwitches(isOn, msg)[(block as CustomBlock).getProcCode()] ?? [];
  };

  tab.createBlockContextMenu(
    (items: MarkedItem[], clicked) => {
      const block = clicked!;
      const switches = switchesOf(block).filter(({ isNoop }) => !isNoop || isOn("noop"));
      const all = addMenuItems(
        items,
        switches.map((entry) => ({
          text: entry.msg ?? msg(entry.opcode ?? block.type),
          callback: () => switchBlock(kit, block, entry),
        })),
      );
      if (block.type !== "data_variable" && block.type !== "data_listcontents") return all;
      // Without a delete entry this is -1, and `last + 1` would be 0; the check for `i > 0` keeps
      // the line off the first item.
      const last = all.findIndex(({ text }) => text === kit.Msg.DELETE_BLOCK);
      return all.map((item, i) => (i > 0 && i === last + 1 ? { ...item, separator: true } : item));
    },
    { blocks: true },
  );
}

export const resources: AddonResources = { "userscript.js": userscript };
