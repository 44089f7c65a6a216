import { readList } from "#runtime/model/blocks.ts";
import type { BlockRecord } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { lookupUcfBlockInfo } from "../ucf/codec.ts";
import { stripBlockIdComments } from "../ucf/comments.ts";
import { type UcfReadOptions, ucfToBlocks } from "../ucf/read.ts";
import type { UcfBlock } from "../ucf/types.ts";
import { isTerminal } from "../ucf/validate.ts";
import { blocksToUcf } from "../ucf/write.ts";
import { FreePlaces } from "./free-place.ts";
import { changeScripts } from "./script-area.ts";

export type EditFailure = { success: false; error: string; stage: string };
export interface EditSuccess {
  success: true;
  targetId: string;
  /** Of the script that came. */
  insertedTopBlockId?: string;
  /** Of one that only went. */
  deletedScriptId?: string;
  /** All that came; of a script that went, its stack alone. */
  blockCount: number;
  syncMode: string;
}
export type EditResult = EditFailure | EditSuccess;

export const editFailure = (error: string, stage: string): EditFailure => ({ success: false, error, stage });

const messageOf = (error: unknown, otherwise: string): string => (error instanceof Error && error.message) || otherwise;

/** By what the runtime has worked out from the blocks, which it forgets with every change. */
const knownIds = new WeakMap<object, ReadonlyMap<string, readonly string[]>>();

/** Argument ids of the custom blocks of a target, so that definitions and calls go on fitting each other. */
export function argumentIdsOf(target: Target | null | undefined): ReadonlyMap<string, readonly string[]> {
  if (!target) return new Map();
  const { _blocks, _cache } = target.blocks;
  const ids = knownIds.get(_cache) ?? readArgumentIds(_blocks);
  knownIds.set(_cache, ids);
  return ids;
}

function readArgumentIds(blocks: Readonly<Record<string, BlockRecord>>): ReadonlyMap<string, readonly string[]> {
  const ids = { procedures_prototype: new Map<string, string[]>(), procedures_call: new Map<string, string[]>() };
  for (const id in blocks) {
    const { mutation, opcode } = blocks[id]!;
    if (opcode !== "procedures_prototype" && opcode !== "procedures_call") continue;
    const proccode = String(mutation?.proccode ?? "");
    if (!ids[opcode].has(proccode)) ids[opcode].set(proccode, readList(mutation?.argumentids).map(String));
  }
  // A definition decides; calls of add-on blocks have none.
  return new Map([...ids.procedures_call, ...ids.procedures_prototype]);
}

export const readScript = (text: string, options: UcfReadOptions = {}): UcfBlock[] =>
  ucfToBlocks(stripBlockIdComments(text), { isOneScript: true, includeComments: true, fillSlots: true, ...options });

/** The records of a script with all inside and below it, but for what reporters cover. */
export function scriptBlocks({ blocks: { _blocks } }: Target, top: string): UcfBlock[] {
  const found: UcfBlock[] = [];
  const seen = new Set<string>();
  const visit = (start: string | null) => {
    for (let id = start; id && _blocks[id] && !seen.has(id); id = _blocks[id]!.next) {
      seen.add(id);
      found.push(_blocks[id]!);
      for (const { block } of Object.values(_blocks[id]!.inputs)) visit(block);
    }
  };
  visit(top);
  return found;
}

/** Where a script stands, for the one that takes its place. */
export function placeOf({ blocks }: Target, scriptId: string): { x: number; y: number } {
  const { x = 50, y = 50 } = blocks.getBlock(scriptId) ?? {};
  return { x, y };
}

/** In foreign files several sprites may have the same ids. Then the one is meant whose scripts are shown. */
function holderOf(vm: VirtualMachine, id: string): Target | undefined {
  const holders = vm.runtime.targets.filter((target) => target.isOriginal && target.blocks.getBlock(id));
  return holders.find((target) => target === vm.editingTarget) ?? holders[0];
}

