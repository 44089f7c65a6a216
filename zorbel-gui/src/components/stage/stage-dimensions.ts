import type { Size } from "#widgets/geometry.ts";
import { stageHooks } from "../../lib/editor-hooks/stage.ts";
import { STAGE_DIMENSION_DEFAULTS, STANDARD_STAGE_WIDTH, type StageDisplaySize } from "../../lib/layout-constants.ts";

/** The stage as shown. */
export interface StageDimensions extends Size {
  /** The stage's own size, in stage units. */
  widthDefault: number;
  heightDefault: number;
  /** Displayed width divided by the stage's own width; not rounded. */
  scale: number;
}

/** Room for the stage header above the picture, in the player and in full screen. */
export const HEADER_HEIGHT = 44;
/** The same in the editor. */
export const getEditorHeaderHeight = (): number => stageHooks.headerHeight.apply(HEADER_HEIGHT);
const FULL_SCREEN_MARGIN = 8;
/** The stage's border, left and right or above and below together. */
export const STAGE_BORDERS = 2;

const rounded = (width: number, height: number, scale: number, stage: Size): StageDimensions => ({
  width: Math.round(width),
  height: Math.round(height),
  widthDefault: stage.width,
  heightDefault: stage.height,
  scale,
});

/** The address of an embedded page may bound the scale, as in `?scale=1`. */
function greatestWidth(stage: Size): number {
  const scale = Number(new URLSearchParams(window.location.search).get("scale"));
  return scale > 0 ? Math.min(window.innerWidth, scale * stage.width) : window.innerWidth;
}

/** How large the stage is shown in the editor, or as large as the window allows. */
export function getStageDimensions(size: StageDisplaySize, stage: Size, isFullScreen: boolean): StageDimensions {
  if (isFullScreen) {
    const { header, margin } = stageHooks.fullScreenRoom.apply({ header: HEADER_HEIGHT, margin: FULL_SCREEN_MARGIN });
    const height = window.innerHeight - header - margin;
    const width = Math.min((height * stage.width) / stage.height, greatestWidth(stage));
    return rounded(width, (width * stage.height) / stage.width, width / stage.width, stage);
  }
  const shown = STAGE_DIMENSION_DEFAULTS[size];
  const scale = "width" in shown ? shown.width / stage.width : shown.scale;
  return rounded(scale * stage.width, scale * stage.height, scale, stage);
}

/** The stage as large as a window of the editor allows. Without any room it keeps its own size. */
export function fitStageToContainer(available: Size, stage: Size): StageDimensions {
  const fitting = Math.min(available.width / stage.width, available.height / stage.height);
  const scale = fitting > 0 ? fitting : 1;
  return rounded(scale * stage.width, scale * stage.height, scale, stage);
}

/** The column that the editor keeps for the stage, however narrow the stage itself is. */
export function getLayoutWidth(size: StageDisplaySize): number {
  const shown = STAGE_DIMENSION_DEFAULTS[size];
  return "width" in shown ? shown.width : STANDARD_STAGE_WIDTH * shown.scale;
}

/** Scales what is laid out in stage pixels to the size of the stage on screen. */
export function stageScaleStyle({ width, height, widthDefault, heightDefault }: StageDimensions) {
  const x = width / widthDefault;
  const y = height / heightDefault;
  return x === 1 && y === 1 ? undefined : { transform: `scale(${x},${y})` };
}
