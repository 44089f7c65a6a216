import { expect, test } from "vitest";
import { placeOf } from "./upload-files.ts";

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
  expect(placeOf({ data: new Uint8Array(Buffer.from(start, "latin1")), type }, kind)).toBe(place);
});
