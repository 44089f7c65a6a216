import { expect, test } from "vitest";
import { type Bytes, pack, unpack } from "./wire.ts";

test("a message comes back with its bytes in place", async () => {
  const kept: Bytes[] = [];
  const message = { id: 1, args: ["a", new Uint8Array([1, 2]), { deep: [null, { data: new Uint8Array([3]) }] }] };
  const text = pack(message, (bytes) => String(kept.push(bytes) - 1));
  expect(await unpack(text, (name) => kept[Number(name)])).toEqual(message);
});
