/*
 * Works out which workspace events turn an earlier snapshot of a target's scripts into its live
 * state. Blocks are sorted by record identity; differenceOf then widens these sets and tells of
 * lifting, deleting, creating, changing and connecting, with comments at the end. Variables are
 * compared apart, in two lists that go around the block events. Nothing here changes the target,
 * but the lookups read it live, so they hold only until it changes again.
 */
import { blockToXml, commentToXml, mutationToXml } from "#runtime/model/block-xml.ts";
import { type BlockRecord, idMap } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import type { WorkspaceEvent } from "#runtime/model/workspace-events.ts";
import type { ScriptsState } from "./scripts-state.ts";

type Block = Readonly<BlockRecord>;
type Find = (id: string) => Block | undefined;

/** Where a block hangs; null for the first one of a script. */
interface Slot {
  parent: string;
  input: string | null;
}

function slotOf(find: Find, { id, parent }: Block): Slot | null {
  const holder = parent === null ? undefined : find(parent);
  if (!holder) return null;
  // A covered shadow is still found in its input. A block that matches no input hangs below its
  // holder, which is told as null.
  const input = Object.values(holder.inputs).find(({ block, shadow }) => block === id || shadow === id);
  return { parent: holder.id, input: input?.name ?? null };
}

/** The block that lies over a shadow. */
function coverOf(find: Find, shadow: Block): string | null {
  const slot = slotOf(find, shadow);
  const inside = slot?.input ? find(slot.parent)!.inputs[slot.input]!.block : null;
  return inside === shadow.id ? null : inside;
}

const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

export interface BlockChanges {
  /** A block as it was before. */
  was: Find;
  is: Find;
  gone: Set<string>;
  changed: [was: Block, is: Block][];
  made: Record<string, Block>;
}

/** Compares records by themselves, since one that has changed is another one. */
export function changesSince({ blocks: before }: ScriptsState, { blocks }: Target): BlockChanges {
  const { _blocks: now } = blocks;
  const gone = new Set<string>();
  const changed: BlockChanges["changed"] = [];
  const former = new Map<string, Block>();
  for (const was of before) {
    const is = now[was.id];
    // A record altered in place would pass here as untouched, and no event would tell of it.
    if (is === was) continue;
    former.set(was.id, was);
    if (is) changed.push([was, is]);
    else gone.add(was.id);
  }
  const made = idMap<Block>();
  const isNew = new Set<string>();
  const all = Object.values(now);
  // With 5 blocks before and 1 gone, 4 now means that nothing is new and the search can be
  // skipped; 5 means that one is.
  if (all.length !== before.length - gone.size) {
    const known = new Set(before.map(({ id }) => id));
    for (const block of all) {
      if (known.has(block.id)) continue;
      made[block.id] = block;
      isNew.add(block.id);
    }
  }
  return {
    // Only replaced and vanished records are kept aside; for the rest, the live record is also the
    // former one. Without isNew, a new block would seem to have been there before.
    was: (id) => former.get(id) ?? (isNew.has(id) ? undefined : now[id]),
    is: (id) => now[id],
    gone,
    changed,
    made,
  };
}

/**
 * The events that lead from an earlier state of the scripts to what there is now, in the fewest steps that everybody can
 * follow: the code area shows them, and blocks that are the same in both are not touched.
 */
