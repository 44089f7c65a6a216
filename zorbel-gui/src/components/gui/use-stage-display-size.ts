import { useSyncExternalStore } from "react";
import type { StageDisplaySize } from "../../lib/layout-constants.ts";
import { useEditorState } from "../../lib/store-hooks.ts";
import { fullSizeWidth, resolveStageSize } from "./stage-display-size.ts";

/** Whether a media query holds now; follows the window. */
function useMediaQuery(query: string): boolean {
  return useSyncExternalStore(
    (listener) => {
      const list = matchMedia(query);
      list.addEventListener("change", listener);
      return () => list.removeEventListener("change", listener);
    },
    () => matchMedia(query).matches,
  );
}

export function useStageDisplaySize(): StageDisplaySize {
  const mode = useEditorState((state) => state.zorbelGui.stageSize.stageSize);
  const stage = useEditorState((state) => state.zorbelGui.customStageSize);
  return resolveStageSize(mode, useMediaQuery(`(min-width: ${fullSizeWidth(stage)}px)`));
}
