/*
 * Checks saving against real files: before each test a new temporary folder gets a target that
 * holds "old". The tests open a stream on it, write, then close or abort, and look at the target
 * and at what else lies in the folder. Where a `KnownFile` is handed from one save to the next,
 * its version decides whether parts can be taken over and whether the target counts as foreign.
 */
import { randomBytes } from "node:crypto";
import fs from "node:fs/promises";
import os from "node:os";
import path from "node:path";
import { crc32 } from "node:zlib";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { Stretch } from "#bridge/types.ts";
import {
  findStretches,
  type KnownFile,
  openWriteStream,
  versionOf,
  type WriteStream,
  writeFileAtomic,
} from "./atomic-write.ts";

// Hoisted above the imports, since the modules under test may read the variable as soon as they
// load.
vi.hoisted(() => (process.env.PQ_DATA_FOLDER = `${process.env.TMPDIR}/data`));

let folder: string;
let target: string;

beforeEach(async () => {
  folder = await fs.mkdtemp(path.join(os.tmpdir(), "atomic-"));
  target = path.join(folder, "project.zb3");
  await fs.writeFile(target, "old");
});

const bytes = (text: string) => new TextEncoder().encode(text);
const content = () => fs.readFile(target, "utf8");

test("the target changes only at the end, and nothing else stays in its folder", async () => {
  const stream = await openWriteStream(target);
  await stream.write(bytes("new "));
  await stream.write(bytes("content"));
  expect(await content()).toBe("old");
  await stream.close();
  await stream.abort();
  expect(await content()).toBe("new content");
  expect(await fs.readdir(folder)).toEqual(["project.zb3"]);
});

test.each([1, 100_000])(
  "parts that the target holds already are taken over from it, %i times as long",
  async (times) => {
    // All of it is ASCII, so the length of a text is also its number of bytes and can serve as the
    // size of a part.
    const [one, two, more] = ["one ", "two ", "new "].map((text) => text.repeat(times));
    const known: KnownFile = {};
    const first = await openWriteStream(target, known);
    const [oldOne, oldTwo] = await first.write(bytes(one + two), [one.length, two.length]);
    await first.close();
    // A copy, because checking a version may refresh its time and number in place. It goes on
    // describing the file after the first save only.
    const left = { ...known.version! };

    // Place and length are right and only the check sum is off, so this one alone is answered with
    // null.
    const wrong: Stretch = [oldTwo[0], oldTwo[1], oldTwo[2] + 1];
    expect(await findStretches(target, left, [oldTwo, wrong, oldOne])).toEqual([[oldTwo], null, [oldOne]]);
    // It ends beyond the file, which means that the list was said of another one. Then even
    // `oldTwo`, which is really there, is refused.
    const ofAnother: Stretch = [1e9, 5, 0];
    expect(await findStretches(target, left, [oldTwo, ofAnother])).toEqual([null, null]);
    const second = await openWriteStream(target, known);
    // A number takes that many of the new bytes, a stretch is copied from the old file. The two
    // numbers use up `more + more`, and a stretch may come at any place.
    await second.write(bytes(more + more), [oldTwo, more.length, oldOne, oldTwo, more.length]);
    expect(await content()).toBe(one + two);
    await second.close();
    expect(await content()).toBe(two + more + one + two + more);

    // Somebody has changed it since.
    const last = await openWriteStream(target, { version: left });
    // With `times` at 1 the file now has 20 bytes where `left` tells of 8, so it is not kept open
    // and no stretch can be read from it.
    expect([last.isUntouched, await findStretches(target, left, [oldOne])]).toEqual([false, [null]]);
    await expect(last.write(bytes(""), [oldOne])).rejects.toThrow("no file");
  },
);

test("stretches of any size are found and taken over", async () => {
  const large = randomBytes(20 << 20);
  await fs.writeFile(target, large);
  const version = versionOf(await fs.stat(target), crc32(large));
  // One stretch that is asked about may come back as several, hence the loop over `parts` below.
  const [parts] = await findStretches(target, version, [[5, large.length - 5, crc32(large.subarray(5))]]);
  const stream = await openWriteStream(target, { version });
  for (const part of parts!) await stream.write(bytes(""), [part]);
  await stream.close();
  expect((await fs.readFile(target)).equals(large.subarray(5))).toBe(true);
});

test("a part that no longer holds what was written there does not get into the file", async () => {
  const known: KnownFile = {};
  const stream = await openWriteStream(target, known);
  const parts = await stream.write(bytes("one "));
  await stream.close();
  const { mtime } = await fs.stat(target);
  await fs.writeFile(target, "bad ");
  // The same file, the same length and the old time: opening sees no change and does not read the
  // content.
  await fs.utimes(target, mtime, mtime);
  const { mtimeMs } = await fs.stat(target);
  // A `Date` has whole milliseconds, while the time of the save may have had a fraction. Without
  // the value read back, the times could differ and the change would be noticed too early.
  Object.assign(known.version!, { mtimeMs });
  const next = await openWriteStream(target, known);
  expect(await findStretches(target, known.version!, parts)).toEqual([null]);
  await next.write(bytes(""), parts);
  // Writing accepts the stretch; the mismatch comes out at the end, before anything is moved over
  // the target.
  await expect(next.close()).rejects.toThrow("did not keep");
  expect(await content()).toBe("bad ");
});

const later = new Date(Date.now() + 5000);
/** As other programs do it: the file gets another number. */
const replace = async (text: string) => {
  await fs.writeFile(`${target}.new`, text);
  await fs.rename(`${target}.new`, target);
};

