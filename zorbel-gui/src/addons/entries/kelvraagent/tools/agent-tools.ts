import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../../../lib/addon-hooks.ts";
import { getBlockHelp, searchBlocks } from "../blocks/help.ts";
import { AllBlockInfo, BlockSearchAliases } from "../blocks/labels.ts";
import {
  type EditResult,
  insertScriptFromUcf,
  readBlockRangeAsUcf,
  replaceBlockRangeWithUcf,
  replaceScriptWithUcf,
} from "../edit/scripts.ts";
import { getZorbelGuide } from "../guide/topics.ts";
import { ExtensionTools } from "./extensions.ts";
import { _buildTargetVirtualFile, type ToolResult } from "./project-files.ts";
import { agentToolSchemas } from "./schemas.ts";

/** Everything that a model, or a program beside the editor, can do with the open project. */
export class AgentTools extends ExtensionTools {
  static readonly AllBlockInfo = AllBlockInfo;
  static readonly BlockSearchAliases = BlockSearchAliases;

  constructor(vm: VirtualMachine) {
    super(vm);
    this.repairListValues();
  }

  getZorbelGuide(topic?: unknown): ToolResult {
    return getZorbelGuide(topic);
  }

  searchBlocks(given: Record<string, unknown>): ToolResult {
    return searchBlocks(this.knowledge, given);
  }

  getBlockHelp(opcode: unknown): ToolResult {
    return getBlockHelp(this.knowledge, opcode);
  }

  // ---- for the agent's own window; models have no tools for these ----

  /** All scripts of a target, with the ids of their blocks. */
  getWorkspaceUCF(targetId?: string): string {
    const target = this.findTarget({ targetId });
    return target ? _buildTargetVirtualFile(target, "").replace(/^\/\*[\s\S]*?\*\/\n?/, "") : "";
  }

  getBlocksRangeUCF(startId: string, endId: string): ReturnType<typeof readBlockRangeAsUcf> {
    return readBlockRangeAsUcf(this.vm, startId, endId);
  }

  replaceBlocksRangeByUCF(startId: string, endId: string, text: string): Promise<EditResult> {
    return replaceBlockRangeWithUcf(this.vm, startId, endId, text);
  }

  replaceScriptByUCF(scriptId: string, text: string): Promise<EditResult> {
    return replaceScriptWithUcf(this.vm, scriptId, text);
  }

  async generateCodeFromUCF(text: string, targetId?: string): Promise<EditResult> {
    const target = this.findTarget({ targetId });
    if (!target) return { success: false, error: "Target not found", stage: "resolve_target" };
    return insertScriptFromUcf(this.vm, target, text);
  }

  cleanUpBlocks(): boolean {
    AddonHooks.blocklyWorkspace?.cleanUp();
    return AddonHooks.blocklyWorkspace !== null;
  }
}

/** What some tools take one by one; the others get the whole record. */
const ownArguments: Readonly<Record<string, readonly string[]>> = {
  readFile: ["path", "startLine", "endLine"],
  getBlockHelp: ["opcode"],
  getZorbelGuide: ["topic"],
  applyPatch: ["patch"],
  getDiagnostics: ["path"],
  getProjectOverview: [],
  listFiles: [],
};

/** They change the project, so one waits for the other, whoever calls them. */
const mutatingTools = new Set([
  "applyPatch",
  "createSpriteWithSvg",
  "updateSpriteProperties",
  "addCostumeWithSvg",
  "batchAddCostumesWithSvg",
  "deleteCostume",
  "batchDeleteCostumes",
  "reorderCostume",
  "setCostumeOrder",
  "deleteSprite",
  "installExtension",
]);
let toolMutationChain: Promise<unknown> = Promise.resolve();

const schemas = new Map(agentToolSchemas.map((tool) => [tool.function.name, tool.function.parameters]));
const needsName = new Set(["readVariable", "readListSlice", "searchList"]);
const isBlank = (value: unknown): boolean =>
  value === undefined || value === null || (typeof value === "string" && value.trim() === "");

type Method = (...values: unknown[]) => unknown;

/** Runs a tool. Rejects for a call that cannot be one; the tools themselves answer with a record. */
export async function executeAgentTool(
  tools: AgentTools | null | undefined,
  name: string,
  given: Record<string, unknown>,
): Promise<unknown> {
  const schema = schemas.get(name);
  if (!tools || !schema) throw new Error(`Tool ${name} not found`);
  const missing = (schema.required ?? []).filter((key) => isBlank(given[key]));
  if (missing.length) {
    throw new Error(`Tool ${name} requires argument(s): ${missing.join(", ")}. Received: ${JSON.stringify(given)}`);
  }
  if (needsName.has(name) && isBlank(given.name) && isBlank(given.variableId)) {
    throw new Error(`Tool ${name} requires either name or variableId. Received: ${JSON.stringify(given)}`);
  }
  const values = ownArguments[name]?.map((key) => given[key]) ?? [given];
  const run = async () => (tools[name as keyof AgentTools] as Method).apply(tools, values);
  if (!mutatingTools.has(name)) return run();
  const result = toolMutationChain.then(run);
  toolMutationChain = result.catch(() => {});
  return result;
}
