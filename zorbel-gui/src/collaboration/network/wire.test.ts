/*
 * Checks that values survive the whole way from encoding through frames and back, and that
 * messages too long or malformed throw instead of being taken.
 */
import { expect, test } from "vitest";
import { decode, encode, Frames, framesOf, LONGEST_MESSAGE } from "./wire.ts";

const send = (value: unknown): unknown => {
  const frames = new Frames();
  let message: Uint8Array | null = null;
  for (const frame of framesOf(encode(value))) {
    // Only the last frame may yield the message, so none may follow once it is there.
    expect(message).toBeNull();
    message = frames.add(frame);
  }
  return decode(message!);
};

test("values arrive as they were", () => {
  // Cut into four frames. `subarray(1)` begins inside its buffer, so a copy that ignored the
  // offset would differ.
  const large = Uint8Array.from({ length: 700_001 }, (_, index) => index % 251);
  expect(Buffer.compare(send(large.subarray(1)) as Uint8Array, large.subarray(1))).toBe(0);
  const value = {
    type: "asset-event",
    text: "Ein Bild für \u{1F99D}\n\0",
    files: [new Uint8Array([1, 2, 3]), null, large.subarray(1, 6)],
    sound: { channels: [new Float32Array([0.5, -1, 0]), new Float32Array(0)] },
    list: [1, 2, 3],
  };
  expect(send(value)).toEqual(value);
  expect(send(null)).toBeNull();
});

test("what nobody could hold is refused before it goes, and before it has come", () => {
  expect(() => [...framesOf(new Uint8Array(LONGEST_MESSAGE + 1))]).toThrow("too long");
  const frames = new Frames();
  // Its first byte is 0, so the message goes on. Four add up to four bytes below the limit; the
  // fifth exceeds it.
  const endless = new Uint8Array(LONGEST_MESSAGE / 4);
  expect(() => {
    for (let part = 0; part < 5; part++) frames.add(endless);
  }).toThrow("too long");
  expect(() => decode(new Uint8Array([0, 0, 0, 2, 91, 93]))).toThrow();

  // The same bytes again and again.
  const head = `${JSON.stringify(Array.from({ length: 100 }, (_, i) => [0, i % 2 ? -40 : 40]))}\n[]`;
  // The 44 spare bytes hold the first list of 40 after up to 3 of alignment, so it is the -40 that
  // throws.
  const message = new Uint8Array(4 + head.length + 44);
  new DataView(message.buffer).setUint32(0, head.length);
  new TextEncoder().encodeInto(head, message.subarray(4));
  expect(() => decode(message)).toThrow("longer than its message");
});
