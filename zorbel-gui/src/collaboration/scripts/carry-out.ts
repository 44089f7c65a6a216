import { catalogEntry, isMouth } from "#runtime/blocks/catalog.ts";
import type { Blocks } from "#runtime/model/blocks.ts";
import { deleteVariable } from "#runtime/model/deleted-variables.ts";
import { giveToAll } from "#runtime/model/moved-variables.ts";
import type { BlockRecord } from "#runtime/model/records.ts";
import { followInScripts } from "#runtime/model/script-keeper.ts";
import type { Target } from "#runtime/model/target.ts";
import { BROADCAST } from "#runtime/model/variable.ts";
import type { WorkspaceEvent } from "#runtime/model/workspace-events.ts";
import { uniqueName } from "#runtime/util/unique-name.ts";
import { followDefinitions, noteFormerCode } from "./former-codes.ts";

/** `isTwin`: whoever made the variable or block knew that another one has its name, or lies at its place. */
type ActEvent = WorkspaceEvent & { isTwin?: unknown };

/**
 * Makes an act of somebody else, or an own one again on other scripts than before. Whoever made it knew the scripts as
 * they were then; here they may have changed. Everybody who has the same scripts ends with the same ones.
 */
export function carryOut(target: Target, events: readonly ActEvent[]): void {
  const { blocks } = target;
  for (const event of events) {
    const { type, varId = "" } = event;
    if (event.element === "mutation") noteFormerCode(blocks, event);
    const holder = [target, target.runtime.getTargetForStage()].find((each) => each?.variables[varId]);
    // The code area where it was deleted knew of some uses only.
    // Another sprite has made it its own, while this one was beginning to use it.
    if (type === "var_create" && !event.isLocal) followInScripts(blocks, () => giveToAll(varId, target));
    if (type === "var_delete" && holder) {
      followInScripts(blocks, () => deleteVariable(varId, holder, undefined, event.replacedBy));
    } else if (type === "move") blocks.blocklyListen(behindOthers(blocks, event));
    else blocks.blocklyListen(type === "var_create" ? withFreeName(target, event) : event);
  }
  for (const { type, blockId, isTwin, newParentId } of events) {
    // A slot that something was put into may have gone with an edit of the custom block.
    if (newParentId) blocks.dropFormerSlots(newParentId);
    const block = blockId && /^(create|move)$/.test(type) ? blocks.getBlock(blockId) : undefined;
    // What was to lie in a slot is nothing by itself.
    if (block?.shadow && block.topLevel) blocks.deleteBlock(block.id);
    else if (block && type === "create" && !isTwin) moveBesideOthers(blocks, block);
  }
  if (events.some(({ type, element }) => type === "create" || element === "mutation")) followDefinitions(blocks);
}

/** How far a definition goes aside, and from where on another one seems to be the same; in workspace units. */
const ASIDE = 40;
const NEAR = 8;

/** Whether a script begins where a definition does, or as far beside it as is said. */
export function isOverAnother(blocks: Blocks, { id, opcode, x = 0, y = 0 }: Readonly<BlockRecord>, way = 0): boolean {
  const isThere = (other: Readonly<BlockRecord>) =>
    Math.hypot((other.x ?? 0) - x - way, (other.y ?? 0) - y - way) < NEAR;
  return (
    opcode === "procedures_definition" &&
    blocks.getScripts().some((script) => script !== id && isThere(blocks.getBlock(script)!))
  );
}

/** Two people may have made a block at the same moment, and both code areas have found the same free place for it. */
function moveBesideOthers(blocks: Blocks, block: Readonly<BlockRecord>): void {
  let way = 0;
  while (isOverAnother(blocks, block, way)) way += ASIDE;
  if (way > 0) blocks.update(block.id, { x: (block.x ?? 0) + way, y: (block.y ?? 0) + way });
}

/** Two people may have put something into one place of a script. What comes later stands below the other's, if it can. */
function behindOthers(blocks: Blocks, event: ActEvent): ActEvent {
  const { blockId, newInputName: input, newParentId } = event;
  const parent = blocks.getBlock(newParentId ?? "");
  if (!parent || (input && !isMouth(parent.opcode, input))) return event;
  let last: Readonly<BlockRecord> | undefined;
  for (let id = input ? parent.inputs[input]?.block : parent.next; id; id = last.next) {
    last = blocks.getBlock(id);
    if (!last || last.shadow || id === blockId) return event;
  }
  const isEnd =
    last?.opcode === "control_stop" ? last.mutation?.hasnext !== "true" : catalogEntry(last?.opcode ?? "")?.terminal;
  return last && isEnd === false ? { ...event, newParentId: last.id, newInputName: null } : event;
}

/** Two people may have thought of the same name. */
function withFreeName(target: Target, event: ActEvent): WorkspaceEvent {
  if (event.isTwin || target.lookupVariableById(event.varId ?? "")) return event;
  const taken = namesBeside(target, event);
  const { varName = "" } = event;
  return taken.includes(varName) ? { ...event, varName: uniqueName(varName, taken) } : event;
}

/** Names that a variable would share with others. Messages are the same by their name, so these may. */
export function namesBeside(target: Target, { isLocal, varId, varType }: WorkspaceEvent): string[] {
  if (varType === BROADCAST) return [];
  return target.runtime.targets.flatMap((each) =>
    each.isOriginal && (each === target || each.isStage || !isLocal)
      ? Object.values(each.variables).flatMap(({ id, name, type }) => (type === varType && id !== varId ? name : []))
      : [],
  );
}
