import type { VirtualMachine } from "#runtime/vm.ts";
import type { TargetName } from "../messages.ts";
import type { Collaboration } from "../room/room.ts";
import { carryOut } from "./carry-out.ts";
import { ScriptHistory } from "./history.ts";
import { Outbox } from "./outbox.ts";
import { readEvent } from "./written-events.ts";

function findTarget({ runtime }: VirtualMachine, { targetId, targetName }: TargetName) {
  const known = targetId ? runtime.getTargetById(targetId) : undefined;
  return known ?? runtime.targets.find((target) => target.isOriginal && target.getName() === targetName);
}

/** Blocks, comments and variables: what is done to them here is told, what others do is done here. */
export function installScripts({ vm, room, edits }: Collaboration): void {
  const outbox = new Outbox(edits);
  const history = new ScriptHistory({
    edits,
    isShared: () => room.isMember && room.project > 0,
    isClient: () => room.isMember && !room.isHost,
    tell: (target, events) => outbox.add(target, events),
    send: () => outbox.send(),
    show: (change) => change(),
  });
  vm.runtime.scriptKeeper = history;
  vm.runtime.on("PROJECT_LOADED", () => history.clear());
  edits.register("block-event", (payload) => {
    const events = [payload.event, ...(Array.isArray(payload.more) ? payload.more : [])].map(readEvent);
    const target = findTarget(vm, payload);
    if (target) history.carryOut(() => carryOut(target.sprite.clones[0]!, events));
  });
}
