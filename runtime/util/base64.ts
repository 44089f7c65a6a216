/** Bytes as base64 text. */
export function toBase64(bytes: Uint8Array & { toBase64?(): string }): string {
  // Many times faster, where the engine has it.
  if (bytes.toBase64) return bytes.toBase64();
  // In pieces that fit the arguments of one call.
  const parts: string[] = [];
  for (let start = 0; start < bytes.length; start += 0x8000) {
    parts.push(String.fromCharCode(...bytes.subarray(start, start + 0x8000)));
  }
  return btoa(parts.join(""));
}

/** Throws when the text is none. */
export function fromBase64(text: string): Uint8Array {
  const { fromBase64: decode } = Uint8Array as { fromBase64?(text: string): Uint8Array };
  if (decode) return decode.call(Uint8Array, text);
  const binary = atob(text);
  const bytes = new Uint8Array(binary.length);
  for (let i = 0; i < binary.length; i++) bytes[i] = binary.charCodeAt(i);
  return bytes;
}
