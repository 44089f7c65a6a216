/*
 * Checks that malformed or enormous git objects are refused instead of being unpacked. Each test
 * starts with an empty repository and writes objects straight into the volume through add, which
 * can store them under a name that does not match their content. The folder cases then go through
 * a commit, a stored record and an import; the last case reads one object directly.
 */
import * as git from "isomorphic-git";
import { beforeEach, expect, it } from "vitest";
import { fromHex, pack, toBytes } from "./objects/bytes.ts";
import { hashObject, ObjectStore } from "./objects/object-store.ts";
import type { ObjectType, PackedObject } from "./objects/pack-file.ts";
import { repository } from "./operations/history.ts";
import { importGitFromProject } from "./repository.ts";
import { storedHistory } from "./testing/stored-history.ts";
import { deleteRepository, getGitFileSystem, isRepositoryInitialized } from "./volume.ts";

const volume = getGitFileSystem();
/**
 * Forty digits, as long as a SHA-1 name. A folder can hold itself only under a made-up name,
 * because a real one depends on the content.
 */
const FALSE_NAME = "1".repeat(40);

/**
 * Hashes the content only when no oid is given. The size is that of the content before packing,
 * and further fields such as base are stored as they come.
 */
async function add(type: ObjectType, content: Uint8Array, more: Partial<PackedObject> & { oid?: string } = {}) {
  const { oid = await hashObject(type, content), ...packed } = more;
  volume.addPacked(oid, { type, size: content.length, data: await pack(content), ...packed });
  return oid;
}

/**
 * An entry of a git tree: mode, space, name, a zero byte, then the 20 raw bytes of the oid.
 */
const folder = (entries: readonly [name: string, oid: string][]): Uint8Array =>
  Uint8Array.from(entries.flatMap(([name, oid]) => [...toBytes(`40000 ${name}\0`), ...fromHex(oid)]));

beforeEach(async () => {
  await deleteRepository();
  await git.init({ ...repository, defaultBranch: "main" });
});

it.each([
  ["that holds itself", () => add("tree", folder([["a", FALSE_NAME]]), { oid: FALSE_NAME })],
  [
    "that comes to more files than there are atoms",
    async () => {
      let oid = await add("tree", folder([]));
      // Each level names the one below 20 times, so 61 small objects describe 20^60 paths, about
      // 10^78.
      for (let level = 0; level < 60; level++)
        oid = await add("tree", folder([..."abcdefghijklmnopqrst"].map((name) => [name, oid])));
      return oid;
    },
  ],
  ["that ends in the middle", () => add("tree", toBytes("40000 a".repeat(9)))],
])("leaves out a history with a folder %s", async (_, addRoot) => {
  const tree = await addRoot();
  await git.commit({ ...repository, tree, message: "Begin", author: { name: "Eve", email: "" } });
  const record = await storedHistory();
  expect(await importGitFromProject(`{"meta":{"platform":{"git":${record}}}}`)).toBe(false);
  // The setup had created a repository, so this also shows that none is left after the refusal.
  expect(isRepositoryInitialized()).toBe(false);
});

it("does not unpack a few bytes that become a gigabyte", async () => {
  const base = await add("blob", new Uint8Array(2 ** 16));
  // Seven bits to a byte, lowest first, with the high bit set while more follow: 2 ** 16 becomes
  // 128, 128, 4.
  const number = (value: number): number[] => (value < 128 ? [value] : [(value & 127) | 128, ...number(value >>> 7)]);
  // Each step copies the base.
  const delta = Uint8Array.from([...number(2 ** 16), ...number(2 ** 30), ...Array(2 ** 14).fill(128)]);
  // After the sizes of base and result come 2 ** 14 bytes of 128. Each is a copy command without
  // offset or length, which git reads as 65,536 bytes from the start: together 2 ** 30.
  const oid = await add("blob", delta, { base, oid: FALSE_NAME });
  await expect(new ObjectStore(volume).read(oid)).rejects.toThrow("too large: unpacked it would have 1,024 MB");
});
