import { variableFieldTypes } from "../blocks/catalog.ts";
import { mergeTexts } from "../util/merge-entries.ts";
import { blocksFromXml, mutationFromXml, toXmlElement } from "./block-xml.ts";
import type { Blocks } from "./blocks.ts";
import { carryComments } from "./carried-comments.ts";
import { bringBack, deleteVariable, successorOf } from "./deleted-variables.ts";
import { canMove, moveVariable } from "./moved-variables.ts";
import type { BlockRecord } from "./records.ts";
import { editScripts } from "./script-keeper.ts";
import type { Target } from "./target.ts";
import type { Variable, VariableType } from "./variable.ts";

type Place = { x?: unknown; y?: unknown } | string | null | undefined;

/** An event of the code area, or a plain record with the members that are read of it. */
export interface WorkspaceEvent {
  type: string;
  /** Of events that come from the code area. */
  workspaceId?: string;
  blockId?: string | null;
  id?: string;
  xml?: string | Element | null;
  ids?: readonly string[];
  newParentId?: string | null;
  newInputName?: string | null;
  newCoordinate?: Place;
  newCoordinate_?: Place;
  element?: string;
  name?: string | null;
  newValue?: unknown;
  varId?: string;
  varName?: string;
  varType?: string;
  isLocal?: boolean;
  isCloud?: boolean;
  /** Id of the variable whose value a new one begins with. */
  copyOf?: string;
  /** Id of the variable that takes the place of a deleted one. */
  replacedBy?: string;
  oldName?: string;
  newName?: string;
  commentId?: string;
  text?: string;
  xy?: Place;
  width?: number;
  height?: number;
  minimized?: boolean;
  oldContents?: unknown;
  newContents?: unknown;
  newContents_?: unknown;
  outside?: boolean;
}

/** Reads {x, y} and "x,y". */
function readPlace(place: Place): { x: number; y: number } | null {
  if (!place) return null;
  const [x, y] = typeof place === "string" ? place.split(",") : [place.x, place.y];
  return { x: Number(x) || 0, y: Number(y) || 0 };
}

type Handler = (blocks: Blocks, event: WorkspaceEvent, blockId: string) => false | WorkspaceEvent | undefined;

/**
 * Each takes one kind of event; false means that the project did not change. In a room events cross, so each makes do
 * with scripts that have changed since: blocks that are there already stay as they are, those that are gone stay away.
 */
