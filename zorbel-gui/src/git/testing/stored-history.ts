import { packFiles, unpackFile } from "#runtime/serialise/pack.ts";
import { toBytes, toText } from "../objects/bytes.ts";
import { embedGitInProject } from "../repository.ts";

/** The open project's history as a save writes it, or null when it has none. */
export async function storedHistory(): Promise<string | null> {
  const files = await embedGitInProject(packFiles([["project.json", toBytes("{}")]]));
  const project = JSON.parse(toText(await unpackFile(files[0]![1])));
  return project.meta ? JSON.stringify(project.meta.platform.git) : null;
}