export function differenceOf(before: ScriptsState, target: Target): WorkspaceEvent[] {
  const { was: old, is: now, gone, changed, made } = changesSince(before, target);
  if (gone.size + changed.length + Object.keys(made).length === 0) return commentDifference(before, target, made);
  // Being in both sets, the block is first deleted and then created under the same id.
  const makeAnew = (block: Block) => {
    gone.add(block.id);
    made[block.id] = block;
  };
  // The same id, but another block.
  for (const [was, is] of changed) if (was.opcode !== is.opcode || was.shadow !== is.shadow) makeAnew(is);
  // Shadows go with the block that they belong to.
  for (const id of gone) {
    // The set grows while it is walked, so shadows inside a remade shadow are reached too.
    for (const child of childrenOf(old(id)!)) {
      const is = now(child);
      if (is?.shadow && old(child)?.shadow) makeAnew(is);
    }
  }

  // Blocks that survive but have to leave their place for a while. Take A, B and C in a row with B
  // deleted: C goes to the top level, B is deleted alone, then C is hung at A. Otherwise C would
  // still hang below B when B goes.
  const moved = new Set<string>();
  const lift = (id: string | null) => {
    if (id !== null && old(id) && now(id) && !gone.has(id)) moved.add(id);
  };
  for (const [was, is] of changed) {
    const [from, to] = [slotOf(old, was), slotOf(now, is)];
    // The same slot is not enough if its holder goes or is made anew, since the connection is lost
    // with it.
    if (!is.shadow && (!isSame(from, to) || gone.has(from?.parent ?? "") || (to && to.parent in made))) lift(is.id);
    if (is.shadow) lift(coverOf(now, is));
  }
  // Shadows come and go only where nothing lies over them.
  for (const id of gone) if (old(id)!.shadow) lift(coverOf(old, old(id)!));
  for (const id in made) if (made[id]!.shadow) lift(coverOf(now, made[id]!));
  // What hung at a block that goes, or comes anew, has another parent, though its own record may be the same.
  for (const id of gone) for (const child of childrenOf(old(id)!)) if (!old(child)?.shadow) lift(child);

  const events: WorkspaceEvent[] = [];
  for (const id of moved) {
    const { topLevel, x = 0, y = 0 } = now(id)!;
    if (!topLevel || !old(id)!.topLevel) events.push({ type: "move", blockId: id, newCoordinate: { x, y } });
  }
  for (const id of gone) {
    const { parent } = old(id)!;
    // Only the topmost of a connected group gets an event, with the rest in its ids. A gone block
    // below a surviving one gets its own.
    if (parent === null || !gone.has(parent))
      events.push({ type: "delete", blockId: id, ids: idsWithin(old, id, gone) });
  }
  // The xml is built from made alone, so survivors that belong inside a new block are left to
  // connect, once their holder exists.
  const roots = Object.values(made).filter(({ parent }) => parent === null || !(parent in made));
  for (const { id } of roots) events.push({ type: "create", blockId: id, xml: blockToXml(made, id, target.comments) });

  const connect = ({ id }: Block): void => {
    const slot = slotOf(now, now(id)!);
    if (slot) events.push({ type: "move", blockId: id, newParentId: slot.parent, newInputName: slot.input });
  };
  // Shadows take their inputs before the lifted blocks that cover them come back.
  for (const root of roots) if (root.shadow) connect(root);
  for (const [was, is] of changed) {
    if (gone.has(is.id)) continue;
    const { mutation } = is;
    // Told before ordinary blocks are hung in, so one that belongs in an input of the new mutation
    // finds its holder already changed.
    if (mutation && !isSame(was.mutation, mutation)) {
      events.push({ type: "change", blockId: is.id, element: "mutation", newValue: mutationToXml(mutation) });
    }
    for (const { name, value, id } of Object.values(is.fields)) {
      const former = was.fields[name];
      if (former && former.value === value && (former.id ?? null) === (id ?? null)) continue;
      events.push({ type: "change", blockId: is.id, element: "field", name, newValue: id ?? value });
    }
    const { topLevel, x = 0, y = 0 } = is;
    if (topLevel && was.topLevel && (was.x !== is.x || was.y !== is.y)) {
      events.push({ type: "move", blockId: is.id, newCoordinate: { x, y } });
    }
  }
  // A survivor can now be hung into new blocks as well; one that stays at the top level has no
  // slot and yields no event.
  for (const id of moved) connect(now(id)!);
  for (const root of roots) if (!root.shadow) connect(root);
  return [...events, ...commentDifference(before, target, made)];
}

