import * as git from "isomorphic-git";
import type { VirtualMachine } from "#runtime/vm.ts";
import { gitHttpClient } from "../http-client.ts";
import { toBytes, toText } from "../objects/bytes.ts";
import { writePack } from "../objects/pack-file.ts";
import { readCommitFiles } from "../objects/trees.ts";
import { initRepository } from "./commit.ts";
import { answerAuth, type Connection, connectionOptions } from "./connection.ts";
import { objects, repository, resolveCommit } from "./history.ts";
import { listRemotes } from "./remotes.ts";

// The git library would send every version of the project in full. Here only what changed goes on its way.

interface PushOptions extends Connection {
  vm: VirtualMachine;
  remote: string;
  branch: string;
}

const NO_COMMIT = "0".repeat(40);

/** Sends a branch to the branch of the same name. */
export async function pushRepository({ vm, remote, branch, ...connection }: PushOptions): Promise<void> {
  await initRepository({ vm });
  const known = (await listRemotes()).find(({ name }) => name === remote);
  if (!known) throw new Error(`There is no remote "${remote}"`);
  const ref = `refs/heads/${branch}`;
  const last = await resolveCommit(ref);
  if (!last) throw new Error(`There is no branch "${branch}"`);

  const options = connectionOptions(connection);
  let headers: Record<string, string> = {};
  const onAuth = () => {
    const auth = answerAuth(connection.auth);
    if (auth.password !== undefined) headers = { Authorization: basicAuth(auth.username!, auth.password) };
    return auth;
  };
  const { capabilities, refs = [] } = await git.getRemoteInfo2({
    ...options,
    onAuth,
    url: known.url,
    forPush: true,
    protocolVersion: 1,
  });
  const theirs = refs.find((each) => each.ref === ref)?.oid ?? NO_COMMIT;
  if (theirs !== last) {
    await checkFollows(last, theirs);
    const lines = `${theirs} ${last} ${ref}\0 report-status`;
    const heads = refs.filter((each) => each.ref.startsWith("refs/heads/")).map(({ oid }) => oid);
    const pack = await packMissing(last, heads, !("no-thin" in capabilities));
    const { corsProxy } = options;
    const address = `${known.url}/git-receive-pack`;
    const response = await gitHttpClient.request({
      // The way in which the git library goes through a proxy.
      url: corsProxy ? `${corsProxy}/${address.replace(/^https?:\/\//, "")}` : address,
      method: "POST",
      headers: {
        ...headers,
        "content-type": "application/x-git-receive-pack-request",
        accept: "application/x-git-receive-pack-result",
      },
      body: [toBytes(`${packetLine(lines)}0000`), pack] as never,
    });
    if (response.statusCode !== 200) throw new Error(`HTTP Error: ${response.statusCode} ${response.statusMessage}`);
    checkReport(toText((response.body as unknown as Uint8Array[])[0]!), ref);
  }
  await git.writeRef({ ...repository, ref: `refs/remotes/${remote}/${branch}`, value: last, force: true });
}

function basicAuth(username: string, password: string): string {
  return `Basic ${btoa(String.fromCharCode(...toBytes(`${username}:${password}`)))}`;
}

/** A line of the protocol begins with its length. */
const packetLine = (text: string): string => (toBytes(text).length + 4).toString(16).padStart(4, "0") + text;

/** What the other side has must not get lost. */
async function checkFollows(last: string, theirs: string): Promise<void> {
  if (theirs === NO_COMMIT) return;
  const isKnown = objects.has(theirs);
  if (isKnown && (await git.isDescendent({ ...repository, oid: last, ancestor: theirs, depth: -1 }))) return;
  throw new Error("The remote has commits that are missing here. Pull first.");
}

/** A commit and all before it, as far as they are known and not in `ends`. */
async function history(heads: readonly string[], ends: ReadonlySet<string> = new Set()): Promise<Set<string>> {
  const commits = new Set<string>();
  const waiting = [...heads];
  while (waiting.length > 0) {
    const oid = waiting.pop()!;
    if (commits.has(oid) || ends.has(oid) || !objects.has(oid)) continue;
    commits.add(oid);
    waiting.push(...(await git.readCommit({ ...repository, oid })).commit.parent);
  }
  return commits;
}

/** The objects that the server needs to have this commit. */
async function packMissing(last: string, heads: readonly string[], canNameBases: boolean): Promise<Uint8Array> {
  const addObjects = async (commit: string, to: Set<string>) => {
    for (const { oid } of (await readCommitFiles(objects, commit, (tree) => to.add(tree))).values()) to.add(oid);
  };
  const knownCommits = await history(heads);
  const known = new Set<string>();
  for (const head of heads) if (knownCommits.has(head)) await addObjects(head, known);
  const missing = await history([last], knownCommits);
  for (const commit of [...missing]) await addObjects(commit, missing);
  const sent = [...missing].filter((oid) => !known.has(oid));
  const hasBase = (oid: string) => missing.has(oid) || (canNameBases && known.has(oid));
  return writePack(await Promise.all(sent.map((oid) => objects.prepare(oid, hasBase))));
}

/** The server tells line by line what became of the objects and of the branch. */
function checkReport(report: string, ref: string): void {
  const lines = report.split(/\n?[0-9a-f]{4}(?=unpack |ok |ng )|\n/).filter(Boolean);
  const unpacked = lines.find((line) => line.startsWith("unpack "));
  const refusal = lines.find((line) => line.startsWith(`ng ${ref}`));
  if (refusal) throw new Error(`The remote refused the branch: ${refusal.slice(ref.length + 4)}`);
  if (unpacked !== "unpack ok")
    throw new Error(`The remote could not take the commits: ${unpacked?.slice(7) ?? "no answer"}`);
}
