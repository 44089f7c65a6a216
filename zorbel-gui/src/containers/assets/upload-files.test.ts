/*
 * Checks placeOf against short made-up file beginnings, and checks that importFiles gives up the
 * rest of a batch once another project has been loaded.
 */
import { expect, test, vi } from "vitest";
import { importFiles } from "../../lib/uploads/import-files.ts";
import { createTestStore } from "../../testing/store.ts";
import { placeOf } from "./upload-files.ts";

// Each row gives the first bytes, the stated type, the list and the expected place. An archive
// marked "image/png" still counts as a sprite.
test.each([
  ["\x89PNG", "image/png", "sound", "costume"],
  ["\x89PNG", "", "backdrop", "backdrop"],
  ["\xff\xfe<\0s\0v\0g\0>\0", "image/svg+xml", "sprite", "sprite"],
  ["PK\x03\x04", "image/png", "costume", "sprite"],
  ["wOF2", "", "sound", "font"],
  ["ID3", "audio/mpeg", "backdrop", "sound"],
  ["....ftypM4A", "audio/mp4", "costume", "sound"],
  ["%PDF", "application/pdf", "costume", "costume"],
  ["", "", "sprite", "sprite"],
] as const)("%j of the type %j, given to a list of the kind %s, belongs to: %s", (start, type, kind, place) => {
  // Latin-1 makes one byte of each character, so "\xff\xfe" stays the two bytes FF FE; UTF-8 would
  // make four of them.
  expect(placeOf({ data: new Uint8Array(Buffer.from(start, "latin1")), type }, kind)).toBe(place);
});

test("files that are still being read when another project is opened stay out of it", async () => {
  const store = createTestStore();
  const slow = new File(["2"], "two.svg");
  slow.arrayBuffer = async () => {
    await store.getState().zorbelGui.vm.loadProject({});
    return new ArrayBuffer(1);
  };
  // Only "one" arrives: reading "two" loads the other project, and "three" comes after it.
  const importFile = vi.fn(async () => {});
  await importFiles([new File(["1"], "one.svg"), slow, new File(["3"], "three.svg")], store, importFile);
  expect(importFile.mock.calls).toEqual([[expect.objectContaining({ name: "one" })]]);
  expect(store.getState().zorbelGui.alerts.alertsList).toEqual([]);
});
