/*
 * Turns touch interaction on for the length of one showEditor_ call and then puts the former value
 * back, so a number field opens with its pad.
 */
import type { AddonPublicAPI, AddonResources } from "../../api.ts";

async function userscript({ addon: { tab } }: AddonPublicAPI): Promise<void> {
  const { FieldNumber } = await tab.traps.getBlockly();
  tab.wrap(FieldNumber.prototype, "showEditor_", (next) => {
    const { useTouchInteraction_ } = FieldNumber;
    FieldNumber.useTouchInteraction_ = true;
    // The press would tell which device it came from.
    next();
    FieldNumber.useTouchInteraction_ = useTouchInteraction_;
  });
}

export const resources: AddonResources = { "userscript.js": userscript };
