/*
 * Wraps the creation of variables so that the palette's checkbox of each new one is cleared before
 * the caller's own callback runs.
 */
import type { VerticalFlyout } from "#block-kit/toolbox/palette.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";

async function userscript({ addon: { tab } }: AddonPublicAPI): Promise<void> {
  const { BROADCAST_MESSAGE_VARIABLE_TYPE, Variables } = await tab.traps.getBlockly();
  tab.wrap(Variables, "createVariable", (next, workspace, callback, type) => {
    next(
      workspace,
      (id) => {
        // The kit has just ticked it.
        const palette = workspace.getFlyout() as VerticalFlyout | null;
        // Without an id nothing was made, and broadcast messages, which come through here too,
        // have no checkbox.
        if (id && type !== BROADCAST_MESSAGE_VARIABLE_TYPE) palette?.setCheckboxState(id, false);
        callback?.(id);
      },
      type,
    );
  });
}

export const resources: AddonResources = { "userscript.js": userscript };
