import * as git from "isomorphic-git";
import { objects, repository } from "./history.ts";

/** These commits and all before them, as far as they are known and not in `ends`; newer ones mostly first. */
export async function walkHistory(
  heads: readonly string[],
  ends: ReadonlySet<string> = new Set(),
): Promise<Set<string>> {
  const commits = new Set<string>();
  const waiting = [...heads];
  while (waiting.length > 0) {
    const oid = waiting.shift()!;
    if (commits.has(oid) || ends.has(oid) || !objects.has(oid)) continue;
    commits.add(oid);
    waiting.push(...(await git.readCommit({ ...repository, oid })).commit.parent);
  }
  return commits;
}
