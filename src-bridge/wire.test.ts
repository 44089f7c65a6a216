import { expect, test } from "vitest";
import { pack, Unpacker } from "./wire.ts";

test("messages come back with their bytes in place", () => {
  const unpacker = new Unpacker();
  const messages = [
    { id: 1, args: ["a", new Uint8Array([1, 2]), { deep: [null, { data: new Uint8Array([3]) }] }] },
    { id: 2, args: [] },
    { id: 3, result: new Uint8Array([4]) },
  ];
  const received = messages.flatMap((message) => pack(message).map((frame) => unpacker.take(frame)));
  expect(received.filter(Boolean)).toEqual(messages);
});
