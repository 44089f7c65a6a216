import type { Target } from "#runtime/model/target.ts";
import { buildProject, define, parameter, set } from "#runtime/testing/build.ts";
import { openProject } from "#runtime/testing/run.ts";
import { AgentTools, executeAgentTool } from "../tools/agent-tools.ts";

const project = buildProject({
  Cat: {
    scripts: [
      [["event_whenflagclicked"], set("score", 1), ["looks_say", { MESSAGE: "Hello" }]],
      [define("jump %n", ["height"]), ["motion_changeyby", { DY: parameter("height") }]],
      [
        ["event_whenkeypressed", { KEY_OPTION: "space" }],
        ["procedures_call", { code: "jump %n", arg0: 30 }],
      ],
    ],
    lists: { numbers: Array.from({ length: 50_000 }, (_, i) => i) },
  },
});

export let run: Awaited<ReturnType<typeof openProject>>;
export let tools: AgentTools;

/** Opens a project and hands it to new tools: for each test one whose cat greets, jumps and keeps a long list. */
export async function open(source = project): Promise<void> {
  run = await openProject(source);
  tools = new AgentTools(run.vm);
}

/** Calls a tool as a model does. */
export const call = (name: string, given: Record<string, unknown> = {}) =>
  executeAgentTool(tools, name, given) as Promise<any>;
export const read = async (path = "/sprites/Cat.js"): Promise<string> =>
  (await call("readFile", { path, startLine: 1 })).content;
export const patch = (...lines: string[]) =>
  call("applyPatch", { patch: ["*** Begin Patch", ...lines, "*** End Patch"].join("\n") });
export const cat = (): Target => run.vm.runtime.getSpriteTargetByName("Cat")!;
/** The path of the cat's costume. */
export async function pathOfDrawing(): Promise<string> {
  const files: { kind: string; path: string }[] = await call("listFiles");
  return files.find(({ kind, path }) => kind === "costume" && path.startsWith("/sprites/Cat/"))!.path;
}
