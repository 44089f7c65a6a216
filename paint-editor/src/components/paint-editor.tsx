import { useRef } from "react";
import { useStore } from "react-redux";
import type { PaintHost } from "../session/host.ts";
import type { PaintStore } from "../store/paint-store.ts";
import { usePaint } from "../store/use-paint.ts";
import { resetZoomLevels } from "../store/view.ts";
import { PaintEditorContainer } from "./paint-editor-container.tsx";

/** The editor of one costume. Its state lives on in the store's `zorbelPaint` when it is taken from the page. */
export function PaintEditor(host: PaintHost) {
  const store = useStore() as unknown as PaintStore;
  const size = `${host.width ?? 480}x${host.height ?? 360}`;
  const shownSize = useRef(size);
  // Saved zooms belong to a stage size, and the art board is made once for each.
  if (shownSize.current !== size) {
    shownSize.current = size;
    store.dispatch(resetZoomLevels());
  }
  const chosenTheme = usePaint((paint) => paint.theme);
  return <PaintEditorContainer chosenTheme={chosenTheme} host={host} key={size} store={store} />;
}
