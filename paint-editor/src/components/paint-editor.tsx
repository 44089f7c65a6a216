import { useStore } from "react-redux";
import { artBoardOf, type PaintHost } from "../session/host.ts";
import type { PaintStore } from "../store/paint-store.ts";
import { usePaint } from "../store/use-paint.ts";
import { PaintEditorContainer } from "./paint-editor-container.tsx";

/** The editor of one costume. Its state lives on in the store's `zorbelPaint` when it is taken from the page. */
export function PaintEditor(host: PaintHost) {
  const store = useStore() as unknown as PaintStore;
  const chosenTheme = usePaint((paint) => paint.theme);
  const { width, height } = artBoardOf(host);
  // An art board keeps its size for as long as it is there.
  return <PaintEditorContainer chosenTheme={chosenTheme} host={host} key={`${width}x${height}`} store={store} />;
}
