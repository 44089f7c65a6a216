import { variableFieldTypes } from "#runtime/blocks/catalog.ts";
import type { Target } from "#runtime/model/target.ts";
import { variableCreated, type WorkspaceEvent } from "#runtime/model/workspace-events.ts";
import { isRecord } from "#runtime/serialise/stored.ts";
import { parseXml } from "#runtime/util/xml.ts";
import { type Check, isFlag, isId, isLabel, isNumber, isText } from "../fields.ts";
import type { WrittenEvent } from "../messages.ts";
import { namesBeside } from "./carry-out.ts";

/** In workspace units, not rounded: projects are to be equal to the last digit. */
const writePlace = (place: unknown): string | undefined => {
  if (typeof place === "string") return place;
  const { x, y } = (place ?? {}) as { x?: number; y?: number };
  return place ? `${x},${y}` : undefined;
};

/** Throws on text that is not well formed, before anything has changed. */
const isXml: Check = (value) => isText(value) && parseXml(value) !== null;
const isIdOrNone: Check = (value) => value === null || isId(value);
const isSize: Check = (value) => typeof value === "number" && value > 0 && value < 1e6;
/** "X,Y", or both in a record as the kit has them. */
const isPlace: Check = (value) =>
  typeof value === "string"
    ? /^[^,]{1,30},[^,]{1,30}$/.test(value) && value.split(",").every((n) => Math.abs(+n) < 1e9)
    : isRecord(value) && isNumber(value.x) && isNumber(value.y);
const isValue: Check = (value) => isText(value) || isFlag(value) || value === null || Number.isFinite(value);
const isContents: Check = (value) =>
  typeof value === "object" &&
  value !== null &&
  Object.entries(value).every(([name, member]) => Object.hasOwn(contents, name) && contents[name]!(member));
const contents: Record<string, Check> = { text: isText, minimized: isFlag, width: isSize, height: isSize };

const variable = { varId: isId, varName: isLabel, varType: isText, isLocal: isFlag, isCloud: isFlag, isTwin: isFlag };
const created = { ...variable, copyOf: isId };
const comment = { commentId: isId, blockId: isIdOrNone };

/** What travels of each kind of event. Everything else in a message is passed over. */
const kinds: Record<string, Record<string, Check>> = {
  create: { blockId: isId, xml: isXml, isTwin: isFlag },
  delete: { blockId: isId, ids: (ids) => Array.isArray(ids) && ids.every(isId) },
  move: { blockId: isId, newParentId: isIdOrNone, newInputName: isIdOrNone, newCoordinate: isPlace },
  change: { blockId: isId, element: isText, name: isIdOrNone, newValue: isValue },
  var_create: created,
  var_delete: { ...variable, replacedBy: isId },
  var_rename: { varId: isId, oldName: isLabel, newName: isLabel },
  var_move: { varId: isId, isLocal: isFlag, isCloud: isFlag },
  comment_create: { ...comment, text: isText, xy: isPlace, width: isSize, height: isSize, minimized: isFlag },
  comment_delete: comment,
  comment_change: { ...comment, oldContents: isContents, newContents: isContents },
  comment_move: { ...comment, newCoordinate: isPlace },
};

/** The event as far as we know its kind. Throws when a part of it is of another type than it should be. */
export function readEvent(event: unknown): WorkspaceEvent & WrittenEvent {
  const source = event as Record<string, unknown> | null;
  const type = String(source?.type);
  if (typeof source !== "object" || !Object.hasOwn(kinds, type))
    throw new Error(`There are no events of type ${type}.`);
  const kind = kinds[type]!;
  // Scripts of the page may name a block as its record does.
  const given = kind.blockId === isId ? { ...source, blockId: source!.blockId ?? source!.id } : source!;
  const read: WrittenEvent = { type };
  for (const [name, isRight] of Object.entries(kind)) {
    const value = given[name];
    if (value === undefined || (value === null && !isRight(null))) continue;
    if (!isRight(value)) throw new Error(`The ${name} of an event of type ${type} is not as it should be.`);
    read[name] = value;
  }
  if (read.element === "mutation" && read.newValue) isXml(read.newValue);
  // Scripts of the page may leave out how high a free comment is.
  if (type === "comment_create" && !read.blockId) read.height ??= 100;
  return read;
}

/** The variables, lists and messages that blocks name. */
function* variablesIn(target: Target, ids: readonly string[]): Generator<WorkspaceEvent> {
  for (const id of ids) {
    for (const field of Object.values(target.blocks.getBlock(id)?.fields ?? {})) {
      const used = field.id ? target.lookupVariableById(field.id) : undefined;
      if (used) yield variableCreated(used, target);
    }
  }
}

function write(event: WorkspaceEvent): WrittenEvent {
  const written: WrittenEvent = { type: event.type };
  for (const name of Object.keys(kinds[event.type] ?? {})) {
    const value = (event as unknown as Record<string, unknown>)[name];
    if (value !== undefined) written[name] = value;
  }
  for (const name of ["newCoordinate", "xy"]) if (name in written) written[name] = writePlace(written[name]);
  const { newValue } = written;
  if (typeof newValue === "object" && newValue) written.newValue = (newValue as Element).outerHTML;
  return written;
}

/**
 * An event that has just changed the scripts of a target, as others can carry it out. A block that uses a variable says
 * which, should somebody have deleted it in the same moment.
 */
export function writeEvent(event: WorkspaceEvent, target: Target): WrittenEvent[] {
  const { blocks, comments } = target;
  if (event.type === "create") {
    const ids = event.ids ?? [];
    const scripts = ids.filter((id) => blocks.getBlock(id)?.topLevel);
    const creates = scripts.map((id) => ({ type: "create", blockId: id, xml: blocks.blockToXML(id, comments) }));
    return [...variablesIn(target, ids), ...creates].map(write);
  }
  if (event.type === "var_create" && namesBeside(target, event).includes(event.varName ?? "")) {
    // Whoever made it knew that another one has this name.
    return [write({ ...event, isTwin: true } as WorkspaceEvent)];
  }
  const other = event.replacedBy ? target.lookupVariableById(event.replacedBy) : undefined;
  if (other) return [variableCreated(other, target), event].map(write);
  const isVariable = event.type === "change" && Object.hasOwn(variableFieldTypes, event.name ?? "");
  return [...(isVariable ? variablesIn(target, [event.blockId ?? ""]) : []), event].map(write);
}
