/** Table 0 is the usual one; table n holds the effect of a byte that n further bytes follow. */
const tables = Array.from({ length: 4 }, () => new Int32Array(256));
for (let byte = 0; byte < 256; byte++) {
  let crc = byte;
  for (let bit = 0; bit < 8; bit++) crc = crc & 1 ? (crc >>> 1) ^ 0xedb88320 : crc >>> 1;
  tables[0]![byte] = crc;
}
for (let n = 1; n < 4; n++) {
  for (let byte = 0; byte < 256; byte++) {
    const before = tables[n - 1]![byte]!;
    tables[n]![byte] = (before >>> 8) ^ tables[0]![before & 255]!;
  }
}

/**
 * The check sum that archives keep of each file; `before` is that of the bytes before these. Four bytes a step, since
 * projects have many megabytes.
 */
export function crc32(data: Uint8Array, before = 0): number {
  const [last, third, second, first] = tables as [Int32Array, Int32Array, Int32Array, Int32Array];
  const view = new DataView(data.buffer, data.byteOffset, data.byteLength);
  const whole = data.length & ~3;
  let crc = ~before;
  let at = 0;
  for (; at < whole; at += 4) {
    crc ^= view.getInt32(at, true);
    crc = first[crc & 255]! ^ second[(crc >>> 8) & 255]! ^ third[(crc >>> 16) & 255]! ^ last[crc >>> 24]!;
  }
  for (; at < data.length; at++) crc = (crc >>> 8) ^ last[(crc ^ data[at]!) & 255]!;
  return ~crc >>> 0;
}

/** What a sum becomes, for each of its bits. */
type Change = readonly number[];

const apply = (change: Change, sum: number): number => {
  let changed = 0;
  for (let bit = 0; bit < 32; bit++) if ((sum >>> bit) & 1) changed ^= change[bit]!;
  return changed;
};
const twice = (change: Change): Change => change.map((each) => apply(change, each));

/** By one bit that is 0. */
const byBit: Change = Array.from({ length: 32 }, (_, bit) => (bit === 0 ? 0xedb88320 : 1 << (bit - 1)));

/** The check sum of bytes and of others behind them, whose sums are known; `length` is that of the latter. */
export function joinSums(first: number, second: number, length: number): number {
  let sum = first;
  let change = twice(twice(twice(byBit)));
  for (let rest = length; rest > 0; rest = Math.floor(rest / 2)) {
    if (rest % 2) sum = apply(change, sum);
    change = twice(change);
  }
  return (sum ^ second) >>> 0;
}
