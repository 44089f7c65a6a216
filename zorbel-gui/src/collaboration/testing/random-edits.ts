/*
 * Imitates somebody at work in the code area by building workspace events and handing them to
 * `blocklyListen` of a target, with no editor involved. An act picks a block, variable or comment
 * from the target's present state and tells one event or several. These take effect at once, and
 * later steps build on them, so their order within an act matters. At the end the acts are wrapped
 * as moves that choose their target themselves. Choices come from the given `Chance`, while ids
 * come from `newId`.
 */
import type { BlockRecord } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import { SCALAR } from "#runtime/model/variable.ts";
import type { WorkspaceEvent } from "#runtime/model/workspace-events.ts";
import { newId } from "#runtime/util/ids.ts";
import type { VirtualMachine } from "#runtime/vm.ts";

/** A whole number below the given one. */
type Random = (below: number) => number;

/** The code area of a sprite, in which somebody works. */
interface Place {
  target: Target;
  random: Random;
  tell(event: WorkspaceEvent): void;
}

/**
 * Gives undefined for an empty list, which the acts take as having nothing to do.
 */
const pick = <Item>(random: Random, items: readonly Item[]): Item | undefined => items[random(items.length)];
const blocksOf = ({ target }: Place) => Object.values(target.blocks._blocks);
/**
 * Shadows belong to the input that they fill, so they are not dragged or deleted by themselves.
 */
const realBlocks = (place: Place) => blocksOf(place).filter(({ shadow }) => !shadow);
/**
 * Tells by the opcode whether a block stands in a stack or gives a value: `looks_say` does the
 * former, `operator_add` the latter. Hats count as stack blocks, since others can go below them.
 */
const isStack = ({ opcode }: Readonly<BlockRecord>) => !/^(data_variable|operator_|argument_)/.test(opcode);
const isHat = ({ opcode }: Readonly<BlockRecord>) => /^(event_when|procedures_definition)/.test(opcode);

/**
 * Sevenths and thirds give long fractions, such as 100 / 7 = 14.2857…, so that positions do not
 * happen to be whole numbers.
 */
const spot = (random: Random) => ({ x: random(5000) / 7, y: random(5000) / 3 });
/** Comments stand at whole thousandths. */
const corner = (random: Random) => ({ x: random(5e5) / 1000, y: random(5e5) / 1000 });
const at = (random: Random) => {
  const { x, y } = spot(random);
  return `x="${x}" y="${y}"`;
};

/** Takes a block out of its script, as the first half of a drag does. */
function unplug({ target, random, tell }: Place, { id, topLevel }: Readonly<BlockRecord>): void {
  // A block at the top level is free already. The move names no parent, which is what sets the
  // block free.
  if (!topLevel && target.blocks.getBlock(id)) tell({ type: "move", blockId: id, newCoordinate: spot(random) });
}

/**
 * Puts a block that already stands free into a random place of another script. Does nothing if
 * there is no place for it.
 */
function drop(place: Place, block: Readonly<BlockRecord>): void {
  const { random, target, tell } = place;
  // The block and what hangs on it are no possible places, or it would end up inside itself.
  const inside = new Set(target.blocks.collectBlocks(block.id));
  const others = realBlocks(place).filter((other) => !inside.has(other.id));
  // A stack block can go below another, where the name is null, or into a repeat loop. A reporter
  // can go where an input has a shadow, and an input that holds just its shadow counts as free.
  const wanted = isStack(block)
    ? others
        .filter(isStack)
        .flatMap((other) => [
          { other, name: null, former: other.next },
          ...(other.opcode === "control_repeat"
            ? [{ other, name: "SUBSTACK", former: other.inputs.SUBSTACK?.block ?? null }]
            : []),
        ])
    : others.flatMap((other) =>
        Object.values(other.inputs).flatMap(({ name, block: former, shadow }) =>
          shadow ? [{ other, name, former: former === shadow ? null : former }] : [],
        ),
      );
  const slot = pick(random, wanted);
  if (!slot) return;
  // The former block leaves first, so that the place is empty when the new one arrives. Dropping
  // X, Y below A in A, B moves B under Y and then X under A, which gives A, X, Y, B.
  if (slot.former) {
    // Whoever was there goes below the new one, or stands free.
    const last = isStack(block) ? lastOf(target, block.id) : null;
    if (last) tell({ type: "move", blockId: slot.former, newParentId: last });
    else tell({ type: "move", blockId: slot.former, newCoordinate: spot(random) });
  }
  tell({ type: "move", blockId: block.id, newParentId: slot.other.id, newInputName: slot.name });
}

function lastOf({ blocks }: Target, id: string): string {
  // Follows the stack down; a block with nothing below it is its own last.
  for (let next = blocks.getNextBlock(id); next; next = blocks.getNextBlock(id)) id = next;
  return id;
}

/**
 * A sprite can use its own variables and those of the stage. Lists and broadcasts are left out.
 */
const variablesOf = ({ target }: Place) =>
  [target, target.runtime.getTargetForStage()!].flatMap(({ variables }) =>
    Object.values(variables).filter(({ type }) => type === SCALAR),
  );

