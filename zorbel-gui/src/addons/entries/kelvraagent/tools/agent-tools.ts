/*
 * Gathers what can be done with the open project in one class and runs its methods by name for
 * models. A call by name goes through executeAgentTool, which accepts only tools with a schema,
 * checks their arguments, lays these out as the method expects and calls it. Tools that change the
 * project wait in one queue shared by the whole module, while the others start at once. The
 * remaining methods serve the agent's own window and are called directly, so they pass neither the
 * checks nor the queue.
 */
import { readList } from "#runtime/model/blocks.ts";
import type { Mutation } from "#runtime/model/records.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../../../lib/addon-hooks.ts";
import { type BlockQuery, getBlockHelp, searchBlocks } from "../blocks/help.ts";
import { AllBlockInfo, BlockSearchAliases } from "../blocks/labels.ts";
import {
  type EditResult,
  editFailure,
  insertScriptFromUcf,
  readBlockRangeAsUcf,
  readScriptAsUcf,
  replaceBlockRangeWithUcf,
  replaceScriptWithUcf,
} from "../edit/scripts.ts";
import { getZorbelGuide } from "../guide/topics.ts";
import { ExtensionTools } from "./extensions.ts";
import { lowered, scriptsText, type ToolResult } from "./project-files.ts";
import { agentToolSchemas } from "./schemas.ts";

/**
 * The conditions are joined by "and"; those left out do not narrow the search.
 */
interface BlockFilter {
  targetId?: string;
  opcode?: string;
  keyword?: string;
  scriptId?: string;
  limit?: number;
}

/** Everything that a model, or a program beside the editor, can do with the open project. */
export class AgentTools extends ExtensionTools {
  static readonly AllBlockInfo = AllBlockInfo;
  static readonly BlockSearchAliases = BlockSearchAliases;

  constructor(vm: VirtualMachine) {
    super(vm);
    // Comes after super, which has to set up the instance before its methods can work on the
    // project.
    this.repairListValues();
  }

  getZorbelGuide(topic?: unknown): ToolResult {
    return getZorbelGuide(topic);
  }

  searchBlocks(given: BlockQuery | string): ToolResult {
    return searchBlocks(this.knowledge, typeof given === "string" ? { query: given } : given);
  }

  getBlockHelp(opcode: unknown): ToolResult {
    return getBlockHelp(this.knowledge, opcode);
  }

  // ---- for the agent's own window; models have no tools for these ----

  listTargets() {
    return this.targets.map((target) => ({
      ...target.toListEntry(),
      originalTargetId: target.originalTargetId,
      isEditingTarget: target === this.vm.editingTarget,
      currentCostumeIndex: target.currentCostume,
    }));
  }

  /** Blocks by opcode, script and words, over one target or all. */
  findBlocks({ keyword, limit = 50, opcode, scriptId, targetId }: BlockFilter = {}) {
    // Without a keyword the list of words is empty, and every() on an empty list is true, so all
    // blocks pass that test.
    const words = lowered(keyword).split(/\s+/).filter(Boolean);
    const targets = targetId ? this.targets.filter(({ id }) => id === targetId) : this.targets;
    const found = targets.flatMap((target) =>
      Object.values(target.blocks._blocks).flatMap((block) => {
        // A script is known by the id of its topmost block, so scriptId is compared with that and
        // not with the block's own id.
        const topLevelScriptId = target.blocks.getTopLevelScript(block.id);
        if ((opcode && block.opcode !== opcode) || (scriptId && topLevelScriptId !== scriptId)) return [];
        const values = Object.values(block.fields).map(({ value }) => String(value));
        const text = AllBlockInfo[block.opcode] ?? block.opcode;
        const aliases = BlockSearchAliases[block.opcode] ?? [];
        const { argumentdefaults, argumentnames, proccode } = block.mutation ?? ({} as Mutation);
        // The label, the aliases, the field values and a custom block's texts are searched as one
        // string. Values that are undefined join as empty text, so blocks without a mutation need
        // no case of their own.
        const parts = [block.opcode, text, ...aliases, ...values, proccode, argumentnames, argumentdefaults];
        const searched = parts.join(" ").toLowerCase();
        // Each word may match anywhere and in any order, also within a longer word: "sec wait"
        // finds a text with "wait" and "seconds".
        if (!words.every((word) => searched.includes(word))) return [];
        const { id: blockId, next: nextId, parent: parentId, topLevel: isTopLevel } = block;
        const place = {
          targetId: target.id,
          targetName: target.getName(),
          topLevelScriptId,
          parentId,
          nextId,
          isTopLevel,
        };
        // Keyed by the name that each field holds itself, not by its key in the block's record.
        const fields = Object.fromEntries(Object.values(block.fields).map(({ name, value }) => [name, value]));
        return [{ blockId, opcode: block.opcode, ...place, fields, text }];
      }),
    );
    // Cut only after all targets were searched. A limit of 0 or less still gives one block.
    return found.slice(0, Math.max(1, limit));
  }

