/*
 * Cuts archives into chunks and puts them together again, expecting the very bytes that
 * packArchive makes, and an error for a missing chunk or a changed bit.
 */
import { expect, test } from "vitest";
import { packArchive } from "#runtime/serialise/pack.ts";
import { ArrivingArchive, CHUNK_SIZE, chunksOf, packProject } from "./archive.ts";

test("an archive goes in equal chunks, however its pieces lie", () => {
  const lengths = (...pieces: number[]) =>
    [...chunksOf(pieces.map((length) => new Uint8Array(length)))].map((chunk) => chunk.length);
  expect(lengths(CHUNK_SIZE)).toEqual([CHUNK_SIZE]);
  expect(lengths(1, CHUNK_SIZE - 1, 1)).toEqual([CHUNK_SIZE, 1]);
  // The 5 bytes left of the first piece and the 2 of the second share the last chunk.
  expect(lengths(3 * CHUNK_SIZE + 5, 2)).toEqual([CHUNK_SIZE, CHUNK_SIZE, CHUNK_SIZE, 7]);
});

test("only a whole and unchanged archive is taken", async () => {
  // Bytes that hardly pack, so that there are several chunks.
  const noise = Uint8Array.from({ length: 100_000 }, (_, i) => Math.imul(i + 7, 0x9e3779b1) >>> 13);
  const files = { "project.json": new Uint8Array([123, 125]), "noise.png": noise };
  const { pieces, totalSize, checksum } = await packProject(files);
  const chunks = [...chunksOf(pieces)];
  const arrive = (arriving: Uint8Array[]) => {
    const archive = new ArrivingArchive(totalSize, checksum);
    for (const chunk of arriving) archive.add(chunk);
    return archive.finish();
  };
  // The files hold 100,002 bytes, below SMALL, so packProject passes false as well.
  const sent = await new Blob(await packArchive(Object.entries(files), false)).arrayBuffer();
  expect(Buffer.compare(await arrive(chunks), new Uint8Array(sent))).toBe(0);
  await expect(arrive(chunks.slice(0, 1))).rejects.toThrow(
    `Stream incomplete: received 65536 bytes, expected ${totalSize} bytes`,
  );
  // Flips one bit in a new array; the length stays right, so only the checksum can tell.
  chunks[1] = chunks[1]!.with(5, chunks[1]![5]! ^ 1);
  await expect(arrive(chunks)).rejects.toThrow(`Checksum mismatch: expected ${checksum}, got `);
});
