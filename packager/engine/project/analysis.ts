import { codeIn } from "#runtime/compiler/directives.ts";
import { isRecord, type More, type StoredProject } from "#runtime/serialise/stored.ts";
import type { LetterFile } from "#runtime/svg/letters.ts";

/** What the packager needs to know of a project. */
export interface ProjectAnalysis {
  stageVariables: { name: string; isCloud: boolean }[];
  stageComments: string[];
  usesMusic: boolean;
  usesSteamworks: boolean;
  /** Some drawing has text in it. */
  usesStageFonts: boolean;
  /** Its texts have letters that the main files of those fonts lack. The addresses hold the files. */
  letters: LetterFile[];
  /** Addresses of its own extensions. */
  extensions: string[];
  /** Code in its comments that is to run in place of blocks. */
  code: string[];
}

/** Of projects that nobody has looked into. */
export const unknownProject = (): ProjectAnalysis => ({
  stageVariables: [],
  stageComments: [],
  usesMusic: true,
  usesSteamworks: false,
  usesStageFonts: true,
  letters: [],
  extensions: [],
  code: [],
});

export function analyzeZb3Project(project: StoredProject): Omit<ProjectAnalysis, "letters" | "usesStageFonts"> {
  const [stage] = project.targets;
  if (!stage?.isStage) throw new Error("Project does not have stage");
  const used = new Set(project.extensions);
  return {
    stageVariables: Object.values(stage.variables ?? {}).map(([name, , isCloud]) => ({
      name,
      isCloud: Boolean(isCloud),
    })),
    stageComments: Object.values(stage.comments ?? {}).map(({ text }) => text),
    usesMusic: used.has("music"),
    usesSteamworks: used.has("steamworks"),
    extensions: Object.values(project.extensionURLs ?? {}),
    code: codeIn(project.targets.flatMap(({ comments = {} }) => Object.values(comments))),
  };
}

const oldMusic = ["drum:duration:elapsed:from:", "playDrum", "noteOn:duration:elapsed:from:"];

export function analyzeZb2Project(project: More): ProjectAnalysis {
  const variables = Array.isArray(project.variables) ? project.variables.filter(isRecord) : [];
  const text = JSON.stringify(project);
  return {
    ...unknownProject(),
    stageVariables: variables.map(({ isPersistent, name }) => ({ name: String(name), isCloud: Boolean(isPersistent) })),
    usesMusic: oldMusic.some((word) => text.includes(word)),
  };
}