  /** The custom blocks that a target defines. */
  getCustomBlocks(targetId?: string) {
    // A target that is not found gives an empty list, not an error. The flags further down are
    // compared as text, so that both true and "true" count.
    const blocks = Object.values(this.findTarget({ targetId })?.blocks._blocks ?? {});
    return blocks
      .filter(({ opcode }) => opcode === "procedures_prototype")
      .map(({ mutation = {} as Mutation, opcode }) => ({
        opcode,
        proccode: String(mutation.proccode ?? ""),
        argumentids: readList(mutation.argumentids),
        argumentnames: readList(mutation.argumentnames),
        argumentdefaults: readList(mutation.argumentdefaults),
        warp: String(mutation.warp) === "true",
        isreporter: String(mutation.isreporter) === "true",
        isglobal: String(mutation.isglobal) === "true",
      }));
  }

  getAllPrimitiveBlocks() {
    return Object.entries(AllBlockInfo).map(([opcode, text]) => ({ opcode, text }));
  }

  /** All scripts of a target, with the ids of their blocks. */
  getWorkspaceUCF(targetId?: string): string {
    const target = this.findTarget({ targetId });
    return target ? scriptsText(target) : "";
  }

  /** A block with all inside and below it. */
  getScriptUCF(scriptId: string, targetId?: string) {
    // A missing target is answered with a record that has found: false, so callers must look at
    // that before they use the text.
    const target = this.findTarget({ targetId });
    return target ? readScriptAsUcf(target, scriptId) : ({ found: false, error: "Target not found" } as const);
  }

  /**
   * No target is passed here or in the two replacing methods below; the ids of the blocks have to
   * be enough to find the place.
   */
  getBlocksRangeUCF(startId: string, endId: string): ReturnType<typeof readBlockRangeAsUcf> {
    return readBlockRangeAsUcf(this.vm, startId, endId);
  }

  replaceBlocksRangeByUCF(startId: string, endId: string, text: string): Promise<EditResult> {
    return replaceBlockRangeWithUcf(this.vm, startId, endId, text);
  }

  replaceScriptByUCF(scriptId: string, text: string): Promise<EditResult> {
    return replaceScriptWithUcf(this.vm, scriptId, text);
  }

  /** The text says where the script goes; another place is not used. */
  async generateCodeFromUCF(text: string, targetId?: string, x?: number, y?: number) {
    const target = this.findTarget({ targetId });
    // Failures come back as a record like that of any other edit, so callers need only one way to
    // handle them.
    if (!target) return editFailure("Target not found", "resolve_target");
    const result = await insertScriptFromUcf(this.vm, target, text);
    // Tells a caller who gave x or y that they had no effect. A position of 0 counts as given,
    // since only undefined is tested.
    return { ...result, ignoredPosition: x !== undefined || y !== undefined };
  }

  cleanUpBlocks(targetId?: string): boolean {
    const workspace = AddonHooks.blocklyWorkspace;
    // False means that nothing was tidied, either because no workspace is open or because the
    // target does not exist.
    if (!workspace || !this.findTarget({ targetId })) return false;
    workspace.cleanUp();
    return true;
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
export const mutatingTools: ReadonlySet<string> = new Set([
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
/**
 * The end of the queue. It belongs to the module, so calls through different AgentTools instances
 * wait for each other too.
 */
let toolMutationChain: Promise<unknown> = Promise.resolve();

/**
 * Also decides what can be called by name: a method without a schema here is unknown to
 * executeAgentTool.
 */
const schemas = new Map(agentToolSchemas.map((tool) => [tool.function.name, tool.function.parameters]));
/**
 * These accept either of two arguments, which a list of required ones cannot express, so they are
 * checked separately.
 */
const needsName = new Set(["readVariable", "readListSlice", "searchList"]);
/**
 * 0 and false are not blank, so an index of 0 passes as given, while a text of spaces counts as
 * missing.
 */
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
  // Checked before the queue, so a call with missing arguments fails at once and does not wait for
  // running changes.
  const missing = (schema.required ?? []).filter((key) => isBlank(given[key]));
  if (missing.length) {
    throw new Error(`Tool ${name} requires argument(s): ${missing.join(", ")}. Received: ${JSON.stringify(given)}`);
  }
  if (needsName.has(name) && isBlank(given.name) && isBlank(given.variableId)) {
    throw new Error(`Tool ${name} requires either name or variableId. Received: ${JSON.stringify(given)}`);
  }
  // readFile with only a path gets [path, undefined, undefined], getProjectOverview gets nothing,
  // and a tool without an entry gets the whole record as its one argument.
  const values = ownArguments[name]?.map((key) => given[key]) ?? [given];
  // Being async, this turns an error that a tool throws directly into a rejection. apply keeps the
  // instance as this, which the methods need.
  const run = async () => (tools[name as keyof AgentTools] as Method).apply(tools, values);
  // Reading tools do not wait, so one that is called during a change may see the project before
  // that change is complete.
  if (!mutatingTools.has(name)) return run();
  // run starts when all earlier changes have settled. With two patches called at once, the second
  // begins only after the first has ended.
  const result = toolMutationChain.then(run);
  // The chain goes on with a copy that swallows the error, or one failed change would reject every
  // later one. The caller still gets the rejection through result.
  toolMutationChain = result.catch(() => {});
  return result;
}

/** For results that become JSON, which has no word for some numbers. Variables may well hold them. */
export const nameNumber = (_key: string, value: unknown): unknown =>
  typeof value === "number" && !Number.isFinite(value) ? String(value) : value;
