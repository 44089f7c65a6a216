import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import { codeHooks } from "../../lib/editor-hooks/code.ts";
import type { AddonTab } from "../tab/tab.ts";

/**
 * Calls `start` with the workspace of the code area, and again with each new one: another language makes it anew.
 * What `start` returns ends it, before the next one and when the add-on is switched off. Once for each add-on.
 */
export function withWorkspace(tab: AddonTab, start: (workspace: CodeWorkspace) => () => void): void {
  tab.whileEnabled(() => {
    let stop: (() => void) | undefined;
    const follow = (workspace: CodeWorkspace) => {
      stop?.();
      stop = start(workspace);
    };
    const withdraw = codeHooks.workspaceMade.on(tab._id, follow);
    const workspace = tab.traps.getWorkspace();
    if (workspace) follow(workspace);
    return () => {
      withdraw();
      stop?.();
    };
  });
}
