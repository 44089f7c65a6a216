/*
 * Feeds files made in memory to `importFile` and checks what comes out: the text of workbooks,
 * text tables and plain text, and the attachment that stands for a failure. The real spreadsheet
 * library writes the workbook, so reading is tested from bytes to content.
 */
import { utils, write } from "@e965/xlsx";
import { beforeAll, expect, test, vi } from "vitest";
import { importFile } from "./read-attachment.ts";

beforeAll(() => {
  // There is no page here, so a bare `document` with a language stands in. The returned function
  // takes it away after the last test.
  vi.stubGlobal("document", { documentElement: { lang: "en" } });
  return () => vi.unstubAllGlobals();
});

function workbook(): Uint8Array<ArrayBuffer> {
  const book = utils.book_new();
  // The null leaves a hole in the middle of each row, which must still come out as an empty column
  // between two tabs.
  const rows = Array.from({ length: 500 }, (_, i) => [i + 1, null, `row ${i + 1}`]);
  utils.book_append_sheet(book, utils.aoa_to_sheet([["a", "", 0.5], ...rows]), "Long");
  // Months count from 0, so this is the 3rd of February.
  utils.book_append_sheet(book, utils.aoa_to_sheet([[new Date(Date.UTC(2024, 1, 3))]], { UTC: true }), "Day");
  // A sheet without cells has no range; just its heading is expected.
  utils.book_append_sheet(book, {}, "Empty");
  return write(book, { type: "array" });
}

test("takes the first rows of every sheet, as they are shown", async () => {
  const { content, kind, preview } = await importFile(new File([workbook()], "Marks.XLSX"));
  const [long, day, empty] = content.split("\n\n");
  expect(kind).toBe("spreadsheet");
  // One heading and 200 rows: the row with "a" and the first 199 of the 500 numbered ones.
  expect(long!.split("\n")).toHaveLength(201);
  expect(long).toMatch(/^# Sheet: Long\na\t\t0.5\n1\t\trow 1\n/);
  expect([day, empty]).toEqual(["# Sheet: Day\n2024-02-03", "# Sheet: Empty\n"]);
  expect(preview).toBe(`${content.slice(0, 1200)}\n\n...(cut here; the full text is sent)`);
});

// A semicolon or a tab may part the cells, and "007" and "1/2" must not turn into a number and a
// date. "PK" also begins zip files, yet here it is a plain heading. "notes" has no extension and
// is taken for its type alone.
test.each([
  ["Marks.csv", "a;b\n007;1/2\n", "# Sheet: Sheet1\na\tb\n007\t1/2"],
  ["keys.csv", "PK\tName\n1\tAda", "# Sheet: Sheet1\nPK\tName\n1\tAda"],
  ["old.xls", "a\tb", "# Sheet: Sheet1\na\tb"],
  ["notes", "a", "a"],
])("reads %s as text", async (name, text, content) => {
  expect(await importFile(new File([text], name, { type: "text/plain" }))).toMatchObject({ content });
});

// The pdf finds no reader and is named in the message. The others have a reader that fails on the
// bytes, and they share one general message.
test.each([
  ["scan.pdf", "%PDF", "File format not supported: scan.pdf"],
  ["torn.xlsx", workbook().slice(0, 2000), "This file can't be read."],
  ["picture.xlsx", "\u0089PNG", "This file can't be read."],
  ["noise.xls", "\0\u0001\u0002\u0003\0\u0007noise", "This file can't be read."],
  ["picture.txt", "\0\0\0", "This file can't be read."],
  ["torn.docx", "PK", "This file can't be read."],
])("says so when it cannot read %s", async (name, bytes, reason) => {
  // The reader warns on the console for broken files, which would clutter the output.
  vi.spyOn(console, "warn").mockReturnValue();
  const { content, kind, meta } = await importFile(new File([bytes], name));
  expect(content).toContain(`Import failed: ${reason}`);
  expect({ kind, meta }).toEqual({ kind: "text-file", meta: { source: "local-file", hasFailed: true } });
});
