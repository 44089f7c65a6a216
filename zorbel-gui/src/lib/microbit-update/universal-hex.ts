// A Universal Hex file holds one Intel HEX file for each kind of board, in blocks.

const DATA = 0x00;
const END_OF_FILE = 0x01;
const EXTENDED_SEGMENT_ADDRESS = 0x02;
const START_SEGMENT_ADDRESS = 0x03;
const EXTENDED_LINEAR_ADDRESS = 0x04;
const BLOCK_START = 0x0a;
const CUSTOM_DATA = 0x0d;
const LAST_TYPE = 0x0e;

const END_RECORD = ":00000001FF";

/**
 * Reads just the two digits that hold the type. Text that is not hexadecimal becomes NaN, which
 * fails both comparisons and so ends in the same error as an unknown type such as 0x77.
 */
function typeOf(record: string): number {
  const digits = record.slice(7, 9);
  const type = /^[0-9a-f]{2}$/i.test(digits) ? Number.parseInt(digits, 16) : Number.NaN;
  const isValid = type <= 0x05 || (type >= BLOCK_START && type <= LAST_TYPE);
  if (!isValid) throw new Error(`Record type '${digits}' from record '${record}' is not valid.`);
  return type;
}

/** All bytes of a record: length, address, type, data and checksum. */
function bytesOf(record: string): number[] {
  const fail = (reason: string) => new Error(`Could not parse Intel Hex record "${record}": ${reason}`);
  const digits = record.slice(1);
  if (!/^:(?:[0-9a-f]{2})+$/i.test(record)) throw fail("it is no row of hexadecimal digits");
  const bytes = Array.from(digits.match(/../g)!, (pair) => Number.parseInt(pair, 16));
  // The first byte counts the data alone. Length, two address bytes, type and checksum make five
  // more, so a record that announces 4 bytes must have 9.
  if (bytes.length !== bytes[0]! + 5) throw fail("its length is wrong");
  return bytes;
}

/** The same bytes under the type that boards know. */
function toDataRecord(record: string): string {
  const bytes = bytesOf(record).slice(0, -1);
  bytes[3] = DATA;
  const sum = bytes.reduce((total, byte) => total + byte, 0);
  // The checksum covers the type, so it has to be made anew: all bytes must add up to 0 modulo
  // 256. For `:0400000D01020304E5` the sum is now 14, which gives F2 and the record
  // `:0400000001020304F2`.
  const hex = [...bytes, -sum & 0xff].map((byte) => byte.toString(16).padStart(2, "0"));
  return `:${hex.join("").toUpperCase()}`;
}

function boardOf(blockStart: string): number {
  const data = bytesOf(blockStart).slice(4, -1);
  if (data.length !== 4) throw new Error(`Block Start record invalid: ${blockStart}`);
  // The id is the first two of the four data bytes, the higher one first: 99 00 gives 0x9900, or
  // 39168.
  return data[0]! * 256 + data[1]!;
}

/** The Intel HEX file of each board, by the board's id. */
export function separateUniversalHex(text: string): Map<number, string> {
  const records = text.replace(/\r/g, "").split("\n").filter(Boolean);
  if (records.length === 0) throw new Error("Empty Universal Hex.");
  const isType = (record: string | undefined, type: number) => record !== undefined && typeOf(record) === type;
  if (
    !isType(records[0], EXTENDED_LINEAR_ADDRESS) ||
    !isType(records[1], BLOCK_START) ||
    !isType(records.at(-1), END_OF_FILE)
  ) {
    throw new Error("Universal Hex format invalid.");
  }
  const boards = new Map<number, { records: string[]; lastAddress: string }>();
  // Nothing is collected here: the first two records have been checked to be an address and a
  // Block Start, so the first round replaces it.
  let board = { records: [] as string[], lastAddress: "" };
  for (let i = 0; i < records.length; i++) {
    const record = records[i]!;
    const type = typeOf(record);
    if (type === EXTENDED_LINEAR_ADDRESS) {
      if (isType(records[i + 1], BLOCK_START)) {
        // Steps over the Block Start as well, so that it does not get into the board's file.
        const id = boardOf(records[++i]!);
        // A board may have several blocks, which continue the same list, with other boards' blocks
        // between them.
        board = boards.get(id) ?? { records: [], lastAddress: "" };
        boards.set(id, board);
      }
      // Each block repeats the address at which the one before it has ended.
      if (record !== board.lastAddress) board.records.push(record);
      board.lastAddress = record;
    } else if (type === CUSTOM_DATA) {
      board.records.push(toDataRecord(record));
    } else if ([DATA, END_OF_FILE, EXTENDED_SEGMENT_ADDRESS, START_SEGMENT_ADDRESS].includes(type)) {
      // Types that no branch names, such as the 0x0b that closes a block, are left out.
      board.records.push(record);
    }
  }
  const files = [...boards].sort(([one], [other]) => one - other);
  return new Map(
    files.map(([id, { records: own }]) => {
      // The closing record of the whole text goes to the board whose block came last; the others
      // get one of their own.
      const ended = own.at(-1) === END_RECORD ? own : [...own, END_RECORD];
      return [id, `${ended.join("\n")}\n`];
    }),
  );
}
