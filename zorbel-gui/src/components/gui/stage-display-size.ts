import type { Size } from "#widgets/geometry.ts";
import {
  EDITOR_WIDTH_WITHOUT_STAGE,
  STAGE_DIMENSION_DEFAULTS,
  STAGE_DISPLAY_SIZES,
  STAGE_SIZE_MODES,
  STANDARD_STAGE_WIDTH,
  type StageDisplaySize,
  type StageSizeMode,
} from "../../lib/layout-constants.ts";
import { getStageDimensions } from "../stage/stage-dimensions.ts";

const STANDARD_STAGE_HEIGHT = 360;
const LEAST_PAGE = { width: 1024, height: 640 };

/**
 * The page grows with a stage that is larger than the standard one, and never shrinks with a smaller one. A size of
 * fixed width needs no more room than it takes, and null, a hidden one, needs none.
 */
export function leastPageSize(stage: Size | null, displaySize: StageDisplaySize) {
  if (!stage) return { minWidth: LEAST_PAGE.width, minHeight: LEAST_PAGE.height };
  const isFixed = "width" in STAGE_DIMENSION_DEFAULTS[displaySize];
  const shown = isFixed ? getStageDimensions(displaySize, stage, false) : stage;
  const excess = (side: "width" | "height", standard: number) =>
    Math.max(0, Math.min(stage[side], shown[side]) - standard);
  return {
    minWidth: LEAST_PAGE.width + excess("width", STANDARD_STAGE_WIDTH),
    minHeight: LEAST_PAGE.height + excess("height", STANDARD_STAGE_HEIGHT),
  };
}

/** From this window width on there is room for the stage in full size. */
export const fullSizeWidth = (stage: Size): number =>
  EDITOR_WIDTH_WITHOUT_STAGE + Math.max(STANDARD_STAGE_WIDTH, stage.width);

/** The size at which the stage is drawn. */
export const resolveStageSize = (mode: StageSizeMode, isFullSizeWindow: boolean): StageDisplaySize =>
  mode === STAGE_SIZE_MODES.full && !isFullSizeWindow ? STAGE_DISPLAY_SIZES.constrained : mode;