// Every change meets "my work", 7 bytes. A new time or number only leads to a look at the content.
// "no work" has 7 bytes too, so the check sums must tell; with "!" the size does. A missing target
// is not foreign.
test.each<[string, boolean, () => Promise<unknown>]>([
  ["nobody has touched", false, async () => {}],
  ["has another time now", false, () => fs.utimes(target, later, later)],
  ["was replaced by a copy", false, () => replace("my work")],
  ["is gone", false, () => fs.rm(target)],
  ["holds as much of something else", true, () => fs.writeFile(target, "no work")],
  ["holds more", true, () => fs.appendFile(target, "!")],
  ["was saved by another window", true, () => writeFileAtomic(target, "others")],
])("a saved file that %s is foreign: %s", async (_, isForeign, change) => {
  const known: KnownFile = {};
  const save = async (stream: WriteStream) => {
    await stream.write(bytes("my "));
    await stream.write(bytes("work"));
    await stream.close();
  };
  // The second one is asked for while the first is still being written.
  const [first, second] = [openWriteStream(target, known), openWriteStream(target, known)];
  await save(await first);
  // `known` was still empty when this stream was asked for. It is read only after the first save
  // has filled it in.
  expect((await second).isForeign).toBe(false);
  await save(await second);
  await change();
  const next = await openWriteStream(target, known);
  expect(next.isForeign).toBe(isForeign);
  await next.abort();
});

test("what others save while the new file is written stays, and is foreign then", async () => {
  const known = { version: versionOf(await fs.stat(target), crc32("old")) };
  const stream = await openWriteStream(target, known);
  await stream.write(bytes("mine"));
  await replace("theirs");
  // The stream was opened on an unchanged target, so only the second look, just before the move,
  // can find this.
  await expect(stream.close()).rejects.toMatchObject({ code: "EBUSY" });
  expect(await content()).toBe("theirs");
  // The failed save has left `known` at "old", so the next one still sees a stranger's content.
  const next = await openWriteStream(target, known);
  expect(next.isForeign).toBe(true);
  await next.abort();
});

test("an aborted file leaves the target alone and refuses further calls", async () => {
  const stream = await openWriteStream(target);
  await stream.write(bytes("half"));
  await stream.abort();
  await expect(stream.close()).rejects.toThrow();
  expect(await content()).toBe("old");
  expect(await fs.readdir(folder)).toEqual(["project.zb3"]);
});

test("a second writer of a path, by whatever name, waits for the first", async () => {
  const link = path.join(folder, "link.zb3");
  await fs.symlink("project.zb3", link);
  const first = await openWriteStream(target);
  const order: string[] = [];
  // Not awaited here: it opens only once the first stream is closed, so waiting now would never
  // end.
  const second = openWriteStream(link).then(async (stream) => {
    order.push("second");
    await stream.write(bytes("second"));
    await stream.close();
  });
  await first.write(bytes("first"));
  // Time enough for the second writer to get ahead if it did not wait.
  await new Promise((resolve) => setTimeout(resolve, 30));
  order.push("first");
  await first.close();
  await second;
  expect(order).toEqual(["first", "second"]);
  expect(await content()).toBe("second");
  expect((await fs.lstat(link)).isSymbolicLink()).toBe(true);
});

test("the last of several savers has the last word, also on a disk that answers late", async () => {
  const late = () => new Promise<never>((_, reject) => setTimeout(reject, 50, new Error("no link")));
  // Only the first look-up is slow. Did the second not queue behind it, "two" would be written
  // first and "one" would remain.
  vi.spyOn(fs, "readlink").mockImplementationOnce(late);
  await Promise.all(["one", "two"].map((text) => writeFileAtomic(target, text)));
  expect(await content()).toBe("two");
});

test("an error is that of all later calls, keeps the target and frees the path", async () => {
  const stream = await openWriteStream(target);
  await stream.write(bytes("half"));
  const [temporary] = (await fs.readdir(folder)).filter((name) => name.endsWith(".tmp"));
  // Another program, or a bad disk, changes what was written.
  await fs.appendFile(path.join(folder, temporary), "!");
  const failure = await stream.close().catch((error) => error);
  expect(failure).toBeInstanceOf(Error);
  await expect(stream.write(bytes("more"))).rejects.toBe(failure);
  expect(await content()).toBe("old");
  // This would wait forever if the failed stream still held the path.
  await writeFileAtomic(target, "next");
  expect(await content()).toBe("next");
});

test.each(["next save into its folder", "next start"])(
  "what a killed save left behind goes at the %s",
  async (when) => {
    const killed = await openWriteStream(target);
    onTestFinished(() => killed.abort());
    // The target and the temporary file of the save that never ends.
    expect(await fs.readdir(folder)).toHaveLength(2);
    // A new process knows nothing of the save.
    vi.resetModules();
    // The modules imported here are new ones with no list of writers; the old ones would wait for
    // the killed save.
    if (when === "next start") await (await import("./unfinished-files.ts")).removeUnfinished();
    else await (await import("./atomic-write.ts")).writeFileAtomic(path.join(folder, "project.zb3"), "new");
    expect(await fs.readdir(folder)).toEqual(["project.zb3"]);
  },
);

test("the target keeps its permissions", async () => {
  await fs.chmod(target, 0o600);
  await writeFileAtomic(target, "new");
  // The new file is created with default permissions and gets those of the target before the move.
  // The mask drops the bits for the kind of file.
  expect((await fs.stat(target)).mode & 0o777).toBe(0o600);
});

// Nothing is protected from the administrator.
test.skipIf(process.getuid?.() === 0)("a write-protected target is refused and stays", async () => {
  await fs.chmod(target, 0o444);
  // The move itself would succeed, as it needs rights to the folder only. The refusal comes from a
  // check made before the temporary file exists.
  await expect(writeFileAtomic(target, "new")).rejects.toThrow("EACCES");
  expect(await content()).toBe("old");
});
