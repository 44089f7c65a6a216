import { codeHooks } from "../../lib/editor-hooks/code.ts";
import { findTarget } from "../assets/items.ts";
import type { Collaboration } from "../room/room.ts";
import { carryOut } from "./carry-out.ts";
import { showInCodeArea, tellTypedComments } from "./code-area.ts";
import { noteFormerCode } from "./former-codes.ts";
import { ScriptHistory } from "./history.ts";
import { Outbox } from "./outbox.ts";
import { scriptsPart, variablesPart } from "./parts.ts";
import { readEvent } from "./written-events.ts";

/** Blocks, comments and variables: what is done to them here is told, what others do is done here. */
export function installScripts({ vm, room, edits, events, parts }: Collaboration): void {
  const { runtime } = vm;
  const isDragging = () => codeHooks.heldBlock()?.isDragged === true;
  const outbox = new Outbox(edits, isDragging);
  const history = new ScriptHistory({
    edits,
    isShared: () => room.isMember && room.project !== "",
    tell(target, events, before) {
      for (const event of events) if (event.element === "mutation") noteFormerCode(target.blocks, event);
      return outbox.add(target, events, before);
    },
    send: () => outbox.send(),
    show: (change, isFromOthers) =>
      showInCodeArea(vm, change, isFromOthers ? (target, events) => history.answer(target, events) : null),
  });
  runtime.scriptKeeper = history;
  tellTypedComments(vm);
  runtime.on("PROJECT_LOADED", () => history.clear());
  events.on("disconnected", () => history.clear());
  // A drag that ends where it began tells of no change.
  runtime.on("BLOCK_DRAG_END", () => queueMicrotask(() => outbox.send()));
  const flush = () => {
    // The code area tells what was done there a frame later. Until then, it would seem to come after what comes in.
    runtime.zorbelBlocks?.Events?.flush?.();
    outbox.send();
  };
  edits.localWork.push({ flush, isBusy: isDragging });
  parts.push(variablesPart(history), scriptsPart(history));
  edits.register("block-event", (payload) => {
    const act = [payload.event, ...(Array.isArray(payload.more) ? payload.more : [])].map(readEvent);
    const target = findTarget(vm, payload);
    if (!target) return;
    history.carryOut(() => carryOut(target, act));
    // What can be undone there stays.
    if (target !== vm.editingTarget) codeHooks.showEditsOfOthers(target.id, []);
  });
}
