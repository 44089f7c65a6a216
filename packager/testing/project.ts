/*
 * Builds a project file in memory: the record made from the sources is changed, written as JSON
 * and packed with its files into one array of bytes.
 */
import { joinPieces, packArchive } from "#runtime/serialise/index.ts";
import { buildProject, drawingId, type SpriteSource } from "#runtime/testing/build.ts";

export const drawing =
  '<svg xmlns="http://www.w3.org/2000/svg" width="60" height="40"><rect width="60" height="40" fill="#e64c4c"/></svg>';

const encode = (text: string): Uint8Array => new TextEncoder().encode(text);

/** A project's file. `change` may add to its record. */
export async function projectFile(
  sources: Record<string, SpriteSource>,
  change: (json: any) => void = () => {},
  files: Record<string, string | Uint8Array> = { [`${drawingId}.svg`]: drawing },
): Promise<Uint8Array> {
  const json = buildProject(sources);
  // The return value is ignored, so `change` must alter the record it gets.
  change(json);
  // `files` is spread last: a "project.json" in it would replace the built one.
  const entries = Object.entries({ "project.json": JSON.stringify(json), ...files }).map(
    ([name, content]) => [name, typeof content === "string" ? encode(content) : content] as const,
  );
  return joinPieces(await packArchive(entries));
}
