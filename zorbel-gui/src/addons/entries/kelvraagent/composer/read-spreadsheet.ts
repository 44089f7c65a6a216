import { read, utils, type WorkSheet } from "@e965/xlsx";

/** More of a sheet would fill the conversation without telling the agent more. */
const MOST_ROWS = 200;
/** Large files take seconds to read whole. Above the first row with cells may stand empty ones. */
const MOST_READ = 1000;

function sheetText(sheet: WorkSheet): string {
  if (!sheet["!ref"]) return "";
  const range = utils.decode_range(sheet["!ref"]);
  range.e.r = Math.min(range.e.r, range.s.r + MOST_ROWS - 1);
  const rows = utils.sheet_to_json<unknown[]>(sheet, { header: 1, range, raw: false, blankrows: true });
  // Empty cells are holes, which `Array.from` visits.
  return rows.map((row) => Array.from(row, (cell) => String(cell ?? "")).join("\t")).join("\n");
}

/** All sheets of a workbook as text, their cells as they are shown. A csv file comes as its text. */
export function readSpreadsheet(file: ArrayBuffer | string): string {
  const { SheetNames, Sheets } =
    typeof file === "string"
      ? // Its cells are texts: "007" is no number, and "1/2" no date.
        read(file, { type: "string", raw: true, sheetRows: MOST_READ })
      : // Dates as they mean the same everywhere.
        read(file, { dateNF: "yyyy-mm-dd", sheetRows: MOST_READ });
  return SheetNames.map((name) => `# Sheet: ${name}\n${sheetText(Sheets[name]!)}`).join("\n\n");
}
