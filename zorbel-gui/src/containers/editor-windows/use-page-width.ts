import { useSyncExternalStore } from "react";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { editorWindowsOf } from "./editor-windows.ts";
import { pageWidthOf } from "./places.ts";

/**
 * How wide a page is on which the scripts, costumes and sounds have as much room beside the stage as in the active
 * window. Nothing while they stand in columns: then it is the page itself.
 */
export function usePageWidth(): number | undefined {
  const windows = editorWindowsOf(useEditorStore());
  const isInWindows = useEditorState((state) => state.zorbelGui.pq.customUI);
  const width = useSyncExternalStore(windows.subscribe, () => {
    const { activeId, places } = windows.getDesk();
    const place = places[activeId ?? ""];
    return place && pageWidthOf(place);
  });
  return isInWindows ? width : undefined;
}
