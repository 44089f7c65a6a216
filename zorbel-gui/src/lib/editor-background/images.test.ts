/*
 * Checks on tiny files built byte by byte which ones count as moving, and at which size a picture
 * is kept.
 */
import { expect, it } from "vitest";
import { isAnimatedImageFile } from "./animated-image.ts";
import { backgroundImageSize } from "./prepare-image.ts";

const bytes = (...parts: (string | number[])[]) =>
  Uint8Array.from(parts.flatMap((part) => (typeof part === "string" ? [...part].map((c) => c.charCodeAt(0)) : part)));
/**
 * Length, type, four bytes of data, four of checksum. The length is only declared: 99 with four
 * bytes behind it points past the end, which makes the PNG that is cut off.
 */
const chunk = (type: string, length = 4) => bytes([0, 0, 0, length], type, [0, 0, 0, 0], [0, 0, 0, 0]);
const png = (...chunks: Uint8Array[]) => bytes([137], "PNG", [13, 10, 26, 10], ...chunks.map((part) => [...part]));

// In a GIF a comma is the byte that opens an image, so two commas make two frames. The last row
// shows that the type decides before the content does.
it.each<[string, string, Uint8Array, boolean]>([
  ["a PNG with an animation", "image/png", png(chunk("IHDR"), chunk("acTL"), chunk("IEND")), true],
  ["a PNG with an animation after its end", "image/png", png(chunk("IEND"), chunk("acTL")), false],
  ["a PNG that is cut off", "image/png", png(chunk("IHDR", 99), chunk("acTL")), false],
  ["a GIF with two frames", "image/gif", bytes("GIF89a,..,"), true],
  ["a GIF with one frame", "image/gif", bytes("GIF89a,.."), false],
  ["a WebP with frames", "image/webp", bytes("RIFF....WEBPVP8XANMF"), true],
  ["a still WebP", "image/webp", bytes("RIFF....WEBPVP8 ...."), false],
  ["a file that only says so", "image/apng", bytes(""), true],
  ["a photo", "image/jpeg", bytes("GIF89a,..,"), false],
])("tells whether %s moves", async (_name, type, content, isAnimated) => {
  expect(await isAnimatedImageFile(new Blob([content as BlobPart], { type }))).toBe(isAnimated);
});

it("keeps the proportions of large pictures and the size of small ones", () => {
  const sizes = [
    [4000, 3000],
    [100, 50],
    [1, 5000],
  ].map(([width, height]) => Object.values(backgroundImageSize(width, height)));
  // 4000 gives the scale 0.48, so 3000 becomes 1440. For 1 by 5000 it is 0.384, and the width
  // would round to 0 without the lower limit of 1.
  expect(sizes).toEqual([
    [1920, 1440],
    [100, 50],
    [1, 1920],
  ]);
});
