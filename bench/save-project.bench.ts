import { randomFillSync } from "node:crypto";
import { closeSync, fsyncSync, openSync, rmSync, writeSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { joinPieces, packArchive } from "#runtime/serialise/index.ts";
import { compare } from "./run.ts";

const megabyte = 1 << 20;

/** 100 MB as large projects have them: mostly pictures, and a quarter sounds. */
function projectFiles(): [string, Uint8Array][] {
  const assets = Array.from({ length: 100 }, (_, i): [string, Uint8Array] => [
    `${i}.${i % 4 ? "png" : "wav"}`,
    randomFillSync(new Uint8Array(megabyte)),
  ]);
  return [["project.json", new TextEncoder().encode("{}")], ...assets];
}

export default async () => {
  const files = projectFiles();
  const archive = joinPieces(await packArchive(files));
  const file = path.join(tmpdir(), `save-project-${process.pid}`);
  try {
    await compare("saving a project of 100 MB", {
      ours: async () => joinPieces(await packArchive(files)),
      reference: () => {
        const handle = openSync(file, "w");
        writeSync(handle, archive);
        fsyncSync(handle);
        closeSync(handle);
      },
      goal: 3,
      rounds: 5,
    });
  } finally {
    rmSync(file, { force: true });
  }
};
