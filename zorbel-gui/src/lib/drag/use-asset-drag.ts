import { useEffect, useRef } from "react";
import type { AssetDragState } from "../../reducers/asset-drag.ts";
import { useEditorStore } from "../store-hooks.ts";

interface Handlers {
  onStart: () => void;
  /** Gets the record as it was before the end, with its place and what it carried. */
  onEnd: (drag: AssetDragState) => void;
}

/**
 * Tells when a sprite, costume, sound or backpack item begins to be dragged and when it is dropped. It happens within
 * the change of the store, while what is drawn still shows the last step of the drag.
 */
export function useAssetDrag(handlers: Handlers): void {
  const { getState, subscribe } = useEditorStore();
  const latest = useRef(handlers);
  latest.current = handlers;
  useEffect(() => {
    let before = getState().zorbelGui.assetDrag;
    return subscribe(() => {
      const last = before;
      before = getState().zorbelGui.assetDrag;
      if (before.dragging && !last.dragging) latest.current.onStart();
      if (last.dragging && !before.dragging) latest.current.onEnd(last);
    });
  }, [getState, subscribe]);
}
