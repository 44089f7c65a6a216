/*
 * Runs `replaceFile` twice on each of three archives and compares the result with what a strict
 * reading of the archive gave at the start. That first reading is the expectation: the test
 * changes only the text of `project.json` in it, so names, other contents, directory order and
 * archive comment must come back equal. The output of the first replacement is the input of the
 * second, which covers a file in the middle and then one at the end.
 */
import { TextReader, Uint8ArrayReader, Uint8ArrayWriter, ZipReader, ZipWriter } from "@zip.js/zip.js";
import { expect, test } from "vitest";
import { joinPieces, packRest, packStart } from "./pack.ts";
import { replaceFile } from "./replace.ts";

const bytes = (text: string) => new TextEncoder().encode(text);
/**
 * Each value is cut to its lowest byte: for i = 100, 10000 >> 3 is 1250, which is stored as 226.
 */
const picture = Uint8Array.from({ length: 5000 }, (_, i) => (i * i) >> 3);

/** Names and texts in the order of the directory. Refuses whatever another program might read in another way. */
async function readStrictly(archive: Uint8Array) {
  const reader = new ZipReader(new Uint8ArrayReader(archive), { strictness: "strict", checkCrc32: true });
  const entries = await reader.getEntries();
  const files: [string, string][] = [];
  for (const entry of entries) {
    if (entry.directory) continue;
    // One character stands for each byte, so that even the picture can be compared as text. UTF-8
    // would turn different broken bytes into the same replacement character.
    files.push([entry.filename, new TextDecoder("latin1").decode(await entry.getData(new Uint8ArrayWriter()))]);
  }
  return { files, comment: new TextDecoder().decode(reader.comment) };
}

/** An archive as other programs write them. */
async function packElsewhere(options: object): Promise<Uint8Array> {
  const writer = new ZipWriter(new Uint8ArrayWriter(), options);
  await writer.add("first.txt", new TextReader("first"));
  await writer.add("project.json", new TextReader('{"old":1}'), { comment: "the project" });
  // Level 0 stores the bytes unpacked, so a file that has to move is covered in that form too.
  await writer.add("ü/picture.png", new Uint8ArrayReader(picture), { level: 0 });
  return writer.close(bytes("made elsewhere"));
}

/** Three files whose sizes and places stand in the fields for huge archives. */
const largeFields = new Uint8Array(
  Buffer.from(
    "UEsDBC0AAAAIAAAAblg6/u8A//////////8FABQAYS50eHQBABAACgAAAAAAAAAMAAAAAAAAAEvLLCouUUjLzEkFAFBLAwQtAAAACAAAAG5Yn7" +
      "YF6///////////DAAUAHByb2plY3QuanNvbgEAEAARAAAAAAAAABMAAAAAAAAAq1bKz0lRslIqKMrPSk0uUaoFAFBLAwQtAAAACAAAAG5YeSIw" +
      "5P//////////BQAUAHoudHh0AQAQABMAAAAAAAAAFQAAAAAAAADLSSwuUUjLzEnVUUhMK0ktUsgsAQBQSwECLQMtAAAACAAAAG5YOv7vAP////" +
      "//////BQAUAAAAAAAAAAAAgAEAAAAAYS50eHQBABAACgAAAAAAAAAMAAAAAAAAAFBLAQItAy0AAAAIAAAAbliftgXr//////////8MABwAAAAA" +
      "AAAAAACAAf////9wcm9qZWN0Lmpzb24BABgAEQAAAAAAAAATAAAAAAAAAEMAAAAAAAAAUEsBAi0DLQAAAAgAAABuWHkiMOT//////////wUAHA" +
      "AAAAAAAAAAAIAB/////3oudHh0AQAYABMAAAAAAAAAFQAAAAAAAACUAAAAAAAAAFBLBgYsAAAAAAAAAC0ALQAAAAAAAAAAAAMAAAAAAAAAAwAA" +
      "AAAAAADsAAAAAAAAAOAAAAAAAAAAUEsGBwAAAADMAQAAAAAAAAEAAABQSwUGAAAAAP///////////////wAA",
    "base64",
  ),
);

test.each([
  ["check sums before the files", () => packElsewhere({ dataDescriptor: false })],
  ["check sums behind the files", () => packElsewhere({ dataDescriptor: true })],
  ["fields for huge files", async () => largeFields],
])("a file of an archive with %s gets another content, and all others stay as they lie", async (_, open) => {
  const archive = await open();
  const expected = await readStrictly(archive);
  // This is the pair inside `expected`, not a copy, so setting `project[1]` later changes the
  // expectation itself.
  const project = expected.files.find(([name]) => name === "project.json")!;
  const start = "x".repeat(70_000);
  const replaced = await replaceFile(archive, "project.json", async (content) => {
    expect(new TextDecoder("latin1").decode(content)).toBe(project[1]);
    return packRest(await packStart([bytes(start), bytes("y")]), bytes('{"new":2}'));
  });
  project[1] = `${start}y{"new":2}`;
  expect(await readStrictly(joinPieces(replaced!))).toEqual(expected);
  // Once more, now that it is the last one in the archive.
  const again = await replaceFile(joinPieces(replaced!), "project.json", async (content) => {
    // 70,000 times x, one y and the nine characters of `{"new":2}`.
    expect(content).toHaveLength(70_010);
    return packRest(await packStart([]), bytes("{}".padEnd(50_000)));
  });
  project[1] = "{}".padEnd(50_000);
  // No file lies behind the old content this time, so nothing moves, yet its record keeps its
  // place in the directory.
  expect(await readStrictly(joinPieces(again!))).toEqual(expected);
});