const handlers: Record<string, Handler> = {
  create(blocks, { type, xml }) {
    if (!xml) return false;
    const read = blocksFromXml(xml);
    const created = withoutKnown(blocks, read.blocks);
    if (created.length === 0 && read.comments.length === 0) return false;
    for (const block of created) {
      for (const field of Object.values(block.fields)) {
        // It may have been renamed.
        const variable = field.id ? blocks.owner?.lookupVariableById(field.id) : undefined;
        if (variable) field.value = variable.name;
      }
      blocks.createBlock(block);
    }
    const comments = blocks.owner?.comments;
    if (comments) for (const comment of read.comments) comments[comment.id] ??= comment;
    return { type, ids: created.map(({ id }) => id) };
  },

  delete(blocks, { ids }, blockId) {
    const comments = blocks.owner?.comments;
    const records = blocks.collectBlocks(blockId).map((id) => blocks._blocks[id]!);
    const gone = blocks.deleteBlock(blockId, ids);
    if (gone.length === 0) return false;
    const isGone = new Set(gone);
    for (const { id, comment } of records)
      if (comment !== undefined && comments && isGone.has(id)) delete comments[comment];
    if (blocks.owner) blocks.runtime?.stopDeletedScripts(blocks, gone);
  },

  move(blocks, { newCoordinate, newInputName, newParentId }, blockId) {
    const block = blocks._blocks[blockId];
    if (!block) return false;
    if (newParentId) return blocks.connect(blockId, newParentId, newInputName) && undefined;
    const place = readPlace(newCoordinate);
    if (!block.topLevel) blocks.release(blockId, place ?? { x: 0, y: 0 });
    else if (!place || (block.x === place.x && block.y === place.y)) return false;
    // The text of a script does not change with its place, so the caches stay.
    else blocks.update(blockId, place);
  },

  change(blocks, event, blockId) {
    const block = blocks._blocks[blockId];
    if (!block) return false;
    if (event.element === "field") setField(blocks, block, event.name ?? "", event.newValue);
    else if (event.element === "mutation") {
      const { newValue } = event;
      const mutation = newValue ? mutationFromXml(toXmlElement(newValue as string | Element)) : undefined;
      blocks.update(blockId, { mutation });
      blocks.dropFormerSlots(blockId);
    } else if (event.element === "comment") {
      const comment = blocks.owner?.comments[block.comment ?? ""];
      if (!comment) return false;
      comment.text = String(event.newValue ?? "");
    } else if (event.element === "collapsed") {
      blocks.update(blockId, { collapsed: Boolean(event.newValue) });
      return;
    } else return false;
    blocks.resetCache();
  },

  var_create(blocks, event) {
    const { owner, runtime } = blocks;
    const holder = event.isLocal ? owner : runtime?.getTargetForStage();
    if (!owner || !holder || !event.varId) return false;
    if (owner.lookupVariableById(event.varId)) return false;
    const holderOf = (id: string) =>
      runtime?.targets.find(({ isOriginal, variables }) => isOriginal && id in variables);
    // What happens to a variable of all sprites would happen to the blocks of the sprite that has one with this id.
    if (holder.isStage && holderOf(event.varId)) return false;
    const type = (event.varType ?? "") as VariableType;
    const variable = holder.createVariable(event.varId, event.varName ?? "", type, event.isCloud);
    const original = event.copyOf && holderOf(event.copyOf)?.variables[event.copyOf];
    if (original && original.type === type) variable.value = structuredClone(original.value);
    bringBack(variable, holder, owner);
  },

  var_delete({ owner, runtime }, { varId = "", replacedBy }) {
    const holder = [owner, runtime?.getTargetForStage()].find((target) => target?.variables[varId]);
    if (!owner || !holder) return false;
    deleteVariable(varId, holder, owner, replacedBy);
  },

  var_rename(blocks, { varId = "", newName = "" }) {
    const holder = [blocks.owner, blocks.runtime?.getTargetForStage()].find((target) => target?.variables[varId]);
    if (!holder) return false;
    holder.renameVariable(varId, newName);
  },

  var_move({ owner, runtime }, { varId = "", isLocal = false, isCloud = false }) {
    const stage = runtime?.getTargetForStage();
    const from = [owner, stage].find((target) => target?.variables[varId]);
    const to = isLocal ? owner : stage;
    if (!from || !to || !canMove(varId, from, to)) return false;
    moveVariable(varId, from, to, isCloud && to.isStage);
  },

  comment_create(blocks, event) {
    const { owner } = blocks;
    const { commentId, text = "", width = 200, height = 200, minimized = false } = event;
    if (!owner || !commentId || owner.comments[commentId]) return false;
    // A block has one comment; another one stands free, and so does that of a block that is gone.
    const block = blocks._blocks[event.blockId ?? ""];
    const isFree = !block || owner.comments[block.comment ?? ""] !== undefined;
    const place = readPlace(event.xy) ?? (isFree ? { x: 0, y: 0 } : null);
    const blockId = isFree ? null : block.id;
    owner.createComment(commentId, blockId, text, place?.x ?? null, place?.y ?? null, width, height, minimized);
  },

  comment_delete(blocks, { commentId = "" }) {
    const { owner } = blocks;
    const comment = owner?.comments[commentId];
    if (!owner || !comment) return false;
    delete owner.comments[commentId];
    const block = comment.blockId ? blocks._blocks[comment.blockId] : undefined;
    if (block?.comment === commentId) blocks.update(block.id, { comment: undefined });
  },

  comment_move({ owner }, event) {
    const comment = owner?.comments[event.commentId ?? ""];
    const place = readPlace(event.newCoordinate ?? event.newCoordinate_);
    if (!comment || !place) return false;
    Object.assign(comment, place);
  },

  comment_change({ owner }, event) {
    const comment = owner?.comments[event.commentId ?? ""];
    const contents = event.newContents ?? event.newContents_;
    if (!comment || !contents || typeof contents !== "object") return false;
    const { text: wanted, minimized, width, height } = { ...comment, ...contents } as typeof comment;
    const { text: base = comment.text } = (event.oldContents ?? {}) as Partial<typeof comment>;
    // Somebody else may have written in it since.
    const text = mergeTexts({ base, ours: comment.text, theirs: wanted });
    const isSame = comment.text === text && comment.minimized === minimized;
    if (isSame && comment.width === width && comment.height === height) return false;
    Object.assign(comment, { text, minimized, width, height });
  },
};

