import type { Costume } from "#runtime/model/records.ts";
import { type Target, withinOneTurn } from "#runtime/model/target.ts";
import { contextOf } from "../assets/context.ts";
import { originalsOf, targetById } from "../assets/items.ts";
import { findPlace } from "../assets/shared-list.ts";
import type { EditPayloads } from "../messages.ts";
import type { Collaboration } from "../room/room.ts";
import { installExtensions } from "./extensions.ts";
import { OwnPoses } from "./own-poses.ts";
import { type Pose, type PoseField, readPose, strike } from "./poses.ts";
import { installSettings } from "./settings.ts";
import { installTargetMarks } from "./target-marks.ts";
import { arrangeLayers, layers, targetState } from "./target-state.ts";

/** Where the sprites stand and what they wear, the settings of the project and its extensions. */
export function installStage(collaboration: Collaboration) {
  const { edits, parts, room, vm } = collaboration;
  const own = new OwnPoses(collaboration);

  /** Whoever runs the project himself does not have it moved by the scripts of others. */
  const isOpen = (target: Target | undefined, byScripts: unknown): target is Target =>
    target !== undefined && !target.dragging && !(byScripts && own.isRunning);
  const take = (target: Target, pose: Partial<Pose>) => {
    if (pose.direction !== undefined) pose.direction = withinOneTurn(pose.direction);
    const open = Object.entries(pose).filter(([field]) => !own.holds(target, field as PoseField));
    strike(target, Object.fromEntries(open));
  };

  edits.register("targets-update", ({ updates, layers: order }) => {
    const byId = new Map<unknown, Target>(originalsOf(vm).map((target) => [target.id, target]));
    for (const update of Array.isArray(updates) ? updates : []) {
      const target = byId.get(update?.targetId);
      if (isOpen(target, update.byScripts) && !target.isStage) take(target, readPose(update));
    }
    if (Array.isArray(order) && !own.isRunning) arrangeLayers(vm, order);
  });

  edits.register("sprite-info-changed", ({ targetId, targetName, changedProps }) => {
    const target = targetId ? targetById(vm, targetId) : vm.runtime.getSpriteTargetByName(targetName);
    if (!target) console.warn("[Collab] Target not found for name:", targetName);
    if (!isOpen(target, false) || target.isStage) return;
    take(target, readPose(changedProps));
    vm.emitTargetsUpdate();
  });

  const wear = (worn: EditPayloads["costume-change" | "stage-costume-change"]) => {
    const target = targetById(vm, worn.targetId);
    if (target?.isStage !== worn.isStage) return;
    // Its sender may have had another order of the costumes than there is here.
    const costumes = contextOf(collaboration).known.itemsOf("costume", target).hostList(edits.confirmed);
    const { name, md5, currentCostume } = worn;
    const place = findPlace(costumes, { index: currentCostume, name, md5 });
    const entry = costumes[place];
    // It may have been renamed or drawn on since, and not everybody else knows what it was before.
    if (room.isHost && entry) Object.assign(worn, { currentCostume: place, name: entry.name, md5: entry.md5 });
    if (!isOpen(target, worn.byScripts) || own.holds(target, "costume")) return;
    const index = target.getCostumes().indexOf(entry?.thing as Costume);
    if (index >= 0 && index !== target.currentCostume) target.setCostume(index);
  };
  edits.register("costume-change", wear);
  edits.register("stage-costume-change", wear);

  installExtensions(collaboration);
  installSettings(collaboration);
  parts.push(targetState, layers);
  return {
    ...installTargetMarks(collaboration),
    /** The others learn of it by the edit itself; this one tells those who listen for the message. */
    onTargetDeleted(targetId: string): void {
      if (room.isMember && !edits.isApplying) room.send("target-deleted", { targetId, timestamp: Date.now() });
    },
    syncCurrentCostume(): void {
      if (vm.editingTarget) own.tellCostume(vm.editingTarget);
    },
  };
}