/**
 * An uncovered shadow is listed twice, as block and as shadow, so callers have to bear repeated
 * ids.
 */
const childrenOf = ({ next, inputs }: Block): string[] =>
  [next, ...Object.values(inputs).flatMap(({ block, shadow }) => [block, shadow])].filter((id) => id !== null);

/** A block and what hangs in and below it, as far as it is listed. */
function idsWithin(find: Find, first: string, listed: ReadonlySet<string>): string[] {
  const found = new Set([first]);
  for (const id of found) for (const child of childrenOf(find(id)!)) if (listed.has(child)) found.add(child);
  return [...found];
}

function commentDifference(
  before: ScriptsState,
  { blocks, comments }: Target,
  made: Record<string, Block>,
): WorkspaceEvent[] {
  const events: WorkspaceEvent[] = [];
  const old = new Map(before.comments.map(({ was }) => [was.id, was]));
  const now = new Map(Object.values(comments).map((comment) => [comment.id, comment]));
  for (const { id, blockId } of old.values()) {
    const comment = now.get(id);
    // With its former block gone, the comment is left to the delete event of that block.
    const isWithBlock = blockId !== null && !blocks.getBlock(blockId);
    if ((!comment || comment.blockId !== blockId) && !isWithBlock)
      events.push({ type: "comment_delete", commentId: id });
  }
  for (const comment of now.values()) {
    const { id: commentId, blockId, text, x, y, width, height, minimized } = comment;
    const former = old.get(commentId);
    const xy = { x: x ?? 0, y: y ?? 0 };
    if (!former || former.blockId !== blockId) {
      if (blockId !== null && blockId in made) continue;
      const contents = { text, xy, width, height, minimized };
      events.push({ type: "comment_create", commentId, blockId, ...contents, xml: commentToXml(comment) });
      continue;
    }
    if (former.x !== x || former.y !== y) events.push({ type: "comment_move", commentId, newCoordinate: xy });
    const contents = { text, width, height, minimized };
    const { text: oldText, width: oldWidth, height: oldHeight, minimized: oldMinimized } = former;
    if (!isSame(contents, { text: oldText, width: oldWidth, height: oldHeight, minimized: oldMinimized })) {
      events.push({ type: "comment_change", commentId, newContents: contents });
    }
  }
  return events;
}

/** The same for the variables that a code area shows: those of its target and of the stage. */
export function variableDifference(
  before: readonly ScriptsState["variables"][],
  after: readonly ScriptsState["variables"][],
): { first: WorkspaceEvent[]; last: WorkspaceEvent[] } {
  // The first list counts as shared and later ones as local: a variable that goes from the first
  // to the second under the same id yields var_move with isLocal true.
  const list = (states: readonly ScriptsState["variables"][]) =>
    new Map(
      states.flatMap((state, i) => state.map((each) => [each.variable.id, { ...each, isLocal: i > 0 }] as const)),
    );
  const [old, now] = [list(before), list(after)];
  const first: WorkspaceEvent[] = [];
  const last: WorkspaceEvent[] = [];
  // Deletions wait in last, so that the block events in between can remove the uses of a variable
  // before it goes. New variables come in first, ahead of the blocks that use them.
  for (const varId of old.keys()) if (!now.has(varId)) last.push({ type: "var_delete", varId });
  for (const [varId, { variable, name, isCloud, isLocal }] of now) {
    const former = old.get(varId);
    if (!former) {
      first.push({ type: "var_create", varId, varName: name, varType: variable.type, isLocal, isCloud });
      continue;
    }
    if (former.name !== name) first.push({ type: "var_rename", varId, oldName: former.name, newName: name });
    if (former.isLocal !== isLocal || former.isCloud !== isCloud)
      first.push({ type: "var_move", varId, isLocal, isCloud });
  }
  return { first, last };
}