function remove({ target, tell }: Place, id: string): void {
  // The ids are collected before the event is told, while the blocks still exist. They include
  // what hangs on the block, so whatever should stay has to be moved away first.
  tell({ type: "delete", blockId: id, ids: target.blocks.collectBlocks(id) });
}

/** What people do in the code area, as the events that it raises for it. */
const acts: Record<string, (place: Place) => void> = {
  // Tells of a whole script in a single event: a hat, below it a loop of 10 rounds, and in that a
  // `looks_say`.
  addScript({ random, tell }) {
    const text = (value: number) => `<shadow type="text" id="${newId()}"><field name="TEXT">${value}</field></shadow>`;
    const say = `<block type="looks_say" id="${newId()}"><value name="MESSAGE">${text(random(99))}</value></block>`;
    const times = `<value name="TIMES">${text(10)}</value>`;
    const repeat = `<block type="control_repeat" id="${newId()}">${times}<statement name="SUBSTACK">${say}</statement></block>`;
    const xml = `<block type="event_whenflagclicked" id="${newId()}" ${at(random)}><next>${repeat}</next></block>`;
    tell({ type: "create", xml });
  },
  addReporter(place) {
    const { random, tell } = place;
    const used = pick(random, variablesOf(place));
    if (!used) return;
    const field = `<field name="VARIABLE" id="${used.id}" variabletype="">${used.name}</field>`;
    const xml = `<block type="data_variable" id="${newId()}" ${at(random)}>${field}</block>`;
    tell({ type: "create", xml });
    // The block just created was added last and has no blocks inside it, so the last entry is the
    // reporter itself.
    drop(place, blocksOf(place).at(-1)!);
  },
  drag(place) {
    const block = pick(
      place.random,
      realBlocks(place).filter((each) => !isHat(each)),
    );
    if (!block) return;
    unplug(place, block);
    // Lands in another script two times in three and otherwise stays free.
    if (place.random(3)) drop(place, block);
    else place.tell({ type: "move", blockId: block.id, newCoordinate: spot(place.random) });
  },
  moveScript(place) {
    const block = pick(
      place.random,
      blocksOf(place).filter(({ topLevel }) => topLevel),
    );
    if (block) place.tell({ type: "move", blockId: block.id, newCoordinate: spot(place.random) });
  },
  deleteBlock(place) {
    const block = pick(place.random, realBlocks(place));
    if (!block) return;
    // Half the time the blocks below are kept; otherwise they are deleted along with the block.
    if (block.next && place.random(2)) {
      // What follows moves up.
      const slot = Object.values(place.target.blocks.getBlock(block.parent ?? "")?.inputs ?? {}).find(
        (input) => input.block === block.id,
      );
      // The input was looked up before this, since the parent no longer points to the block
      // afterwards.
      unplug(place, block);
      const { parent, next } = block;
      if (parent) place.tell({ type: "move", blockId: next, newParentId: parent, newInputName: slot?.name });
      else place.tell({ type: "move", blockId: next, newCoordinate: spot(place.random) });
    }
    remove(place, block.id);
  },
  /** The menu of a block puts another one in its place, with the same ids. */
  switchBlock(place) {
    const { random, target, tell } = place;
    const block = pick(
      random,
      blocksOf(place).filter(({ opcode }) => /^looks_(say|think)$/.test(opcode)),
    );
    if (!block) return;
    const { id, opcode, parent } = block;
    const holder = target.blocks.getBlock(parent ?? "");
    const slot = Object.values(holder?.inputs ?? {}).find((input) => input.block === id);
    // Parent, input and XML must be read before the removal, as nothing can be looked up by this
    // id after it.
    const xml = target.blocks.blockToXML(id, target.comments);
    const other = opcode === "looks_say" ? "looks_think" : "looks_say";
    remove(place, id);
    // `replace` with a string changes the first match only, which is the block itself; blocks of
    // the same kind further inside stay as they are.
    tell({ type: "create", xml: xml.replace(`type="${opcode}"`, `type="${other}"`) });
    // The new block arrives free and goes back to its place. Without a slot it was the next block
    // of the holder, and the input name stays undefined.
    if (holder) tell({ type: "move", blockId: id, newParentId: holder.id, newInputName: slot?.name });
  },
  type(place) {
    const field = pick(
      place.random,
      blocksOf(place).filter(({ opcode, topLevel }) => opcode === "text" && !topLevel),
    );
    // Typing 123 raises an event for each key, so the same field changes three times in a row.
    for (const value of ["1", "12", "123"])
      if (field) place.tell({ type: "change", element: "field", name: "TEXT", blockId: field.id, newValue: value });
  },
  addVariable({ random, tell }) {
    // Just 20 names, so that different users often pick the same one.
    const varName = `variable ${random(20)}`;
    tell({ type: "var_create", varId: newId(), varName, varType: "", isLocal: random(2) === 1, isCloud: false });
  },
  renameVariable(place) {
    const variable = pick(place.random, variablesOf(place));
    if (!variable) return;
    const newName = `renamed ${place.random(1e6)}`;
    place.tell({ type: "var_rename", varId: variable.id, oldName: variable.name, newName });
  },
  moveVariable(place) {
    const variable = pick(place.random, variablesOf(place));
    if (!variable) return;
    // Variables of the stage cannot be local, and a local one is not made a cloud variable.
    const isLocal = !place.target.isStage && place.random(2) === 1;
    place.tell({ type: "var_move", varId: variable.id, isLocal, isCloud: !isLocal && place.random(4) === 0 });
  },
  deleteVariable(place) {
    const variable = pick(place.random, variablesOf(place));
    // Goes on in only one of three cases, so that variables do not run out.
    if (!variable || place.random(3)) return;
    // The blocks that use the variable go before it does. `Object.values` returns a list of its
    // own, so removing blocks does not disturb the loop.
    for (const { id, fields } of blocksOf(place)) {
      if (Object.values(fields).some((field) => field.id === variable.id)) remove(place, id);
    }
    place.tell({ type: "var_delete", varId: variable.id });
  },
  replaceVariable(place) {
    const [variable, other] = [pick(place.random, variablesOf(place)), pick(place.random, variablesOf(place))];
    if (!variable || !other || variable === other) return;
    // Fields are pointed at the other variable first, so that none still refers to the old one
    // when it is deleted.
    for (const { id, fields } of blocksOf(place)) {
      for (const { id: used, name } of Object.values(fields)) {
        if (used === variable.id)
          place.tell({ type: "change", element: "field", blockId: id, name, newValue: other.id });
      }
    }
    place.tell({ type: "var_delete", varId: variable.id, replacedBy: other.id });
  },
  comment(place) {
    const { random, target, tell } = place;
    const known = pick(random, Object.values(target.comments));
    const commentId = known?.id ?? newId();
    const contents = { text: `note ${random(99)}`, width: 100 + random(99), height: 200 };
    const free = { type: "comment_create", commentId: newId(), ...contents, xy: corner(random), minimized: false };
    const chosen = random(5);
    const block = pick(
      random,
      realBlocks(place).filter((each) => !each.comment),
    );
    // Without a comment there is nothing to change, so a new one is made. Choice 1 also ends in
    // the last branch if each block has a comment already.
    if (chosen === 0 || !known) tell(free);
    else if (chosen === 1 && block) tell({ ...free, blockId: block.id });
    else if (chosen === 2) tell({ type: "comment_delete", commentId });
    else if (chosen === 3) tell({ type: "comment_move", commentId, newCoordinate: corner(random) });
    else tell({ type: "comment_change", commentId, newContents: contents });
  },
  editCustomBlock(place) {
    const { random, tell } = place;
    const mutation = (code: string, ids: string[]) =>
      `<mutation proccode="${code}" argumentids='${JSON.stringify(ids)}' warp="false"></mutation>`;
    const call = pick(
      random,
      blocksOf(place).filter(({ opcode }) => opcode === "procedures_call"),
    );
    // Starts a call without arguments if there is none, and otherwise in one of four cases.
    if (!call || random(4) === 0) {
      const xml = `<block type="procedures_call" id="${newId()}" ${at(random)}>${mutation("hop", [])}</block>`;
      tell({ type: "create", xml });
      return;
    }
    const ids = Object.keys(call.inputs);
    if (random(2)) {
      const [slot, shadow] = [newId(), newId()];
      // The shadow has to exist before it can be moved into the new input, and both happen before
      // the mutation lists that input.
      tell({ type: "create", xml: `<shadow type="text" id="${shadow}" x="0" y="0"><field name="TEXT"/></shadow>` });
      tell({ type: "move", blockId: shadow, newParentId: call.id, newInputName: slot });
      ids.push(slot);
    } else {
      // A block that covers the shadow is set free first, so that it does not depend on the input
      // that goes. Without arguments nothing is found here.
      const gone = call.inputs[ids.pop() ?? ""];
      if (gone?.block && gone.block !== gone.shadow)
        tell({ type: "move", blockId: gone.block, newCoordinate: spot(random) });
    }
    // Keeps one `%s` for each id, in the same order: two arguments give "hop %s %s".
    const newValue = mutation(`hop ${ids.map(() => "%s").join(" ")}`, ids);
    tell({ type: "change", element: "mutation", blockId: call.id, newValue });
  },
};

/** What people do in the code area of a sprite, by name. */
export const scriptMoves = Object.fromEntries(
  Object.entries(acts).map(([name, act]) => {
    const move = ({ runtime }: VirtualMachine, chance: { below: Random }) => {
      // Wrapped in a function because `below` needs its `this`; passed on bare, it would lose it.
      const random: Random = (below) => chance.below(below);
      // Clones are left out. The stage is an original too, so there is something to pick.
      const target = pick(
        random,
        runtime.targets.filter(({ isOriginal }) => isOriginal),
      )!;
      act({ target, random, tell: (event) => target.blocks.blocklyListen(event) });
    };
    return [name, move];
  }),
);
