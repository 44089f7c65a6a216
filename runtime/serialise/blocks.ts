import { valueShadowFields, variableFieldTypes } from "../blocks/catalog.ts";
import { type BlockField, type BlockRecord, idMap, type Mutation } from "../model/records.ts";
import type { Steps } from "../util/steps.ts";
import {
  isRecord,
  otherMembers,
  type StoredBlock,
  type StoredInput,
  type StoredPrimitive,
  type StoredSlot,
} from "./stored.ts";

type Blocks = Record<string, BlockRecord>;
type StoredBlocks = Readonly<Record<string, StoredBlock | StoredPrimitive>>;

/** Blocks between two chances to let others run. */
const stepLength = 500;

/** Simple blocks that files hold as a short list; the place in the table is the code. */
const primitives = [
  { code: 4, opcode: "math_number" },
  { code: 5, opcode: "math_positive_number" },
  { code: 6, opcode: "math_whole_number" },
  { code: 7, opcode: "math_integer" },
  { code: 8, opcode: "math_angle" },
  { code: 9, opcode: "colour_picker" },
  { code: 10, opcode: "text" },
  { code: 11, opcode: "event_broadcast_menu", field: "BROADCAST_OPTION" },
  { code: 12, opcode: "data_variable", field: "VARIABLE" },
  { code: 13, opcode: "data_listcontents", field: "LIST" },
].map(({ code, opcode, field }) => ({ code, opcode, field: field ?? valueShadowFields[opcode]!, isNamed: code > 10 }));
const primitiveByCode = new Map(primitives.map((primitive) => [primitive.code, primitive]));
const primitiveByOpcode = new Map(primitives.map((primitive) => [primitive.opcode, primitive]));

const storedMembers = new Set("opcode next parent inputs fields shadow topLevel x y mutation comment".split(" "));
const recordMembers = new Set([...storedMembers, "id"]);

// Reading

/** Blocks as the runtime holds them. Broken references are cut, so that no script runs in a circle. */
export function* readBlocks(stored: StoredBlocks): Steps<Blocks> {
  const blocks: Blocks = idMap();
  let count = 0;
  for (const id in stored) {
    const block = stored[id]!;
    if (Array.isArray(block)) readPrimitive(blocks, block, id, null);
    else if (isRecord(block) && typeof block.opcode === "string") readBlock(blocks, stored, id, block);
    if (++count % stepLength === 0) yield;
  }
  yield* mendLinks(blocks);
  return blocks;
}

/** Names from files; this one would change the record itself. */
const isName = (name: string): boolean => name !== "__proto__";

function readBlock(blocks: Blocks, stored: object, id: string, source: StoredBlock): void {
  const parent = source.parent ?? null;
  const block: BlockRecord = {
    id,
    opcode: source.opcode,
    inputs: {},
    fields: {},
    next: source.next ?? null,
    parent,
    topLevel: Boolean(source.topLevel ?? parent === null),
    shadow: Boolean(source.shadow),
  };
  if (block.topLevel) {
    block.x = Number(source.x) || 0;
    block.y = Number(source.y) || 0;
  }
  if (isRecord(source.mutation)) block.mutation = readMutation(source.mutation);
  if (source.comment) block.comment = source.comment;
  for (const name in source) if (!recordMembers.has(name) && isName(name)) block[name] = source[name];
  blocks[id] = block;

  for (const name in source.fields) {
    if (!isName(name)) continue;
    const stored = source.fields[name]!;
    const [value, fieldId] = Array.isArray(stored) ? stored : [stored];
    const field: BlockField = { name, value };
    if (fieldId !== undefined) field.id = fieldId;
    if (fieldId && Object.hasOwn(variableFieldTypes, name)) field.variableType = variableFieldTypes[name];
    block.fields[name] = field;
  }
  for (const name in source.inputs) {
    const input = source.inputs[name];
    if (!isName(name) || !Array.isArray(input)) continue;
    const [state, first, second] = input;
    const inner = readSlot(blocks, stored, id, first, `${id}/${name}`);
    const shadow = state === 1 ? inner : state === 3 ? readSlot(blocks, stored, id, second, `${id}/${name}/`) : null;
    block.inputs[name] = { name, block: inner, shadow };
  }
}

/** `ownId` gives a primitive the same id at each load; a mark follows it if the file uses it already. */
function readSlot(
  blocks: Blocks,
  stored: object,
  parent: string,
  slot: StoredSlot | undefined,
  ownId: string,
): string | null {
  if (!Array.isArray(slot)) return typeof slot === "string" ? slot : null;
  let id = ownId;
  while (id in stored || id in blocks) id += "'";
  return readPrimitive(blocks, slot, id, parent);
}

function readPrimitive(blocks: Blocks, source: StoredPrimitive, id: string, parent: string | null): string | null {
  const [code, value, fieldId, x, y] = source;
  const primitive = primitiveByCode.get(code);
  if (!primitive) return null;
  const { field: name, opcode, isNamed } = primitive;
  const field: BlockField = isNamed
    ? { name, value, id: fieldId ?? null, variableType: variableFieldTypes[name] }
    : { name, value };
  const topLevel = parent === null;
  const block: BlockRecord = {
    id,
    opcode,
    inputs: {},
    fields: { [name]: field },
    next: null,
    parent,
    topLevel,
    shadow: code < 12 && !topLevel,
  };
  if (topLevel) {
    block.x = Number(x) || 0;
    block.y = Number(y) || 0;
  }
  blocks[id] = block;
  return id;
}

