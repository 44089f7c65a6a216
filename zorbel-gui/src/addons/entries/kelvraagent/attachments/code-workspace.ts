import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import { AddonHooks } from "../../../../lib/addon-hooks.ts";

/** The code area as it is now: another language makes it anew. */
export const codeWorkspace = (given?: CodeWorkspace | null): CodeWorkspace | null =>
  AddonHooks.blocklyWorkspace ?? given ?? null;
