// Commas come last: they stand inside of numbers and sentences too.
const DELIMITERS = ["\t", ";", "|", ","];
/** Rows and characters by which the delimiter is found. */
const SAMPLE = { rows: 10, length: 100_000 };
/** What is quoted may hold any delimiter. */
const QUOTED = /(^|[\t;|,])"[^"]*(?:""[^"]*)*"(?=[\t;|,\r\n]|$)/gm;
/** Half of the world writes 1,5 for one and a half. Where a field has more than one comma, they part others. */
const DECIMAL_COMMA = /((?:^|[\t;|])[^\t;|,\r\n]*\d),(?=\d[^\t;|,\r\n]*(?:[\t;|\r\n]|$))/gm;

/** Rows of fields. Quoted fields may hold delimiters, line breaks and doubled quotes. */
export function parseCsv(text: string): string[][] {
  return readRows(text, findDelimiter(text), Number.POSITIVE_INFINITY);
}

/** How many fields the first row has. */
export const countColumns = (text: string): number => readRows(text, findDelimiter(text), 1)[0]!.length;

const isBlank = (row: string[]) => row.length === 1 && row[0] === "";

/** The delimiter that parts most rows into as many fields as the first one, the more the better. */
function findDelimiter(text: string): string {
  const sample = text.slice(0, SAMPLE.length).replace(QUOTED, "$1quoted").replace(DECIMAL_COMMA, "$1.");
  let best = { delimiter: ",", fields: 1, rows: 0 };
  for (const delimiter of DELIMITERS) {
    const lengths = readRows(sample, delimiter, SAMPLE.rows).flatMap((row) => (isBlank(row) ? [] : row.length));
    const [fields = 1] = lengths;
    const rows = lengths.filter((length) => length === fields).length;
    if (fields < 2 || rows <= lengths.length / 2) continue;
    if (rows > best.rows || (rows === best.rows && fields > best.fields)) best = { delimiter, fields, rows };
  }
  return best.delimiter;
}

function readRows(text: string, delimiter: string, most: number): string[][] {
  const rows: string[][] = [];
  const escaped = `\\${delimiter}`;
  // A quoted field, or everything up to what ends the field; so it matches at every place.
  const field = new RegExp(`(?:"([^"]*(?:""[^"]*)*)"|([^${escaped}\\r\\n]*))(${escaped}|\\r\\n|\\n|\\r|$)`, "y");
  let row: string[] = [];
  do {
    const [, quoted, plain, end] = field.exec(text)!;
    row.push(quoted === undefined ? plain : quoted.replaceAll('""', '"'));
    if (end === delimiter) continue;
    rows.push(row);
    row = [];
  } while (row.length > 0 || (field.lastIndex < text.length && rows.length < most));
  return rows;
}
