import { openFile, packedFilesOf, unpackFile } from "#runtime/serialise/index.ts";
import type { StoredProject } from "#runtime/serialise/stored.ts";
import { analyzeZb2Project, analyzeZb3Project, type ProjectAnalysis, unknownProject } from "./analysis.ts";
import { downloadProjectFromBuffer, type OnProgress } from "./download-project.ts";
import { markCloudVariables, optimizeProjectJson } from "./optimize.ts";

export type { ProjectAnalysis } from "./analysis.ts";

/** A project that is ready to be packaged. */
export interface LoadedProject {
  title: string;
  /** "blob" is any file that is no archive of the current kind. */
  type: "zb3" | "blob";
  arrayBuffer: Uint8Array;
  analysis: ProjectAnalysis;
  judgedCode: JudgedCode;
}

/** Code in the project's comments that the user was asked about, and whether it may run. */
export type JudgedCode = readonly (readonly [code: string, isAllowed: boolean])[];

/** Whether some drawing has text, which takes the stage fonts to show. */
async function hasTextInDrawings(archive: Uint8Array): Promise<boolean> {
  for (const [name, file] of await packedFilesOf(archive)) {
    if (!name.endsWith(".svg")) continue;
    if (new TextDecoder().decode(await unpackFile(file)).includes("font-family")) return true;
  }
  return false;
}

/** Makes a project's file small, complete and fit for others, and finds out what packaging it takes. */
export async function downloadProject(
  data: Uint8Array | ArrayBuffer,
  onProgress: OnProgress = () => {},
  signal?: AbortSignal,
): Promise<LoadedProject> {
  let analysis = unknownProject();
  const { arrayBuffer, title, type } = await downloadProjectFromBuffer(data, {
    onProgress,
    signal,
    processJSON(kind, json) {
      if (kind === "zb2") {
        analysis = analyzeZb2Project(json);
        return undefined;
      }
      const project = json as unknown as StoredProject;
      markCloudVariables(project);
      optimizeProjectJson(project);
      analysis = { ...analyzeZb3Project(project), usesStageFonts: true };
      return json;
    },
  });
  // Says why packages could not open it either.
  if (type === "zb") await openFile(arrayBuffer, "project");
  if (type === "zb3") analysis.usesStageFonts = await hasTextInDrawings(arrayBuffer);
  return { title, type: type === "zb3" ? "zb3" : "blob", arrayBuffer, analysis, judgedCode: [] };
}
