/** The name of a drawing's encoding, null for UTF-8 and for what is no text. */
function encodingOf(bytes: Uint8Array): string | null {
  // With or without a byte order mark, the first letter of markup says how letters are stored.
  const start = [...bytes.subarray(0, 4)].map((byte) => byte.toString(16).padStart(2, "0")).join("");
  if (/^(?:fffe)?3c00/.test(start)) return "utf-16le";
  if (/^(?:feff)?003c/.test(start)) return "utf-16be";
  const head = String.fromCharCode(...bytes.subarray(0, 200));
  const declared = /^\s*<\?xml\s[^>]*\bencoding\s*=\s*["']([\w-]+)["']/.exec(head)?.[1]?.toLowerCase();
  return !declared || declared.startsWith("utf") ? null : declared;
}

/** Drawings of older programs are stored in UTF-16 or in the letters of one region; everything else stays as it is. */
export function asUtf8<Bytes extends Uint8Array>(bytes: Bytes): Bytes | Uint8Array<ArrayBuffer> {
  const encoding = encodingOf(bytes);
  if (!encoding) return bytes;
  try {
    return new TextEncoder().encode(new TextDecoder(encoding).decode(bytes));
  } catch {
    // Nobody knows an encoding of this name.
    return bytes;
  }
}
