import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import { codeHooks } from "../../lib/editor-hooks/code.ts";
import type { AddonTab } from "../tab/tab.ts";

/**
 * Calls `start` with the workspace of the code area, and again with each new one: another language makes it anew.
 * What `start` returns ends it, before the workspace goes and when the add-on is switched off. Once for each add-on.
 */
export function withWorkspace(tab: AddonTab, start: (workspace: CodeWorkspace) => () => void): void {
  tab.whileEnabled(() => {
    let stop: (() => void) | undefined;
    const follow = (workspace: CodeWorkspace | null) => {
      stop?.();
      stop = workspace ? start(workspace) : undefined;
    };
    const withdraw = codeHooks.workspaceChanged.on(tab._id, follow);
    follow(tab.traps.getWorkspace());
    return () => {
      withdraw();
      stop?.();
    };
  });
}
