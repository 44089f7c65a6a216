import * as git from "isomorphic-git";
import { type CommitOptions, commitProject, otherFiles } from "./commit.ts";
import { coverEditor } from "./cover-editor.ts";
import { filesAt, readProjectSnapshotAtCommit, repository, restoreProject } from "./history.ts";
import { keepWork } from "./keep-work.ts";

const firstLine = (message: string): string => message.trim().split("\n")[0]!;

type UndoOptions = Pick<CommitOptions, "vm" | "author" | "onProgress">;

/** Nothing is taken out of the history: the version before the last commit is added once more. */
export async function undoCommit({ vm, author, onProgress }: UndoOptions): Promise<string> {
  const oid = await git.resolveRef({ ...repository, ref: "HEAD" });
  const { message, parent } = (await git.readCommit({ ...repository, oid })).commit;
  // Where two sides were joined, the first one is this side.
  const snapshot = await readProjectSnapshotAtCommit(parent[0]!);
  const others = otherFiles(await filesAt(parent[0]!));
  await coverEditor(async () => {
    await keepWork(vm);
    await restoreProject(vm, snapshot);
  });
  return commitProject({ vm, message: `Undo: ${firstLine(message) || oid.slice(0, 7)}`, author, others, onProgress });
}
