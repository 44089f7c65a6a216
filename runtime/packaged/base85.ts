/**
 * Text that can stand in a page as it is: five characters for four bytes, least significant first, without "<", ">",
 * "&" and quotes.
 */
export function base85encode(bytes: Uint8Array): string {
  const groups = Math.ceil(bytes.length / 4);
  const padded = new Uint8Array(groups * 4);
  padded.set(bytes);
  const words = new DataView(padded.buffer);
  const codes = new Uint8Array(groups * 5);
  for (let i = 0; i < groups; i++) {
    let value = words.getUint32(i * 4, true);
    for (let k = 0; k < 5; k++) {
      const code = (value % 85) + 42;
      codes[i * 5 + k] = code === 60 ? 40 : code === 62 ? 41 : code;
      value = Math.floor(value / 85);
    }
  }
  return new TextDecoder().decode(codes);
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
