/**
 * Text that can stand in a page as it is: five characters for four bytes, least significant first, without "<", ">",
 * "&" and quotes.
 */

const charOf = (digit: number): number => {
  const code = digit + 42;
  return code === 60 ? 40 : code === 62 ? 41 : code;
};

/** The two characters of each number below 85 * 85. */
const pairs = /* @__PURE__ */ Uint8Array.from({ length: 2 * 85 * 85 }, (_, i) =>
  charOf(i % 2 === 0 ? (i / 2) % 85 : Math.floor(i / 170)),
);

/** Writes the characters of the bytes, whose length is a multiple of 4, since packages are put together out of bytes. */
export function base85encode(bytes: Uint8Array, target: Uint8Array, offset: number): void {
  const words = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  for (let i = 0, at = offset; i < bytes.length; i += 4, at += 5) {
    const value = words.getUint32(i, true);
    const last = (value / 52200625) >>> 0;
    const rest = value - last * 52200625;
    const high = (rest / 7225) | 0;
    const low = rest - high * 7225;
    target[at] = pairs[2 * low]!;
    target[at + 1] = pairs[2 * low + 1]!;
    target[at + 2] = pairs[2 * high]!;
    target[at + 3] = pairs[2 * high + 1]!;
    target[at + 4] = pairs[2 * last]!;
  }
}

/** Writes the bytes of a text into a buffer, whose length is a multiple of 4 and which has room for all groups. */
export function base85decode(text: string, buffer: ArrayBuffer, offset: number): void {
  const words = new DataView(buffer);
  const digit = (i: number) => {
    const code = text.charCodeAt(i);
    return (code === 40 ? 60 : code === 41 ? 62 : code) - 42;
  };
  for (let i = 0, place = offset; i + 4 < text.length; i += 5, place += 4) {
    const high = digit(i + 4) * 85 + digit(i + 3);
    words.setUint32(place, ((high * 85 + digit(i + 2)) * 85 + digit(i + 1)) * 85 + digit(i), true);
  }
}
