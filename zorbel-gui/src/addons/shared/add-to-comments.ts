import type { WorkspaceComment } from "#block-kit/comments/comment.ts";
import type { CommentView } from "#block-kit/comments/comment-view.ts";
import type { AddonTab } from "../tab/tab.ts";

type Add = (comment: WorkspaceComment, view: CommentView) => () => void;

/**
 * Puts something into each comment of the code area while the add-on is on. What `add` returns takes it out again; it is
 * also called for a comment that goes.
 */
export async function addToComments(tab: AddonTab, add: Add): Promise<void> {
  const { WorkspaceComment } = await tab.traps.getBlockly();
  const removals = new Map<WorkspaceComment, () => void>();
  const remove = (comment: WorkspaceComment) => {
    removals.get(comment)?.();
    removals.delete(comment);
  };
  tab.wrap(WorkspaceComment.prototype, "makeView", function (next) {
    const view = next();
    if (!this.workspace.isReadOnly()) removals.set(this, add(this, view));
    return view;
  });
  tab.wrap(WorkspaceComment.prototype, "disposeQuietly", function (next) {
    next();
    remove(this);
  });
  tab.whileEnabled(() => {
    for (const comment of tab.traps.getWorkspace()?.getTopComments() ?? []) {
      if (comment.view) removals.set(comment, add(comment, comment.view));
    }
    return () => [...removals.keys()].forEach(remove);
  });
}
