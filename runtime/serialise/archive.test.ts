/*
 * Builds small zip archives in memory, changes the bytes of some, and checks what the reader makes
 * of them. Each variant goes through both `openArchive` and `packedFilesOf`, which must give the
 * same text. The last tests cover files inside a folder and a false size in the directory.
 */
import { TextReader, Uint8ArrayWriter, ZipWriter } from "@zip.js/zip.js";
import { expect, test } from "vitest";
import { mainFileOf, openArchive, packedFilesOf } from "./archive.ts";
import { unpackFile } from "./pack.ts";

async function pack(options: object, name = "project.json"): Promise<Uint8Array> {
  const writer = new ZipWriter(new Uint8ArrayWriter(), { dataDescriptor: false, ...options });
  await writer.add("a folder/", undefined, { directory: true });
  // The text is 8 × 100 = 800 bytes long, which the tests of lengths below rely on.
  await writer.add(name, new TextReader("content ".repeat(100)));
  return writer.close();
}
const behindOthers = async () => {
  const archive = await pack({});
  const whole = new Uint8Array(archive.length + 99);
  // Offsets stored in the archive still count from its own start, so each is now 99 too small.
  whole.set(archive, 99);
  return whole;
};
/** The flag for UTF-8 is taken away, and the bytes of the name are those of an old code page. */
const withOldName = async () => {
  const archive = await pack({}, "aüb.json");
  // Latin-1 maps each byte to one character and back without loss. Four bytes replace four, so no
  // offset or length in the archive shifts.
  const text = Buffer.from(archive).toString("latin1").replaceAll("a\xc3\xbcb.json", "a\x81bb.json");
  const bytes = Buffer.from(text, "latin1");
  for (let at = 0; at < bytes.length - 4; at++) {
    const mark = bytes.readUInt32LE(at);
    // The flags lie 6 bytes into a local header, but 8 into a directory record. Without them,
    // `isPlain` turns down the non-ASCII name, and `unusualFiles` reads the archive.
    if (mark === 0x04034b50) bytes.writeUInt16LE(0, at + 6);
    if (mark === 0x02014b50) bytes.writeUInt16LE(0, at + 8);
  }
  return new Uint8Array(bytes);
};

test.each<[string, () => Promise<Uint8Array>, string]>([
  ["of the usual kind", () => pack({}), "project.json"],
  ["with stored files", () => pack({ level: 0 }), "project.json"],
  ["in a buffer of Node.js", async () => Buffer.from(await pack({})), "project.json"],
  ["with fields for huge files", () => pack({ zip64: true }), "project.json"],
  ["that begins behind other bytes", behindOthers, "project.json"],
  ["with a name from an old code page", withOldName, "aübb.json"],
])("an archive %s gives its files", async (_, make, name) => {
  const data = await make();
  const archive = await openArchive(data);
  // The entry "a folder/" must not be listed.
  expect(archive.names).toEqual([name]);
  expect(new TextDecoder().decode((await archive.read(name))!)).toBe("content ".repeat(100));
  const packed = await packedFilesOf(data);
  expect(new TextDecoder().decode(await unpackFile(packed.get(name)!))).toBe("content ".repeat(100));
});

test.each(["My game/project.json", "My game\\project.json"])("%s is found, since people pack folders", async (name) => {
  const archive = await openArchive(await pack({}, name));
  expect(mainFileOf(archive)).toBe(name);
  expect(await archive.read("project.json")).toHaveLength(800);
});

test("a file that unpacks to more or less than the archive promises is refused", async () => {
  for (const size of [799, 801]) {
    const data = Buffer.from(await pack({}));
    // The file was added after the folder, so the last directory record is its own; the unpacked
    // size stands 24 bytes into it.
    const record = data.lastIndexOf(Buffer.from([0x50, 0x4b, 1, 2]));
    data.writeUInt32LE(size, record + 24);
    const archive = await openArchive(new Uint8Array(data));
    await expect(archive.read("project.json")).rejects.toThrow("than promised");
  }
});
