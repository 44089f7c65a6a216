/*
 * Turns the blocks, comments and variables of a target into plain arrays, and brings a target to
 * what such arrays say. Reading blocks goes through a cache of stored forms, which `prepare` can
 * fill beforehand in small steps. Writing looks the target up by its key and works inside
 * `history.carryOut`. It keeps block records and comment objects that still fit, and rebuilds the
 * maps in the order of the arrays.
 */
import type { BlockRecord } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import type { VariableType } from "#runtime/model/variable.ts";
import { readBlocks, writeBlocks } from "#runtime/serialise/blocks.ts";
import { finishAtOnce } from "#runtime/util/steps.ts";
import { targetIds } from "../assets/items.ts";
import { keepDigest } from "../edits/digest.ts";
import type { PartKind } from "../edits/parts.ts";
import type { ScriptHistory } from "./history.ts";

type StoredBlock = ReturnType<typeof writeBlocks>[string];
type StoredComment = [
  id: string,
  ...contents: [blockId: string | null, text: string, number | null, number | null, number, number, boolean],
];
interface StoredScripts {
  /** In the order in which they were made. */
  blocks: [id: string, block: StoredBlock][];
  comments: StoredComment[];
}

/** Blocks between two chances to let others run. */
const STEP = 100;

/** Records never change, so what each looks like in a file is worked out once. */
const stored = new WeakMap<object, StoredBlock>();

function storedOf(block: Readonly<BlockRecord>): StoredBlock {
  const known = stored.get(block);
  if (known) return known;
  // The serialiser takes and gives whole maps of blocks, so the record goes in as a map of one and
  // is picked out under the same id.
  const made = writeBlocks({ [block.id]: block }, true)[block.id]!;
  stored.set(block, keepDigest(made));
  return made;
}

/**
 * The place in a row says what a value is, so the order here has to match `StoredComment` and the
 * loop in `writeScripts`.
 */
const readScripts = ({ blocks, comments }: Target): StoredScripts => ({
  blocks: Object.values(blocks._blocks).map((block) => [block.id, storedOf(block)]),
  comments: Object.values(comments).map(({ id, blockId, text, x, y, width, height, minimized }) => [
    id,
    ...([blockId, text, x, y, width, height, minimized] as const),
  ]),
});

function writeScripts(target: Target, { blocks: wanted, comments }: StoredScripts): void {
  const { blocks } = target;
  // The way in for files, which cuts what leads nowhere.
  const read = finishAtOnce(readBlocks(Object.fromEntries(wanted)));
  for (const id in read) {
    const old = blocks._blocks[id];
    // A record whose stored form is still the same is kept in place of the new one. With it stays
    // its entry in `stored`, which goes by object and not by id, so the next read need not
    // serialise it again.
    if (old && JSON.stringify(storedOf(old)) === JSON.stringify(storedOf(read[id]!))) read[id] = old as BlockRecord;
  }
  blocks._blocks = read;
  blocks._scripts = Object.values(read).flatMap(({ id, topLevel }) => (topLevel ? id : []));
  const former = target.comments;
  // Starts empty, so a comment that is not in the list drops out. A known one keeps its object and
  // gets new values.
  target.comments = Object.create(null) as Target["comments"];
  for (const [id, blockId, text, x, y, width, height, minimized] of comments) {
    const comment = Object.hasOwn(former, id) ? former[id]! : null;
    if (comment) target.comments[id] = Object.assign(comment, { blockId, text, x, y, width, height, minimized });
    else target.createComment(id, blockId, text, x, y, width, height, minimized);
  }
  blocks.resetCache();
}

/** Blocks and comments of a sprite or the stage. */
export const scriptsPart = (history: ScriptHistory): PartKind => ({
  name: "scripts",
  list: targetIds,
  read: (vm, key) => readScripts(vm.runtime.getTargetById(key)!),
  *prepare({ runtime }) {
    for (const { blocks } of runtime.targets) {
      for (const [count, block] of Object.values(blocks._blocks).entries()) {
        storedOf(block);
        // Counting starts anew for each target: 250 blocks yield at 0, 100 and 200, a single block
        // once.
        if (count % STEP === 0) yield;
      }
    }
  },
  write(vm, key, state) {
    const target = vm.runtime.getTargetById(key);
    if (target) history.carryOut(() => writeScripts(target, state as StoredScripts));
    vm.runtime.emitProjectChanged();
  },
});

type StoredVariable = [id: string, name: string, type: VariableType, isCloud: boolean];

function writeVariables(target: Target, wanted: StoredVariable[]): void {
  const ids = new Set(wanted.map(([id]) => id));
  // An id that is to have another type is deleted here, before the loop below creates it with the
  // new one.
  for (const [id, , type] of wanted) if (target.variables[id]?.type !== type) target.deleteVariable(id);
  for (const id of Object.keys(target.variables)) if (!ids.has(id)) target.deleteVariable(id);
  const inOrder = Object.create(null) as Target["variables"];
  for (const [id, name, type, isCloud] of wanted) {
    const variable = target.createVariable(id, name, type, isCloud);
    target.renameVariable(id, name);
    target.runtime.variableUses.moved(variable, target, isCloud);
    inOrder[id] = variable;
  }
  // Put in last, when the calls on the target are done. It was filled along the list, so it has
  // that order.
  target.variables = inOrder;
}

/** The variables, lists and messages of a sprite or the stage, without what stands in them. */
export const variablesPart = (history: ScriptHistory): PartKind => ({
  name: "variables",
  list: targetIds,
  read: (vm, key) =>
    Object.values(vm.runtime.getTargetById(key)!.variables).map(({ id, name, type, isCloud }) => [
      id,
      name,
      type,
      isCloud,
    ]),
  write(vm, key, state) {
    const target = vm.runtime.getTargetById(key);
    if (target) history.carryOut(() => writeVariables(target, state as StoredVariable[]));
  },
});
