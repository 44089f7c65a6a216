import { randomBytes } from "node:crypto";
import fs from "node:fs/promises";
import path from "node:path";
import { dataFolder } from "./paths.ts";

/** One note for each temporary file that is being written, by which those of a killed program are found again. */
const notes = path.join(dataFolder, "unfinished");
const ownNotes = new Set<string>();

/** A random part, so that the name is taken by nothing else, and none of the user's files looks like it. */
export const temporaryName = (name: string): string => `.${name}.${randomBytes(6).toString("hex")}.tmp`;
const isTemporary = (file: string): boolean => /^\..*\.[0-9a-f]{12}\.tmp$/s.test(path.basename(file));

/** Resolves to a function for the time when the file is finished or gone. */
export async function noteTemporary(file: string): Promise<() => Promise<void>> {
  const note = randomBytes(8).toString("hex");
  ownNotes.add(note);
  await fs.mkdir(notes, { recursive: true }).catch(() => {});
  await fs.writeFile(path.join(notes, note), file).catch(() => {});
  return async () => {
    await fs.rm(path.join(notes, note), { force: true }).catch(() => {});
    ownNotes.delete(note);
  };
}

/** Removes what killed programs left behind, in one folder or wherever it is. */
export async function removeUnfinished(folder?: string): Promise<void> {
  for (const note of await fs.readdir(notes).catch(() => [])) {
    if (ownNotes.has(note)) continue;
    const file = await fs.readFile(path.join(notes, note), "utf8").catch(() => "");
    if (folder !== undefined && path.dirname(file) !== folder) continue;
    try {
      if (isTemporary(file)) {
        // The disk may come back another time.
        await fs.access(path.dirname(file));
        await fs.rm(file, { force: true });
      }
      await fs.rm(path.join(notes, note), { force: true });
    } catch {
      // Tried again at the next start.
    }
  }
}
