import type { WorkspaceComment } from "#block-kit/comments/comment.ts";
import { blockToXml } from "#runtime/model/block-xml.ts";
import { placeAt } from "#runtime/model/places.ts";
import { type BlockRecord, idMap } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import type { WorkspaceEvent } from "#runtime/model/workspace-events.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../lib/addon-hooks.ts";
import { codeHooks } from "../../lib/editor-hooks/code.ts";
import { changesSince, differenceOf, variableDifference } from "./difference.ts";
import { type ScriptsState, takeScripts, takeVariables } from "./scripts-state.ts";

/** The code area also shows the variables of the stage. */
function shownVariables(target: Target): ScriptsState["variables"][] {
  const stage = target.runtime.getTargetForStage();
  return (stage && stage !== target ? [stage, target] : [target]).map(takeVariables);
}

/**
 * Runs a change and lets the code area follow in the fewest steps. `answer` takes what has to be done first for somebody
 * who holds in his hand what others have changed.
 */
export function showInCodeArea(
  { editingTarget: target, runtime }: VirtualMachine,
  change: () => void,
  answer: ((target: Target, events: WorkspaceEvent[]) => void) | null,
): void {
  if (!target) {
    change();
    return;
  }
  const before = takeScripts(target);
  const variables = shownVariables(target);
  change();
  // Another one comes on screen as a whole.
  if (runtime.editingTarget !== target || !runtime.targets.includes(target)) return;
  const claim = answer ? [...claimHeld(target, before, variables), ...claimEdited(target, before)] : [];
  if (claim.length > 0) answer!(target, claim);
  const { first, last } = variableDifference(variables, shownVariables(target));
  const events = [...first, ...differenceOf(before, target), ...last];
  if (events.length > 0) codeHooks.showEditsOfOthers(target.id, events);
}

/** The comment whose text this is. */
function commentOf(input: unknown): WorkspaceComment | undefined {
  const comments = AddonHooks.blockly?.getCodeWorkspace()?.getTopComments() ?? [];
  return (comments as unknown as WorkspaceComment[]).find(({ view }) => view?.textarea === input);
}

/** The code area tells of a comment when its text has come to rest. The others see it grow. */
export function tellTypedComments({ runtime }: VirtualMachine): void {
  let before: { input: unknown; text: string } | null = null;
  globalThis.document?.addEventListener("beforeinput", ({ target: input }) => {
    before = input instanceof HTMLTextAreaElement ? { input, text: input.value } : null;
  });
  globalThis.document?.addEventListener("input", ({ target: input }) => {
    const comment = runtime.scriptKeeper?.isShowing && commentOf(input);
    if (!comment) return;
    const contents = {
      ...(before?.input === input && { oldContents: { text: before.text } }),
      newContents: { text: (input as HTMLTextAreaElement).value },
    };
    const event = { type: "comment_change", commentId: comment.id, ...contents, workspaceId: comment.workspace.id };
    runtime.editingTarget?.blocks.blocklyListen(event);
  });
}

/** The same for a comment in which somebody is writing. */
function claimEdited({ comments }: Target, before: ScriptsState): WorkspaceEvent[] {
  const edited = commentOf(globalThis.document?.activeElement);
  const was = before.comments.find(({ was }) => was.id === edited?.id)?.was;
  if (!was || comments[was.id]) return [];
  const { id: commentId, x, y, ...contents } = was;
  const place = x !== null && y !== null ? { xy: { x, y } } : {};
  return [{ type: "comment_create", commentId, ...contents, ...place }];
}

/** Whoever drags a block or types into it keeps it: it comes back when others delete it or put it elsewhere. */
function claimHeld(
  target: Target,
  before: ScriptsState,
  variables: readonly ScriptsState["variables"][],
): WorkspaceEvent[] {
  const held = codeHooks.heldBlock();
  if (!held) return [];
  const { blocks } = target;
  const { was: old, gone } = changesSince(before, target);
  const was = old(held.id);
  if (!was) return [];
  const is = blocks.getBlock(held.id);
  if (is) {
    const isTaken = held.isDragged && was.topLevel && !is.topLevel;
    return isTaken ? [{ type: "move", blockId: was.id, newCoordinate: { x: was.x ?? 0, y: was.y ?? 0 } }] : [];
  }
  let top = was;
  while (top.parent && gone.has(top.parent)) top = old(top.parent)!;
  const lost = idMap<Readonly<BlockRecord>>();
  for (const id of gone) lost[id] = old(id)!;
  const { x, y } = top.topLevel ? { x: top.x ?? 0, y: top.y ?? 0 } : placeAt(blocks, top.parent!);
  lost[top.id] = { ...top, topLevel: true, x, y };
  const ids = [top.id];
  for (const id of ids) {
    const { next, inputs } = lost[id]!;
    const inside = Object.values(inputs).flatMap(({ block, shadow }) => [...new Set([block, shadow])]);
    for (const child of [next, ...inside]) if (child && lost[child]) ids.push(child);
  }
  // They may have gone with a variable.
  const used = new Set(ids.flatMap((id) => Object.values(lost[id]!.fields).map((field) => field.id)));
  const events = variableDifference(shownVariables(target), variables).first.filter(
    ({ type, varId }) => type === "var_create" && used.has(varId),
  );
  events.push({ type: "create", blockId: top.id, xml: blockToXml(lost, top.id), ids });
  const parent = blocks.getBlock(top.parent ?? "");
  if (!parent) return events;
  const slot = Object.values(old(parent.id)!.inputs).find(({ block }) => block === top.id);
  const isFree = slot ? parent.inputs[slot.name]?.block === parent.inputs[slot.name]?.shadow : parent.next === null;
  if (isFree) events.push({ type: "move", blockId: top.id, newParentId: parent.id, newInputName: slot?.name });
  return events;
}
