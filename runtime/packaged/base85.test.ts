import { expect, test } from "vitest";
import { base85decode, base85encode } from "./base85.ts";

function encode(bytes: Uint8Array): string {
  const padded = new Uint8Array(Math.ceil(bytes.length / 4) * 4);
  padded.set(bytes);
  const codes = new Uint8Array((padded.length / 4) * 5);
  base85encode(padded, codes, 0);
  return new TextDecoder().decode(codes);
}

test("any bytes come back, and their text can stand in a page", () => {
  expect(encode(new TextEncoder().encode("abc"))).toBe("QS]4*");
  for (const length of [0, 1, 4, 70_001]) {
    const bytes = Uint8Array.from({ length }, (_, i) => (i * i * 31 + (i >> 8)) % 256);
    const text = encode(bytes);
    expect(text).not.toMatch(/[<>&"'\s]/);
    const buffer = new ArrayBuffer(Math.ceil(length / 4) * 4);
    base85decode(text, buffer, 0);
    expect(new Uint8Array(buffer, 0, length)).toEqual(bytes);
  }
});
