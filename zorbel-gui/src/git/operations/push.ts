/*
 * Sends the commits of a local branch to a remote by git's own push protocol. `pushRepository`
 * compares the local end of the branch with the server's, refuses if the server has commits that
 * would be lost, packs the objects it lacks, and reads its report. Any refusal throws before the
 * local note of where the remote branch stands is moved. Local writes run under `exclusively`,
 * while waiting for the server happens outside it.
 */
import * as git from "isomorphic-git";
import type { VirtualMachine } from "#runtime/vm.ts";
import { awaitServer, exclusively } from "../exclusive.ts";
import { toText } from "../objects/bytes.ts";
import { writePack } from "../objects/pack-file.ts";
import { readCommitFiles } from "../objects/trees.ts";
import { initRepository } from "./commit.ts";
import type { Connection } from "./connection.ts";
import { objects, repository, resolveCommit } from "./history.ts";
import { LAST_LINE, packetLine, RemoteServer, readPackets, splitBands } from "./remote-server.ts";
import { listRemotes } from "./remotes.ts";
import { walkHistory } from "./walk.ts";

interface PushOptions extends Connection {
  vm: VirtualMachine;
  remote: string;
  branch: string;
}

/**
 * Git's protocol gives this as the old id of a branch that the server does not have yet.
 */
const NO_COMMIT = "0".repeat(40);

/** Sends a branch to the branch of the same name. */
export async function pushRepository({ vm, remote, branch, ...connection }: PushOptions): Promise<void> {
  await exclusively(() => initRepository({ vm }));
  const known = (await listRemotes()).find(({ name }) => name === remote);
  if (!known) throw new Error(`There is no remote "${remote}"`);
  const ref = `refs/heads/${branch}`;
  const last = await resolveCommit(ref);
  if (!last) throw new Error(`There is no branch "${branch}"`);

  const server = await awaitServer(() => RemoteServer.open(known.url, "git-receive-pack", connection));
  const theirs = server.heads.get(ref) ?? NO_COMMIT;
  // When both ends are equal nothing is sent, but the remote's reference is still written below.
  if (theirs !== last) {
    await checkFollows(last, theirs);
    const pack = await packMissing(last, [...server.heads.values()], !("no-thin" in server.capabilities));
    const isBanded = "side-band-64k" in server.capabilities;
    const wish = `report-status${isBanded ? " side-band-64k" : ""}`;
    const lines = packetLine(`${theirs} ${last} ${ref}\0 ${wish}`) + LAST_LINE;
    const answer = await awaitServer(() => server.send(lines, pack));
    const { data, messages } = isBanded ? splitBands(answer) : { data: answer, messages: [] };
    checkReport(Array.from(readPackets(data), toText), ref, messages);
  }
  const tracked = { ref: `refs/remotes/${remote}/${branch}`, value: last, force: true };
  await exclusively(() => git.writeRef({ ...repository, ...tracked }));
}

/** What the other side has must not get lost. */
async function checkFollows(last: string, theirs: string): Promise<void> {
  if (theirs === NO_COMMIT) return;
  const isKnown = objects.has(theirs);
  // A commit that is not here cannot be searched for among the ancestors, so that is asked first.
  // The depth of -1 searches the whole history.
  if (isKnown && (await git.isDescendent({ ...repository, oid: last, ancestor: theirs, depth: -1 }))) return;
  throw new Error("The remote has commits that are missing here. Pull first.");
}

/** The objects that the server needs to have this commit. */
async function packMissing(last: string, heads: readonly string[], canNameBases: boolean): Promise<Uint8Array> {
  const addObjects = async (commit: string, to: Set<string>) => {
    for (const { oid } of (await readCommitFiles(objects, commit, (tree) => to.add(tree))).values()) to.add(oid);
  };
  const knownCommits = await walkHistory(heads);
  const known = new Set<string>();
  // A head may be a commit that was never fetched; its files cannot be read here. Only the heads'
  // files are gathered, so one that just older commits hold may be sent again.
  for (const head of heads) if (knownCommits.has(head)) await addObjects(head, known);
  const missing = await walkHistory([last], knownCommits);
  // Goes through a copy, because `addObjects` adds trees and files to the same set, and the loop
  // would then take those for commits.
  for (const commit of [...missing]) await addObjects(commit, missing);
  const sent = [...missing].filter((oid) => !known.has(oid));
  const hasBase = (oid: string) => missing.has(oid) || (canNameBases && known.has(oid));
  return writePack(await Promise.all(sent.map((oid) => objects.prepare(oid, hasBase))));
}

/** The server tells line by line what became of the objects and of the branch; in its messages it tells people why. */
function checkReport(lines: readonly string[], ref: string, messages: readonly string[]): void {
  const refusal = lines.find((line) => line.startsWith(`ng ${ref}`));
  if (refusal) {
    // Skips "ng ", the reference and a space: from "ng refs/heads/main non-fast-forward" the cut
    // at 15 + 4 leaves "non-fast-forward".
    const reasons = [refusal.slice(ref.length + 4).trim(), ...messages];
    throw new Error(`The remote refused the branch: ${reasons.join("\n")}`);
  }
  const unpacked = lines.find((line) => line.startsWith("unpack "))?.trim();
  if (unpacked !== "unpack ok") {
    // The cut at 7 drops "unpack ". A report without such a line counts as a failure too.
    throw new Error(`The remote could not take the commits: ${unpacked?.slice(7) ?? "no answer"}`);
  }
}
