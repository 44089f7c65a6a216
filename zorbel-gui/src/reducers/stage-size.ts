/*
 * Keeps the stage size mode, full at the start and changed by setStageSizeMode.
 */
import { action, slice } from "#widgets/slice.ts";
import { STAGE_SIZE_MODES, type StageSizeMode } from "../lib/layout-constants.ts";

export interface StageSizeState {
  stageSize: StageSizeMode;
}
const initialState: StageSizeState = { stageSize: STAGE_SIZE_MODES.full };

export const setStageSizeMode = action("zorbel-gui/StageSize/SET_STAGE_SIZE", (stageSize: StageSizeMode) => ({
  stageSize,
}));

/**
 * The new state is built from the action alone, so another field would need carrying over here.
 */
export const stageSizeReducer = slice(initialState).on(setStageSizeMode, (_state, { stageSize }) => ({ stageSize }));
