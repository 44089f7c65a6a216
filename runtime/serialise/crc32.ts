/** So many bytes are summed up in a step: more than twice as fast as four. */
const STEP = 16;

/** 256 numbers for each byte of a step. The last ones are the usual table; those n places before it tell what a byte does that n others follow. */
const table = new Int32Array(256 * STEP);
const LAST = 256 * (STEP - 1);
for (let byte = 0; byte < 256; byte++) {
  let crc = byte;
  for (let bit = 0; bit < 8; bit++) crc = crc & 1 ? (crc >>> 1) ^ 0xedb88320 : crc >>> 1;
  table[LAST + byte] = crc;
}
for (let at = LAST - 1; at >= 0; at--) {
  const next = table[at + 256]!;
  table[at] = (next >>> 8) ^ table[LAST + (next & 255)]!;
}

/** What four bytes do that begin at this place of a step. */
const four = (value: number, place: number): number =>
  table[256 * place + (value & 255)]! ^
  table[256 * place + 256 + ((value >>> 8) & 255)]! ^
  table[256 * place + 512 + ((value >>> 16) & 255)]! ^
  table[256 * place + 768 + (value >>> 24)]!;

/** The check sum that archives keep of each file; `before` is that of the bytes before these. */
export function crc32(data: Uint8Array, before = 0): number {
  const view = new DataView(data.buffer, data.byteOffset, data.byteLength);
  const whole = data.length - (data.length % STEP);
  let crc = ~before;
  let at = 0;
  for (; at < whole; at += STEP) {
    crc =
      four(crc ^ view.getInt32(at, true), 0) ^
      four(view.getInt32(at + 4, true), 4) ^
      four(view.getInt32(at + 8, true), 8) ^
      four(view.getInt32(at + 12, true), 12);
  }
  for (; at < data.length; at++) crc = (crc >>> 8) ^ table[LAST + ((crc ^ data[at]!) & 255)]!;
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
