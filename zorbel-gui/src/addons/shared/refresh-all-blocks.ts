import { codeHooks } from "../../lib/editor-hooks/code.ts";

/**
 * Builds all blocks on screen and in the palette anew, for changed definitions, measures or texts. The project hears
 * nothing of it, and the undo steps stay.
 */
export const refreshAllBlocks = (): void => codeHooks.refresh({ blocks: true, toolbox: true });
