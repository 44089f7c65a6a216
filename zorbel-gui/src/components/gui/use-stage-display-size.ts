import { useCallback, useMemo, useSyncExternalStore } from "react";
import type { StageDisplaySize } from "../../lib/layout-constants.ts";
import { useEditorState } from "../../lib/store-hooks.ts";
import { fullSizeWidth, resolveStageSize } from "./stage-display-size.ts";

/** Whether a media query holds now; follows the window. */
function useMediaQuery(query: string): boolean {
  // A new list makes the browser bring all styles up to date, and the answer is asked for at every drawing.
  const list = useMemo(() => matchMedia(query), [query]);
  const subscribe = useCallback(
    (listener: () => void) => {
      list.addEventListener("change", listener);
      return () => list.removeEventListener("change", listener);
    },
    [list],
  );
  return useSyncExternalStore(subscribe, () => list.matches);
}

export function useStageDisplaySize(): StageDisplaySize {
  const mode = useEditorState((state) => state.zorbelGui.stageSize.stageSize);
  const stage = useEditorState((state) => state.zorbelGui.customStageSize);
  return resolveStageSize(mode, useMediaQuery(`(min-width: ${fullSizeWidth(stage)}px)`));
}
