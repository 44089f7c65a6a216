/** The SHA-256 of the bytes as 64 hexadecimal digits. */
export async function sha256Hex(data: Uint8Array): Promise<string> {
  // Pages that were not loaded over a safe connection have no digests of their own.
  const digest = globalThis.crypto?.subtle
    ? new Uint8Array(await crypto.subtle.digest("SHA-256", data as Uint8Array<ArrayBuffer>))
    : (await import("./sha256.ts")).sha256(data);
  return [...digest].map((byte) => byte.toString(16).padStart(2, "0")).join("");
}
