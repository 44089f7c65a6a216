import { action, slice } from "#widgets/slice.ts";

export interface WorkspaceView {
  /** From the edge where reading starts. */
  scrollX: number;
  scrollY: number;
  scale: number;
}
/** The view of one target's code area. */
export interface WorkspaceMetrics extends WorkspaceView {
  targetID: string;
}
export interface WorkspaceMetricsState {
  /** Where each target's code area was left. */
  targets: Record<string, WorkspaceView>;
}
const initialState: WorkspaceMetricsState = { targets: {} };

export const updateWorkspaceMetrics = action(
  "zorbel-gui/workspace-metrics/UPDATE_METRICS",
  (metrics: WorkspaceMetrics) => ({ ...metrics }),
);

export const workspaceMetricsReducer = slice(initialState).on(
  updateWorkspaceMetrics,
  (state, { targetID, scrollX, scrollY, scale }) => ({
    ...state,
    targets: { ...state.targets, [targetID]: { scrollX, scrollY, scale } },
  }),
);