function readMutation(source: object): Mutation {
  const { tagName, children, ...attributes } = source as Record<string, unknown>;
  return {
    tagName: typeof tagName === "string" ? tagName : "mutation",
    children: Array.isArray(children) ? children.filter(isRecord).map(readMutation) : [],
    ...attributes,
  };
}

/** Between scripts whose place is not known, so that none lies right on another. */
const distance = 30;

/**
 * Follows every script once. A reference to a block that is missing or already has a place is cut, and a block
 * that no script leads to becomes one itself, so that it can be seen.
 */
function* mendLinks(blocks: Blocks): Steps<void> {
  const placed = new Set<BlockRecord>();
  const open: BlockRecord[] = [];
  const take = (id: string | null, parent: string): string | null => {
    const child = id === null ? undefined : blocks[id];
    if (!child || placed.has(child)) return null;
    placed.add(child);
    child.parent = parent;
    child.topLevel = false;
    open.push(child);
    return child.id;
  };
  const follow = (start: BlockRecord) => {
    placed.add(start);
    for (let block: BlockRecord | undefined = start; block; block = open.pop()) {
      for (const name in block.inputs) {
        const input = block.inputs[name]!;
        const holdsOnlyShadow = input.block === input.shadow;
        input.block = take(input.block, block.id);
        input.shadow = holdsOnlyShadow ? input.block : take(input.shadow, block.id);
        // A lost block uncovers the shadow.
        input.block ??= input.shadow;
      }
      block.next = take(block.next, block.id);
    }
  };
  const all = Object.values(blocks);
  let count = 0;
  for (const block of all) {
    if (block.topLevel && !placed.has(block)) {
      block.parent = null;
      follow(block);
    }
    if (++count % stepLength === 0) yield;
  }
  // Lost blocks become scripts, beginning with those that no other lost one leads to; the rest go in circles.
  const lost = all.filter((block) => !placed.has(block));
  const followers = new Set(
    lost.flatMap(({ next, inputs }) => [next, ...Object.values(inputs).map(({ block }) => block)]),
  );
  const heads = lost.filter(({ id }) => !followers.has(id));
  let place = 0;
  for (const block of [...heads, ...lost]) {
    if (placed.has(block)) continue;
    // Shadows without a slot are left-overs that other programs write; they stay where nobody sees them.
    if (!block.shadow) {
      Object.assign(block, { parent: null, topLevel: true, x: block.x ?? place, y: block.y ?? place });
      place += distance;
    }
    follow(block);
  }
}

// Writing

/**
 * The reverse of `readBlocks`, in the order of the blocks. Typed values are written short, without their ids, unless
 * `keepsIds` tells that the reader is to know every block by the same id.
 */
export function writeBlocks(blocks: Readonly<Blocks>, keepsIds = false): Record<string, StoredBlock | StoredPrimitive> {
  const stored = idMap<StoredBlock | StoredPrimitive>();
  const inlined = new Set<string>();
  const writeSlot = (id: string | null, parent: string): StoredSlot => {
    const block = id === null ? undefined : blocks[id];
    const primitive = block?.parent === parent && !keepsIds ? writePrimitive(block) : null;
    if (!primitive) return id;
    inlined.add(block!.id);
    return primitive;
  };
  for (const block of Object.values(blocks)) {
    const primitive = block.topLevel ? writePrimitive(block) : null;
    stored[block.id] = primitive ?? writeBlock(block, writeSlot);
  }
  for (const id of inlined) delete stored[id];
  return stored;
}

function writeBlock(block: BlockRecord, writeSlot: (id: string | null, parent: string) => StoredSlot): StoredBlock {
  const inputs = idMap<StoredInput>();
  for (const { name, block: inner, shadow } of Object.values(block.inputs)) {
    if (shadow === null || shadow === undefined) inputs[name] = [2, writeSlot(inner, block.id)];
    else if (inner === shadow || inner === null) inputs[name] = [1, writeSlot(shadow, block.id)];
    else inputs[name] = [3, writeSlot(inner, block.id), writeSlot(shadow, block.id)];
  }
  const fields = idMap<[unknown, (string | null)?]>();
  for (const { name, value, id } of Object.values(block.fields)) fields[name] = [value, id ?? null];
  const stored: StoredBlock = {
    opcode: block.opcode,
    next: block.next ?? null,
    parent: block.parent ?? null,
    inputs,
    fields,
    shadow: block.shadow,
    topLevel: block.topLevel,
  };
  if (block.topLevel) Object.assign(stored, { x: block.x ?? 0, y: block.y ?? 0 });
  if (block.mutation) stored.mutation = block.mutation;
  if (block.comment) stored.comment = block.comment;
  return Object.assign(stored, otherMembers(block, recordMembers));
}

/** The short form of a block that is nothing but its value; null for all others. */
function writePrimitive(block: BlockRecord): StoredPrimitive | null {
  const primitive = primitiveByOpcode.get(block.opcode);
  if (!primitive) return null;
  const { code, field: name, isNamed } = primitive;
  const field = block.fields[name];
  const isReporter = code >= 12;
  const isPlain =
    field !== undefined &&
    Object.keys(block.fields).length === 1 &&
    Object.keys(block.inputs).length === 0 &&
    block.shadow !== isReporter &&
    block.next === null &&
    !block.comment &&
    !block.mutation &&
    Object.keys(block).every((member) => recordMembers.has(member) || block[member] === undefined);
  if (!isPlain || (block.topLevel && !isReporter)) return null;
  if (!isNamed) return [code, field.value];
  const short: StoredPrimitive = [code, field.value, field.id ?? null];
  if (block.topLevel) short.push(block.x ?? 0, block.y ?? 0);
  return short;
}
