import { slice } from "#widgets/slice.ts";
import { STAGE_SIZE_MODES, type StageSizeMode } from "../lib/layout-constants.ts";

export interface StageSizeState {
  stageSize: StageSizeMode;
}
const initialState: StageSizeState = { stageSize: STAGE_SIZE_MODES.full };

const SET_STAGE_SIZE = "zorbel-gui/StageSize/SET_STAGE_SIZE";

export const stageSizeReducer = slice<StageSizeState>(initialState, {
  [SET_STAGE_SIZE]: (_state, { stageSize }) => ({ stageSize }),
});

export const setStageSizeMode = (stageSize: StageSizeMode) => ({ type: SET_STAGE_SIZE, stageSize });
