/** What the platform's own unpacking does, for engines without it. */

/** For the next bits of the data, each entry holds a symbol, and in its last four bits how many bits that took. */
interface Codes {
  entries: Uint16Array;
  mask: number;
}

/** Shorter codes come first, and within a length they count up. */
function codesOf(lengths: ArrayLike<number>): Codes {
  const longest = Math.max(1, ...Array.from(lengths));
  const entries = new Uint16Array(1 << longest);
  let code = 0;
  for (let length = 1; length <= longest; length++, code <<= 1) {
    for (let symbol = 0; symbol < lengths.length; symbol++) {
      if (lengths[symbol] !== length) continue;
      // Codes stand in the data with their first bit first.
      let place = 0;
      for (let bit = 0; bit < length; bit++) place |= ((code >> bit) & 1) << (length - 1 - bit);
      for (; place < entries.length; place += 1 << length) entries[place] = (symbol << 4) | length;
      code++;
    }
  }
  return { entries, mask: entries.length - 1 };
}

/** Least value and number of further bits: of the lengths of repeats, and of how far back they begin. */
function ranges(first: number, count: number, step: number): [least: number, bits: number][] {
  let least = first;
  return Array.from({ length: count }, (_, i) => {
    const bits = Math.max(0, Math.floor(i / step) - 1);
    least += 1 << bits;
    return [least - (1 << bits), bits];
  });
}
const lengthRanges = /* @__PURE__ */ ranges(3, 28, 4).concat([[258, 0]]);
const distanceRanges = /* @__PURE__ */ ranges(1, 30, 2);

const orderOfLengths = [16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1, 15];
const fixedLengths = /* @__PURE__ */ Array.from({ length: 288 }, (_, i) =>
  i < 144 ? 8 : i < 256 ? 9 : i < 280 ? 7 : 8,
);

/** Throws when the data is damaged. */
export function inflateRaw(data: Uint8Array): Uint8Array<ArrayBuffer> {
  let result = new Uint8Array(4 * data.length + 1024);
  let size = 0;
  let at = 0;
  let held = 0;
  let count = 0;

  const hold = (bits: number): void => {
    for (; count < bits; count += 8) held |= (data[at++] ?? 0) << count;
    if (at > data.length + 4) throw new TypeError("The packed data ends too soon.");
  };
  const read = (bits: number): number => {
    hold(bits);
    const value = held & ((1 << bits) - 1);
    held >>>= bits;
    count -= bits;
    return value;
  };
  const decode = ({ entries, mask }: Codes): number => {
    hold(15);
    const entry = entries[held & mask]!;
    if (entry === 0) throw new TypeError("The packed data is damaged.");
    held >>>= entry & 15;
    count -= entry & 15;
    return entry >> 4;
  };
  const makeRoom = (more: number): void => {
    if (size + more <= result.length) return;
    const larger = new Uint8Array(2 * (size + more));
    larger.set(result);
    result = larger;
  };

  const copyStored = (): void => {
    // Whole bytes that are held already belong to the block.
    at -= count >> 3;
    held = count = 0;
    const length = data[at]! | (data[at + 1]! << 8);
    at += 4;
    if (!(at + length <= data.length)) throw new TypeError("The packed data ends too soon.");
    makeRoom(length);
    result.set(data.subarray(at, at + length), size);
    at += length;
    size += length;
  };

  const readCodes = (): [Codes, Codes] => {
    const [symbols, distances, given] = [read(5) + 257, read(5) + 1, read(4) + 4];
    const own = new Uint8Array(19);
    for (let i = 0; i < given; i++) own[orderOfLengths[i]!] = read(3);
    const codes = codesOf(own);
    const lengths: number[] = [];
    while (lengths.length < symbols + distances) {
      const symbol = decode(codes);
      const [length, times] =
        symbol < 16
          ? [symbol, 1]
          : symbol === 16
            ? [lengths.at(-1) ?? 0, 3 + read(2)]
            : [0, symbol === 17 ? 3 + read(3) : 11 + read(7)];
      for (let i = 0; i < times; i++) lengths.push(length);
    }
    return [codesOf(lengths.slice(0, symbols)), codesOf(lengths.slice(symbols, symbols + distances))];
  };

  const unpackBlock = ([symbols, distances]: [Codes, Codes]): void => {
    for (;;) {
      const symbol = decode(symbols);
      if (symbol === 256) return;
      if (symbol < 256) {
        makeRoom(1);
        result[size++] = symbol;
        continue;
      }
      const [least, bits] = lengthRanges[symbol - 257]!;
      const length = least + read(bits);
      const [nearest, further] = distanceRanges[decode(distances)]!;
      const distance = nearest + read(further);
      if (distance > size) throw new TypeError("The packed data is damaged.");
      makeRoom(length);
      for (const end = size + length; size < end; size++) result[size] = result[size - distance]!;
    }
  };

  for (let isLast = 0; !isLast; ) {
    isLast = read(1);
    const kind = read(2);
    if (kind === 3) throw new TypeError("The packed data is damaged.");
    if (kind === 0) copyStored();
    else unpackBlock(kind === 1 ? [codesOf(fixedLengths), codesOf(new Uint8Array(30).fill(5))] : readCodes());
  }
  return result.slice(0, size);
}

/** Stands in for `DecompressionStream`, for the one format that archives have. */
export function rawInflateStream(): { readable: ReadableStream; writable: WritableStream } {
  const parts: Uint8Array<ArrayBuffer>[] = [];
  return new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array>({
    transform: (part) => void parts.push(part),
    flush: async (controller) => {
      controller.enqueue(inflateRaw(new Uint8Array(await new Blob(parts).arrayBuffer())));
    },
  });
}
