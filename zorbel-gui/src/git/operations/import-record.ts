import * as git from "isomorphic-git";
import { readRecord } from "../record.ts";
import { deleteRepository, getGitFileSystem } from "../volume.ts";
import { filesAt, objects, repository, resolveCommit, SNAPSHOT } from "./history.ts";
import { cleanRemotes } from "./remotes.ts";
import { takePacks } from "./take-packs.ts";

/** The git library unpacks a commit at once, however large it becomes. Real ones are far smaller than this. */
const LARGE = 4096;

async function checkLooseObjects(files: readonly [path: string, content: Uint8Array][]): Promise<void> {
  for (const [path, { length }] of files) {
    const [, start, rest] = /\/objects\/([0-9a-f]{2})\/([0-9a-f]{38})$/.exec(path) ?? [];
    if (length > LARGE && start) await objects.read(start + rest);
  }
}

/**
 * Rebuilds the repository that a project's file carries, where there is none. Gives false when the record has no history,
 * and throws when it is damaged; then there still is none.
 */
export async function importRepositoryJson(record: unknown): Promise<boolean> {
  const volume = getGitFileSystem();
  return volume.attempt(async () => {
    const files = readRecord(record);
    if (!files) return false;
    for (const [path, content] of files) volume.adopt(path, content);
    await checkLooseObjects(files);
    for (const [oid, object] of (await takePacks()).packed) volume.addPacked(oid, object);
    if (!(await resolveCommit())) {
      const branches = await git.listBranches(repository);
      const branch = branches.includes("main") ? "main" : branches[0];
      if (!branch) {
        await deleteRepository();
        return false;
      }
      await git.writeRef({ ...repository, ref: "HEAD", value: `refs/heads/${branch}`, symbolic: true, force: true });
    }
    const snapshot = (await filesAt(await resolveCommit())).get(SNAPSHOT);
    if (snapshot && !objects.has(snapshot.oid)) throw new Error("The project is missing from its history");
    await cleanRemotes();
    return true;
  });
}
