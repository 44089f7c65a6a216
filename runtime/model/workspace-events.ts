import { variableFieldTypes } from "../blocks/catalog.ts";
import { blocksFromXml, mutationFromXml, toXmlElement } from "./block-xml.ts";
import type { Blocks } from "./blocks.ts";
import { bringBack, deleteVariable } from "./deleted-variables.ts";
import type { BlockRecord } from "./records.ts";
import type { VariableType } from "./variable.ts";

type Place = { x?: unknown; y?: unknown } | string | null | undefined;

/** An event of the code area, or a plain record with the members that are read of it. */
export interface WorkspaceEvent {
  type: string;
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
  oldName?: string;
  newName?: string;
  commentId?: string;
  text?: string;
  xy?: Place;
  width?: number;
  height?: number;
  minimized?: boolean;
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

type Handler = (blocks: Blocks, event: WorkspaceEvent, blockId: string) => unknown;

/** Each takes one kind of event; false means that the project did not change. */
const handlers: Record<string, Handler> = {
  create(blocks, { xml }) {
    if (!xml) return false;
    const read = blocksFromXml(xml);
    for (const block of read.blocks) blocks.createBlock(block);
    const comments = blocks.owner?.comments;
    if (comments) for (const comment of read.comments) comments[comment.id] ??= comment;
  },

  delete(blocks, { ids }, blockId) {
    const gone = ids ?? blocks.collectBlocks(blockId);
    const comments = blocks.owner?.comments;
    for (const id of gone) {
      const comment = blocks._blocks[id]?.comment;
      if (comment !== undefined && comments) delete comments[comment];
    }
    blocks.deleteBlock(blockId, gone);
    if (blocks.owner) blocks.runtime?.stopDeletedScripts(blocks, gone);
  },

  move(blocks, event, blockId) {
    const block = blocks._blocks[blockId];
    if (!block) return false;
    const place = readPlace(event.newCoordinate);
    const parent = event.newParentId ? blocks._blocks[event.newParentId] : undefined;
    if (!parent && block.topLevel) {
      if (!place || (block.x === place.x && block.y === place.y)) return false;
      // The text of a script does not change with its place, so the caches stay.
      Object.assign(block, place);
      return;
    }
    blocks.detach(block);
    block.topLevel = !parent;
    if (!parent) {
      Object.assign(block, place ?? { x: 0, y: 0 });
      blocks._scripts.push(block.id);
    } else {
      delete block.x;
      delete block.y;
      block.parent = parent.id;
      const name = event.newInputName;
      if (!name) parent.next = block.id;
      else {
        const shadow = block.shadow ? block.id : (parent.inputs[name]?.shadow ?? null);
        parent.inputs[name] = { name, block: block.id, shadow };
      }
    }
    blocks.resetCache();
  },

  change(blocks, event, blockId) {
    const block = blocks._blocks[blockId];
    if (!block) return false;
    if (event.element === "field") setField(blocks, block, event.name ?? "", event.newValue);
    else if (event.element === "mutation") {
      const { newValue } = event;
      if (!newValue) delete block.mutation;
      else block.mutation = mutationFromXml(toXmlElement(newValue as string | Element));
      blocks.dropFormerSlots(block);
    } else if (event.element === "comment") {
      const comment = blocks.owner?.comments[block.comment ?? ""];
      if (!comment) return false;
      comment.text = String(event.newValue ?? "");
    } else if (event.element === "collapsed") {
      block.collapsed = Boolean(event.newValue);
      return;
    } else return false;
    blocks.resetCache();
  },

  var_create(blocks, event) {
    const { owner, runtime } = blocks;
    const holder = event.isLocal ? owner : runtime?.getTargetForStage();
    if (!owner || !holder || !event.varId) return false;
    if (owner.lookupVariableById(event.varId)) return false;
    const type = (event.varType ?? "") as VariableType;
    const variable = holder.createVariable(event.varId, event.varName ?? "", type, event.isCloud);
    bringBack(variable, runtime?.getTargetForStage());
  },

  var_delete({ owner, runtime }, { varId = "" }) {
    const holder = [owner, runtime?.getTargetForStage()].find((target) => target?.variables[varId]);
    if (!owner || !holder) return false;
    deleteVariable(varId, holder, owner);
  },

  var_rename(blocks, { varId = "", newName = "" }) {
    const holder = [blocks.owner, blocks.runtime?.getTargetForStage()].find((target) => target?.variables[varId]);
    if (!holder) return false;
    holder.renameVariable(varId, newName);
  },

  comment_create({ owner, _blocks }, event) {
    if (!owner || !event.commentId) return false;
    const { commentId, text = "", width = 200, height = 200, minimized = false } = event;
    const place = readPlace(event.xy);
    const blockId = event.blockId || null;
    if (!owner.comments[commentId]) {
      owner.createComment(commentId, blockId, text, place?.x ?? null, place?.y ?? null, width, height, minimized);
    }
    if (blockId && _blocks[blockId]) _blocks[blockId].comment = commentId;
  },

  comment_delete({ owner, _blocks }, { commentId = "" }) {
    const comment = owner?.comments[commentId];
    if (!owner || !comment) return false;
    delete owner.comments[commentId];
    const block = comment.blockId ? _blocks[comment.blockId] : undefined;
    if (block?.comment === commentId) delete block.comment;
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
    for (const name of ["text", "minimized", "width", "height"] as const) {
      if (name in contents) Object.assign(comment, { [name]: (contents as Record<string, unknown>)[name] });
    }
  },
};

/** Comments on scripts steer the compiler, so a change of one drops what was compiled. */
const commentEvents = new Set(["comment_create", "comment_delete", "comment_change"]);

function setField(blocks: Blocks, block: BlockRecord, name: string, value: unknown): void {
  const field = (block.fields[name] ??= { name, value: "" });
  const type = Object.hasOwn(variableFieldTypes, name) ? variableFieldTypes[name] : undefined;
  if (type === undefined && !field.id) {
    field.value = value;
    return;
  }
  // Fields of variables report the id of the chosen one.
  const variable = blocks.owner?.lookupVariableById(String(value));
  field.value = variable ? variable.name : value;
  if (variable) field.id = variable.id;
}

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
      runtime?.emit("BLOCK_DRAG_END", event.outside && event.xml ? blocksFromXml(event.xml).blocks : [], blockId);
      return;
  }
  const handler = Object.hasOwn(handlers, event.type) ? handlers[event.type] : undefined;
  if (!handler || handler(blocks, event, blockId) === false) return;
  if (commentEvents.has(event.type)) blocks.resetCache();
  // The palette and the monitors are no part of the project.
  if (blocks.owner) runtime?.emitProjectChanged();
}