/** Comments on scripts steer the compiler, so a change of one drops what was compiled. */
const commentEvents = new Set(["comment_create", "comment_delete", "comment_change"]);

function setField(blocks: Blocks, block: Readonly<BlockRecord>, name: string, value: unknown): void {
  const field = (Object.hasOwn(block.fields, name) && block.fields[name]) || { name, value: "" };
  const type = Object.hasOwn(variableFieldTypes, name) ? variableFieldTypes[name] : undefined;
  // Fields of variables report the id of the chosen one.
  const isVariable = type !== undefined || Boolean(field.id);
  const stage = blocks.runtime?.getTargetForStage();
  const id = isVariable && stage ? successorOf(String(value), stage) : String(value);
  const variable = isVariable ? blocks.owner?.lookupVariableById(id) : undefined;
  // In a room, somebody else may have deleted it.
  if (isVariable && value && !variable) return;
  blocks.setField(block.id, variable ? { ...field, value: variable.name, id: variable.id } : { ...field, value });
}

/** New blocks without those that are there already, and without what hangs at these. */
function withoutKnown(blocks: Blocks, read: readonly BlockRecord[]): readonly BlockRecord[] {
  if (!read.some(({ id }) => blocks._blocks[id])) return read;
  const left = new Map<string, BlockRecord>();
  for (const block of read) {
    const isReached = block.parent === null || left.has(block.parent);
    if (isReached && !blocks._blocks[block.id]) left.set(block.id, block);
  }
  const follow = (id: string | null) => (id && left.has(id) ? id : null);
  for (const block of left.values()) {
    block.next = follow(block.next);
    for (const input of Object.values(block.inputs)) {
      input.shadow = follow(input.shadow);
      input.block = follow(input.block) ?? input.shadow;
    }
  }
  return [...left.values()];
}

/** What tells others of a new variable, as seen from the scripts of a target. */
export const variableCreated = ({ id, name, type, isCloud }: Variable, { isStage, variables }: Target) => ({
  type: "var_create",
  varId: id,
  varName: name,
  varType: type,
  isLocal: !isStage && id in variables,
  isCloud,
});

/** Brings a container up to date with an edit. */
export function applyWorkspaceEvent(blocks: Blocks, event: WorkspaceEvent): void {
  const { runtime } = blocks;
  const blockId = event.blockId ?? event.id ?? "";
  switch (event.type) {
    case "ui":
      if (event.element === "stackClick") runtime?.clickScript(blockId, blocks);
      return;
    case "drag_outside":
      runtime?.emit("BLOCK_DRAG_UPDATE", Boolean(event.outside));
      return;
    case "drag_end":
      runtime?.emit("BLOCK_DRAG_UPDATE", false);
      // Only who takes blocks dropped elsewhere asks for them, and long scripts take a while to read.
      runtime?.emit(
        "BLOCK_DRAG_END",
        event.outside && event.xml ? carryComments(blocksFromXml(event.xml)) : [],
        blockId,
      );
      return;
  }
  const handler = Object.hasOwn(handlers, event.type) ? handlers[event.type] : undefined;
  if (!handler) return;
  const act = (): WorkspaceEvent[] => {
    const result = handler(blocks, event, blockId);
    if (result === false) return [];
    if (commentEvents.has(event.type)) blocks.resetCache();
    // The palette and the monitors are no part of the project.
    if (blocks.owner) runtime?.emitProjectChanged(event.workspaceId ? "code" : "editor");
    return [result ?? event];
  };
  editScripts(blocks, act, Boolean(event.workspaceId));
}