/** The target with a script, or the reason why an id names none. */
function holderOfScript(vm: VirtualMachine, scriptId: string): Target | EditFailure {
  const target = holderOf(vm, scriptId);
  if (!target) return editFailure("Script not found in runtime targets", "resolve_script_target");
  if (target.blocks.getTopLevelScript(scriptId) === scriptId) return target;
  return editFailure("Script not found or is not a top-level script", "resolve_script_boundaries");
}

/** A block with those below it, but nothing that they hold. */
export function stackFrom({ blocks }: Target, top: string | null): string[] {
  const ids = new Set<string>();
  // A damaged file may lead in circles.
  for (let id = top; id && !ids.has(id); id = blocks.getNextBlock(id)) ids.add(id);
  return [...ids];
}

/** The blocks of a stack from one block to another, or a reason why they are no range. */
function rangeIn(target: Target, startId: string, endId: string): string[] | "Invalid range order" {
  const chain = stackFrom(target, target.blocks.getTopLevelScript(startId));
  const [start, end] = [chain.indexOf(startId), chain.indexOf(endId)];
  return start < 0 || end < start ? "Invalid range order" : chain.slice(start, end + 1);
}

/** Some blocks of a stack as a text of their own, with all that they hold. Without an end, all below the first one too. */
function textOfBlocks(target: Target, startId: string, endId?: string): { blockCount: number; ucf: string } {
  const blocks = scriptBlocks(target, startId).map((block) => ({
    ...block,
    ...(block.id === startId && { topLevel: true, parent: null }),
    ...(block.id === endId && { next: null }),
  }));
  const ucf = blocksToUcf(blocks, { includeBlockIds: true, commentsByBlockId: commentsOf(target) });
  return { blockCount: blocks.length, ucf };
}

export function readScriptAsUcf(target: Target, scriptId: string) {
  const hat = target.blocks.getBlock(scriptId);
  if (!hat) return { found: false, error: "Script not found" } as const;
  const text = textOfBlocks(target, scriptId);
  return { found: true, scriptId, targetId: target.id, hatOpcode: hat.opcode, ...text } as const;
}

export function readBlockRangeAsUcf(vm: VirtualMachine, startBlockId: string, endBlockId: string) {
  const target = holderOf(vm, startBlockId);
  if (!target?.blocks.getBlock(endBlockId)) return { success: false, error: "Range blocks not found" } as const;
  const range = rangeIn(target, startBlockId, endBlockId);
  if (typeof range === "string") return { success: false, error: range } as const;
  const { ucf } = textOfBlocks(target, startBlockId, endBlockId);
  return { success: true, ucf, blockCount: range.length, startBlockId, endBlockId } as const;
}

export function commentsOf({ comments }: Target): Record<string, string> {
  const attached = Object.values(comments).filter(({ blockId }) => blockId);
  return Object.fromEntries(attached.map(({ blockId, text }) => [blockId!, text]));
}

const topOf = (blocks: readonly UcfBlock[]): UcfBlock => blocks.find(({ topLevel }) => topLevel)!;

function apply(vm: VirtualMachine, target: Target, added: UcfBlock[], removed?: string): EditResult {
  try {
    const { syncMode } = changeScripts(vm, target, [{ added, removed }]);
    const { id } = topOf(added);
    return { success: true, targetId: target.id, insertedTopBlockId: id, blockCount: added.length, syncMode };
  } catch (error) {
    return editFailure(messageOf(error, "Failed to change the script"), "exception");
  }
}

/** The blocks of a text that holds one stack, or the reason why it cannot be used. */
function read(
  target: Target,
  text: string,
  purpose: "insert" | "replacement",
  options: UcfReadOptions,
  stageOfErrors = "exception",
): UcfBlock[] | EditFailure {
  const name = purpose === "insert" ? "Inserted UCF" : "Replacement UCF";
  try {
    const blocks = readScript(text, { target, argumentIds: argumentIdsOf(target), ...options });
    if (!blocks.length) return editFailure(`${name} produced no blocks`, `parse_${purpose}`);
    if (blocks.filter(({ topLevel }) => topLevel).length === 1) return blocks;
    return editFailure(`${name} must contain exactly one top-level stack`, `validate_${purpose}_topology`);
  } catch (error) {
    return editFailure(messageOf(error, "Failed to parse the script"), stageOfErrors);
  }
}

