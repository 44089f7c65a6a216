/*
 * Mirrors the runtime's targets for the interface. updateTargets replaces the whole list and
 * splits it into the sprites, keyed by id, and the stage. highlightTarget touches just the two
 * highlight fields, so a highlight outlives a new list.
 */
import type { TargetEntry } from "#runtime/model/target.ts";
import { action, slice } from "#widgets/slice.ts";

export interface TargetsState {
  sprites: Record<string, TargetEntry>;
  /** Empty until the runtime has a stage. */
  stage: Partial<TargetEntry>;
  /** Absent until the first list arrives. */
  editingTarget?: string | null;
  highlightedTargetId: string | null;
  /**
   * Milliseconds from Date.now(), set together with the id.
   */
  highlightedTargetTime: number | null;
}
const initialState: TargetsState = {
  sprites: {},
  stage: {},
  highlightedTargetId: null,
  highlightedTargetTime: null,
};

export const updateTargets = action(
  "zorbel-gui/targets/UPDATE_TARGET_LIST",
  (targets: TargetEntry[], editingTarget: string | null) => ({ targets, editingTarget }),
);
/**
 * The time is taken when the action is made, which keeps the reducer pure and lets a second
 * highlight of the same target change the state.
 */
export const highlightTarget = action("zorbel-gui/targets/HIGHLIGHT_TARGET", (targetId: string) => ({
  targetId,
  updateTime: Date.now(),
}));

/**
 * The place is counted after the stage is taken out: for a stage, A and B without layers, A gets 0
 * and B gets 1.
 */
export const targetsReducer = slice(initialState)
  .on(updateTargets, (state, { targets, editingTarget }) => ({
    ...state,
    sprites: Object.fromEntries(
      // A target that does not know its layer takes its place in the list.
      targets
        .filter((target) => !target.isStage)
        .map((target, order) => [target.id, { ...target, order: target.order ?? order }]),
    ),
    stage: targets.find((target) => target.isStage) ?? {},
    editingTarget,
  }))
  .on(highlightTarget, (state, { targetId, updateTime }) => ({
    ...state,
    highlightedTargetId: targetId,
    highlightedTargetTime: updateTime,
  }));
