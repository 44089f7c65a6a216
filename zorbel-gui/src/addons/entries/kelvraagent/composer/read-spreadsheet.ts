import { read, utils, type WorkSheet } from "@e965/xlsx";
import { decodeText } from "./decode-text.ts";

/** More than these of a sheet fill the conversation without telling the agent more. */
const MOST_ROWS = 200;

function sheetText(sheet: WorkSheet): string {
  if (!sheet["!ref"]) return "";
  const range = utils.decode_range(sheet["!ref"]);
  range.e.r = Math.min(range.e.r, range.s.r + MOST_ROWS - 1);
  const rows = utils.sheet_to_json<unknown[]>(sheet, { header: 1, range, raw: false, blankrows: true });
  // Empty cells are holes, which `Array.from` visits.
  return rows.map((row) => Array.from(row, (cell) => String(cell ?? "")).join("\t")).join("\n");
}

/** All sheets as text, their cells as they are shown. */
export async function readSpreadsheet(buffer: ArrayBuffer, extension: string): Promise<string> {
  const { SheetNames, Sheets } =
    // The cells of a csv file are texts: "007" is no number, and "1/2" no date.
    extension === "csv" ? read(await decodeText(buffer), { type: "string", raw: true }) : read(buffer, { dense: true });
  return SheetNames.map((name) => `# Sheet: ${name}\n${sheetText(Sheets[name]!)}`).join("\n\n");
}
