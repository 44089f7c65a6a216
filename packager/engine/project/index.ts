import { openFile, packedFilesOf, unpackFile } from "#runtime/serialise/index.ts";
import type { StoredProject } from "#runtime/serialise/stored.ts";
import { familiesIn, type LetterFile, lettersIn, loadLetters, setLetterFiles } from "#runtime/svg/index.ts";
import { letterFiles } from "#runtime/svg/letter-files.ts";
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

setLetterFiles(letterFiles);

/** What somebody says on the stage is written in it. */
const bubbleFont = new Set(["sans serif"]);

/** What it takes to show the texts of a project, in its drawings and beside its sprites. */
async function findFonts(archive: Uint8Array): Promise<Pick<ProjectAnalysis, "letters" | "usesStageFonts">> {
  const letters = new Map<string, LetterFile>();
  let usesStageFonts = false;
  for (const [name, file] of await packedFilesOf(archive)) {
    const isDrawing = name.endsWith(".svg");
    if (!isDrawing && !name.endsWith("project.json")) continue;
    const text = new TextDecoder().decode(await unpackFile(file));
    if (isDrawing && !text.includes("font-family")) continue;
    usesStageFonts ||= isDrawing;
    const families = isDrawing ? familiesIn(text) : bubbleFont;
    await loadLetters(text, families);
    for (const { address, family, range } of lettersIn(text, families)) {
      letters.set(family + range, { address, family, range });
    }
  }
  return { letters: [...letters.values()], usesStageFonts };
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
      analysis = { ...analyzeZb3Project(project), letters: [], usesStageFonts: true };
      return json;
    },
  });
  // Says why packages could not open it either.
  if (type === "zb") await openFile(arrayBuffer, "project");
  if (type === "zb3") Object.assign(analysis, await findFonts(arrayBuffer));
  return { title, type: type === "zb3" ? "zb3" : "blob", arrayBuffer, analysis, judgedCode: [] };
}
