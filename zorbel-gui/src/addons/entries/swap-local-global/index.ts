/*
 * Lets users switch a variable or list between all sprites and a single one, from the rename
 * prompt or from a block's context menu. Both ways end in VariableConverter.convert, which gets
 * the wished scope and cloud state together and decides whether it can be done.
 */
import type { Variable } from "#block-kit/variables.ts";
import { codeHooks } from "../../../lib/editor-hooks/code.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { VariableConverter } from "./convert-variable.ts";
import style from "./style.css?inline";

async function userscript({ addon: { tab }, msg }: AddonPublicAPI): Promise<void> {
  const kit = await tab.traps.getBlockly();
  const converter = new VariableConverter(kit, tab.traps.vm, msg);

  tab.whileEnabled(() =>
    codeHooks.variableProperties.add("swap-local-global", (question, variable) =>
      variable
        ? {
            title: msg(variable.type === kit.LIST_VARIABLE_TYPE ? "edit-list-header" : "edit-variable-header"),
            hint: msg("edit"),
            hintClassName: "za-swap-local-global-hint",
          }
        : question,
    ),
  );
  // The given callback goes first, so the converter already finds the new name. Without a scope in
  // the answer it remains a plain rename.
  tab.wrap(kit.Variables, "renameVariable", (next, workspace, variable, callback) =>
    next(workspace, variable, (id, options) => {
      callback?.(id, options);
      if (!options?.scope || tab.isDisabled) return;
      converter.convert(variable, { toLocal: options.scope === "local", toCloud: !!options.isCloud });
    }),
  );

  tab.createBlockContextMenu(
    (items, block) => {
      // The palette's blocks show variables of the code area.
      const workspace = block!.workspace.targetWorkspace ?? block!.workspace;
      // Only the first variable of a block counts. A block without any yields an empty id, finds
      // no variable and keeps its menu.
      const [id = ""] = block!.getVars();
      const variable = workspace.getVariableMap().getVariableById(id) as Variable | null;
      if (!variable || !/^data/.test(block!.getCategory() ?? "")) return items;
      const { isLocal, isCloud } = variable;
      const [first, ...others] = items;
      // The rename entry is recognised by its text and gets only a new label; its callback stays.
      const own = [
        { text: kit.Msg.RENAME_VARIABLE, key: "edit-variable-option" },
        { text: kit.Msg.RENAME_LIST, key: "edit-list-option" },
      ].find(({ text }) => text === first?.text);
      return [
        ...(first ? [own ? { ...first, text: msg(own.key) } : first] : []),
        ...others,
        {
          text: msg(isLocal ? "to-global" : "to-local"),
          separator: true,
          // A cloud variable keeps its cloud state in the wish, so making it local is refused with
          // a message instead of silently taking it out of the cloud.
          callback: () => converter.convert(variable, { toLocal: !isLocal, toCloud: isCloud }),
        },
      ];
    },
    { blocks: true, flyout: true },
  );
}

export const resources: AddonResources = { "userscript.js": userscript, "style.css": style };
