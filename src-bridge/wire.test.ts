/*
 * Checks that `unpack` restores what `pack` took out of a message, and refuses paths that the
 * message itself does not have.
 */
import { expect, test } from "vitest";
import { type Bytes, pack, unpack } from "./wire.ts";

test("a message comes back with its bytes in place", async () => {
  const kept: Bytes[] = [];
  const message = { id: 1, args: ["a", new Uint8Array([1, 2]), { deep: [null, { data: new Uint8Array([3]) }] }] };
  // `push` gives the new length, so the first array is named "0", its index in `kept`.
  const text = pack(message, (bytes) => String(kept.push(bytes) - 1));
  expect(await unpack(text, (name) => kept[Number(name)])).toEqual(message);
});

test.each([
  ["what all records inherit", ["__proto__", "folder"]],
  ["a class's members", ["constructor", "prototype", "folder"]],
  ["a place that is not there", ["args", 3]],
  ["no place", []],
])("bytes never get into %s", async (_name, path) => {
  const text = JSON.stringify({ rest: { args: [] }, bytes: [[path, "0"]] });
  await expect(unpack(text, () => new Uint8Array([1]))).rejects.toThrow("no place");
  // A fresh object would show `folder` if the bytes had reached `Object.prototype`.
  expect(({} as { folder?: unknown }).folder).toBeUndefined();
});
