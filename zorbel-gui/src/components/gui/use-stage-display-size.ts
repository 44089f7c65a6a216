/*
 * Picks the stage's display size from the chosen size mode and from whether the window is at least
 * as wide as the full size needs for the custom stage size. A change in either picks anew.
 */
import { useMediaQuery } from "#widgets/use-media-query.ts";
import type { StageDisplaySize } from "../../lib/layout-constants.ts";
import { useEditorState } from "../../lib/store-hooks.ts";
import { fullSizeWidth, resolveStageSize } from "./stage-display-size.ts";

export function useStageDisplaySize(): StageDisplaySize {
  const mode = useEditorState((state) => state.zorbelGui.stageSize.stageSize);
  const stage = useEditorState((state) => state.zorbelGui.customStageSize);
  return resolveStageSize(mode, useMediaQuery(`(min-width: ${fullSizeWidth(stage)}px)`));
}
