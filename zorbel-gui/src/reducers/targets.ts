import type { TargetEntry } from "#runtime/model/target.ts";
import { slice } from "#widgets/slice.ts";

export interface TargetsState {
  sprites: Record<string, TargetEntry>;
  /** Empty until the runtime has a stage. */
  stage: Partial<TargetEntry>;
  /** Absent until the first list arrives. */
  editingTarget?: string | null;
  highlightedTargetId: string | null;
  highlightedTargetTime: number | null;
}
const initialState: TargetsState = {
  sprites: {},
  stage: {},
  highlightedTargetId: null,
  highlightedTargetTime: null,
};

const UPDATE_TARGET_LIST = "zorbel-gui/targets/UPDATE_TARGET_LIST";
const HIGHLIGHT_TARGET = "zorbel-gui/targets/HIGHLIGHT_TARGET";

export const targetsReducer = slice<TargetsState>(initialState, {
  [UPDATE_TARGET_LIST]: (state, { targets, editingTarget }: ReturnType<typeof updateTargets>) => ({
    ...state,
    sprites: Object.fromEntries(
      // A target that does not know its layer takes its place in the list.
      targets
        .filter((target) => !target.isStage)
        .map((target, order) => [target.id, { ...target, order: target.order ?? order }]),
    ),
    stage: targets.find((target) => target.isStage) ?? {},
    editingTarget,
  }),
  [HIGHLIGHT_TARGET]: (state, { targetId, updateTime }) => ({
    ...state,
    highlightedTargetId: targetId,
    highlightedTargetTime: updateTime,
  }),
});

export const updateTargets = (targets: TargetEntry[], editingTarget: string | null) => ({
  type: UPDATE_TARGET_LIST,
  targets,
  editingTarget,
});
export const highlightTarget = (targetId: string) => ({ type: HIGHLIGHT_TARGET, targetId, updateTime: Date.now() });
