/*
 * Gives lists a palette category of their own and reorders what the data palettes show. Two wraps
 * work together: one adds the categories to the toolbox XML, the other supplies their contents
 * while a flyout is being shown. They are linked by the keys VARIABLE and LIST, which must be the
 * same in both. Settings are read at each call, so a change needs only a refresh of the toolbox,
 * not new wraps.
 */
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import { escapeXml } from "#runtime/util/xml.ts";
import { codeHooks } from "../../../lib/editor-hooks/code.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { arrangeData } from "./arrange.ts";

async function userscript({ addon: { settings, tab }, msg }: AddonPublicAPI): Promise<void> {
  const { vm } = tab.traps;
  const kit = await tab.traps.getBlockly();
  const isSeparate = () => settings.get("separateListCategory");

  const arrange = (workspace: CodeWorkspace) =>
    arrangeData(kit.DataCategory(workspace), {
      moveReportersDown: settings.get("moveReportersDown"),
      isLocal: settings.get("separateLocalVariables")
        ? (id) => !!(workspace.getVariableMap().getVariableById(id) as { isLocal?: boolean } | null)?.isLocal
        : null,
      forAllSprites: msg("for-all-sprites"),
      forThisSpriteOnly: msg("for-this-sprite-only"),
    });

  // Palettes of pictures, too.
  tab.wrap(kit.VerticalFlyout.prototype, "show", function (next, contents) {
    // The callbacks are registered just for the time of this call and on this flyout's workspace,
    // so the former one is kept to be put back.
    const blocks = this.getWorkspace();
    const former = blocks.getToolboxCategoryCallback("VARIABLE");
    blocks.registerToolboxCategoryCallback("VARIABLE", (workspace) => {
      const { lists, variables } = arrange(workspace as CodeWorkspace);
      // Unless lists have their own category, they are appended here, or they would be missing
      // from the palette.
      return isSeparate() ? variables : [...variables, ...lists];
    });
    blocks.registerToolboxCategoryCallback("LIST", (workspace) => arrange(workspace as CodeWorkspace).lists);
    try {
      // The contents are built inside this call. The `finally` undoes the registration even if it
      // throws.
      next(contents);
    } finally {
      if (former) blocks.registerToolboxCategoryCallback("VARIABLE", former);
      blocks.removeToolboxCategoryCallback("LIST");
    }
  });

  // The name is escaped because it goes into an XML attribute, where a quote or an ampersand would
  // break the markup.
  const category = (id: string, name: string, key: "data" | "data_lists", custom: string) => {
    const { primary, tertiary } = tab.redux.state.zorbelGui.theme.theme.getBlockColors()[key];
    const colours = `colour="${primary}" secondaryColour="${tertiary}"`;
    return `<category id="${id}" name="${escapeXml(name)}" ${colours} custom="${custom}"></category>`;
  };
  tab.wrap(vm.runtime, "getBlocksXML", (next, target) => {
    if (!isSeparate()) return next(target);
    const variables = category("variables", "%{BKY_CATEGORY_VARIABLES}", "data", "VARIABLE");
    const lists = category("lists", msg("list-category"), "data_lists", "LIST");
    // Both categories travel in one entry, as a single string of two elements.
    return [...next(target), { id: "data", xml: variables + lists }];
  });

  const showAnew = () => void codeHooks.refresh({ toolbox: true });
  settings.addEventListener("change", showAnew);
  tab.onSwitch(showAnew);
  // The wraps don't alter what is already drawn, so the first refresh must come after both are in
  // place.
  showAnew();
}

export const resources: AddonResources = { "userscript.js": userscript };