export async function insertScriptFromUcf(vm: VirtualMachine, target: Target, text: string): Promise<EditResult> {
  const places = new FreePlaces(Object.values(target.blocks._blocks), target.comments);
  const blocks = read(target, text, "insert", { place: places.next });
  if (!Array.isArray(blocks)) return blocks;
  places.take(blocks);
  return apply(vm, target, blocks);
}

export async function replaceScriptWithUcf(vm: VirtualMachine, scriptId: string, text: string): Promise<EditResult> {
  const target = holderOfScript(vm, scriptId);
  if ("success" in target) return target;
  const place = placeOf(target, scriptId);
  const blocks = read(target, text, "replacement", { place }, "parse_direct_candidate");
  return Array.isArray(blocks) ? apply(vm, target, blocks, scriptId) : blocks;
}

/** Replaces some blocks of a stack; what stands above and below them stays where it is. */
export async function replaceBlockRangeWithUcf(
  vm: VirtualMachine,
  startBlockId: string,
  endBlockId: string,
  text: string,
): Promise<EditResult> {
  const target = holderOf(vm, startBlockId);
  if (!target?.blocks.getBlock(endBlockId)) {
    return editFailure("Range blocks not found in runtime targets", "resolve_target");
  }
  const range = rangeIn(target, startBlockId, endBlockId);
  if (typeof range === "string") {
    return editFailure("Selected range is not a continuous next-chain in workspace", "resolve_range");
  }
  const top = target.blocks.getTopLevelScript(startBlockId)!;
  const place = placeOf(target, top);
  const added = read(target, text, "replacement", { linkTopLevelStatements: true, place });
  if (!Array.isArray(added)) return added;
  const first = topOf(added);

  const { blocks } = target;
  const comments = commentsOf(target);
  const gone = new Set(range.flatMap((id) => insideOf(target, id)));
  const kept = blocks
    .collectBlocks(top)
    .filter((id) => !gone.has(id))
    .map((id): UcfBlock => ({ ...structuredClone(blocks.getBlock(id)!), commentText: comments[id] }));
  const all = [...kept, ...added];
  const blockAt = (id: string | null | undefined) => all.find((block) => block.id === id);
  const above = blockAt(blocks.getBlock(startBlockId)!.parent);
  const below = blockAt(blocks.getNextBlock(endBlockId));
  let last = first;
  while (last.next) last = blockAt(last.next)!;
  const { blockType } = lookupUcfBlockInfo(first.opcode, target);
  const isValue = blockType === "reporter" || blockType === "boolean";
  if (above && (isValue || blockType === "hat"))
    return editFailure(`${first.opcode} cannot follow another block.`, "reconnect_boundaries");
  if (below && (isValue || isTerminal(last)))
    return editFailure(`Nothing can follow ${last.opcode}.`, "reconnect_boundaries");
  if (above) Object.assign(first, { topLevel: false, parent: above.id });
  if (above) above.next = first.id;
  if (below) below.parent = last.id;
  last.next = below?.id ?? null;
  const result = apply(vm, target, all, top);
  return result.success ? { ...result, insertedTopBlockId: first.id, blockCount: added.length } : result;
}

/** The block with all that it holds, but nothing below it. */
function insideOf({ blocks }: Target, id: string): string[] {
  const slots = Object.values(blocks.getBlock(id)?.inputs ?? {});
  return [
    id,
    ...slots.flatMap(({ block, shadow }) =>
      [block, shadow].flatMap((inner) => (inner ? blocks.collectBlocks(inner) : [])),
    ),
  ];
}
