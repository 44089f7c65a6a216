/*
 * Makes a click on a call of a custom block scroll to its definition. The click handler of the
 * gesture is wrapped: it goes through the blocks that the click may mean, looks up a definition
 * for each, and falls back to the ordinary click if there is none.
 */
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { CustomBlock } from "#block-kit/procedures/custom-block.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { blocksToJumpFrom } from "../../shared/jump-clicks.ts";
import { WorkspaceNavigator } from "../../shared/workspace-navigator.ts";

async function userscript({ addon }: AddonPublicAPI): Promise<void> {
  const { tab } = addon;
  const navigator = new WorkspaceNavigator(addon);
  const { Gesture } = await tab.traps.getBlockly();

  // Compares the code of the first block inside each definition. Undefined without a workspace or
  // a match.
  const findDefinition = (code: string): BlockSvg | undefined =>
    (navigator.getWorkspace()?.getTopBlocks(false) as BlockSvg[] | undefined)?.find(
      (block) =>
        block.type === "procedures_definition" &&
        (block.getChildren(true)[0] as CustomBlock | undefined)?.getProcCode() === code,
    );

  tab.whileEnabled(() => {
    // Must be configurable, or the deletion on switching off would fail.
    Object.defineProperty(Gesture.prototype, "jumpToDef", { configurable: true, get: () => true });
    return () => Reflect.deleteProperty(Gesture.prototype, "jumpToDef");
  });
  tab.wrap(Gesture.prototype, "doBlockClick_", function (next) {
    for (const block of blocksToJumpFrom(this)) {
      const code = block.type === "procedures_call" && (block as CustomBlock).getProcCode();
      const definition = code && findDefinition(code);
      // Blocks other than calls give false here, and calls without a definition undefined; both
      // move on to the next block.
      if (!definition) continue;
      void navigator.scrollBlockIntoView(definition);
      // Leaving without `next` drops the ordinary click, so a jump does nothing else.
      return;
    }
    next();
  });
}

export const resources: AddonResources = { "userscript.js": userscript };
