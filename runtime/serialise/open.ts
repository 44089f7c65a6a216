/*
 * Turns text, bytes or a record that is already parsed into a checked project or sprite.
 * `openFile` first has `openData` sort out the container, which gives the JSON and, for an
 * archive, the archive too. It then converts an old record to the current form and hands the
 * result to `validateProject`, whose callback settles the promise. Failures on the way become
 * errors with sentences that a user can read, and most keep the first error as their cause.
 */
import { pause } from "../util/steps.ts";
import { type Archive, isArchive, mainFileOf, openArchive } from "./archive.ts";
import { TooLargeError } from "./bounds.ts";
import { convertOldProject, convertOldSprite } from "./old/project.ts";
import { parseJson, validateProject } from "./repair.ts";
import { isRecord, type More, type StoredProject, type StoredTarget } from "./stored.ts";

export interface OpenedFile {
  json: StoredProject | StoredTarget;
  /**
   * Null when the JSON came by itself, as text, as plain bytes or as a record.
   */
  archive: Archive | null;
  /** Generation of the file: 2 or 3. */
  version: number;
}

/** The binary store of the oldest files begins with a word, "V" and two digits. */
export const isFirstGeneration = (data: Uint8Array): boolean =>
  /^[A-Za-z]{3,12}V\d\d/.test(String.fromCharCode(...data.subarray(0, 16)));

const decode = (data: Uint8Array): string => new TextDecoder().decode(data);

async function openData(data: unknown): Promise<{ json: unknown; archive: Archive | null }> {
  if (typeof data === "string") return { json: parse(data), archive: null };
  // A view may cover only part of its buffer, so its offset and length go along; without them,
  // neighbouring bytes would be read too.
  const bytes =
    data instanceof Uint8Array
      ? data
      : data instanceof ArrayBuffer
        ? new Uint8Array(data)
        : ArrayBuffer.isView(data)
          ? new Uint8Array(data.buffer, data.byteOffset, data.byteLength)
          : null;
  if (!bytes) return { json: data, archive: null };
  if (bytes.length === 0) throw new Error("This file is empty.");
  // This stands before the attempt to parse, which would otherwise report only that the file holds
  // no project.
  if (isFirstGeneration(bytes)) {
    throw new Error(
      "This file is in the oldest project format (.zb), which cannot be opened here. " +
        "Save it in a newer format first, with the program that made it.",
    );
  }
  if (!isArchive(bytes)) return { json: parse(decode(bytes)), archive: null };
  const archive = await openArchive(bytes).catch((error) => {
    // Passed on as it is, since a file that is too large is not a damaged one.
    if (error instanceof TooLargeError) throw error;
    throw new Error("This file is damaged.", { cause: error });
  });
  const main = mainFileOf(archive);
  if (!main) throw new Error("This file holds no project.");
  const text = await archive.readAround(main).catch((error) => {
    throw new Error("This file is damaged.", { cause: error });
  });
  await pause();
  return { json: parse(decode(text!)), archive };
}

function parse(text: string): unknown {
  try {
    return parseJson(text);
  } catch (error) {
    throw new Error("This file holds no project.", { cause: error });
  }
}

/** Old records bear `objName`; a current one always has a name or blocks as well. */
const isOld = (json: unknown): json is More =>
  isRecord(json) && "objName" in json && !("targets" in json) && !("name" in json) && !("blocks" in json);

/** Finds out what `data` is, brings it to the current form, repairs it and checks it. */
export async function openFile(data: unknown, wanted: "project" | "sprite"): Promise<OpenedFile> {
  const opened = await openData(data);
  await pause();
  const isSprite = wanted === "sprite";
  let { json } = opened;
  // Read before the conversion, which replaces `json` and with it the signs of an old record.
  const version = isOld(json) ? 2 : 3;
  if (isOld(json)) json = isSprite ? convertOldSprite(json) : convertOldProject(json);
  if (isSprite && isRecord(json) && "targets" in json) throw new Error("This file holds a project, not a sprite.");
  return new Promise((resolve, reject) => {
    validateProject(isSprite, json, (error, result) => {
      if (error) reject(new Error(`This is no ${wanted} that can be opened (${error.message}).`));
      else resolve({ json: result!, archive: opened.archive, version });
    });
  });
}
