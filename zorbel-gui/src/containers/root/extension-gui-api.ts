import { AddonHooks } from "../../lib/addon-hooks.ts";
import { blockEditorLoader } from "../../lib/block-editor/loader.ts";

// What extensions without a sandbox may ask of the editor, as the member `gui` of their interface object.

/** The block editor, once the code area has brought it into the page. */
export function getBlockly(): Promise<unknown> {
  if (AddonHooks.blockly) return Promise.resolve(AddonHooks.blockly);
  return new Promise((resolve) => AddonHooks.blocklyCallbacks.push(() => resolve(AddonHooks.blockly)));
}

/** The same, without waiting for the code area. */
export const getBlocklyEagerly = (): Promise<unknown> => blockEditorLoader.load();
