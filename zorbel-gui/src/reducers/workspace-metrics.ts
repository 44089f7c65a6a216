import { slice } from "#widgets/slice.ts";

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

const UPDATE_METRICS = "zorbel-gui/workspace-metrics/UPDATE_METRICS";

export const workspaceMetricsReducer = slice<WorkspaceMetricsState>(initialState, {
  [UPDATE_METRICS]: (state, { targetID, scrollX, scrollY, scale }) => ({
    ...state,
    targets: { ...state.targets, [targetID]: { scrollX, scrollY, scale } },
  }),
});

export const updateWorkspaceMetrics = (metrics: WorkspaceMetrics) => ({
  type: UPDATE_METRICS,
  ...metrics,
});
