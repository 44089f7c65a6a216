/**
 * Packs letters of base64, of which a project's history has many megabytes. They stand for bytes that are packed already,
 * so that all are about as frequent: six bits for each are as little as it gets, and there is nothing to find out first.
 */

/** Marks the end. It and three letters need a seventh bit, or there were not enough codes. */
const END = 256;

const lengths = new Uint8Array(END + 1);
for (let symbol = 0; symbol <= END; symbol++) {
  if (symbol === END || "+/=".includes(String.fromCharCode(symbol))) lengths[symbol] = 7;
  else if (/[0-9A-Za-z]/.test(String.fromCharCode(symbol))) lengths[symbol] = 6;
}

/** Codes are written with their first bit first, everything else the other way round. */
function reverse(code: number, length: number): number {
  let reversed = 0;
  for (let bit = 0; bit < length; bit++) if ((code >> bit) & 1) reversed |= 1 << (length - 1 - bit);
  return reversed;
}

/** The shorter ones come first, and those of a length in the order of their symbols. */
const codes = new Uint8Array(END + 1);
for (let symbol = 0, six = 0, seven = 124; symbol <= END; symbol++) {
  if (lengths[symbol] === 6) codes[symbol] = reverse(six++, 6);
  if (lengths[symbol] === 7) codes[symbol] = reverse(seven++, 7);
}

/** Two letters a step: their codes, and in the last four bits how long these are together. */
const pairs = new Int32Array(1 << 14);
for (let i = 0; i < pairs.length; i++) {
  const [first, second] = [i >> 7, i & 127] as const;
  const bits = codes[first]! | (codes[second]! << lengths[first]!);
  pairs[i] = (bits << 4) | (lengths[first]! + lengths[second]!);
}

class BitWriter {
  private bits = 0;
  private count = 0;
  private at = 0;

  constructor(private readonly room: Uint8Array) {}

  add(value: number, length: number): void {
    this.bits |= value << this.count;
    for (this.count += length; this.count >= 8; this.count -= 8) {
      this.room[this.at++] = this.bits;
      this.bits >>>= 8;
    }
  }

  addLetters(letters: Uint8Array): void {
    const { room } = this;
    let { at, bits, count } = this;
    for (let i = 0; i < letters.length; i += 2) {
      const pair = pairs[(letters[i]! << 7) | letters[i + 1]!]!;
      bits |= (pair >> 4) << count;
      count += pair & 15;
      if (count < 16) continue;
      room[at++] = bits;
      room[at++] = bits >> 8;
      bits >>>= 16;
      count -= 16;
    }
    this.at = at;
    this.bits = bits;
    this.count = count;
    this.add(0, 0);
  }

  finish(): Uint8Array {
    // An empty block of plain bytes, which begin with a whole one.
    this.add(0, 3);
    this.add(0, -this.count & 7);
    for (const byte of [0, 0, 255, 255]) this.add(byte, 8);
    return this.room.slice(0, this.at);
  }
}

/** Tells the lengths of the codes, which themselves have codes of two bits. */
function addTable(writer: BitWriter): void {
  const used = [0, 1, 6, 7];
  // A block that is not the last one, with codes of its own: for 257 symbols, two distances and 18 lengths.
  writer.add(4, 3);
  writer.add(0, 5);
  writer.add(1, 5);
  writer.add(14, 4);
  for (const length of [16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1]) {
    writer.add(used.includes(length) ? 2 : 0, 3);
  }
  // No distance is ever used, but some readers want to have codes for them.
  for (const length of [...lengths, 1, 1]) writer.add(reverse(used.indexOf(length), 2), 2);
}

let room = new Uint8Array(0);

/** Packed data that ends with a whole byte, so that more can follow. The number of letters must be even. */
export function packLetters(letters: Uint8Array): Uint8Array {
  const largest = letters.length + 200;
  if (room.length < largest) room = new Uint8Array(largest);
  const writer = new BitWriter(room);
  addTable(writer);
  writer.addLetters(letters);
  writer.add(codes[END]!, lengths[END]!);
  return writer.finish();
}
