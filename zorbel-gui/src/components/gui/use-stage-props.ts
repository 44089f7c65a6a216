/*
 * Gathers the values that the stage takes from the editor store. Embedding counts as full screen:
 * isEmbedded true with a store value of false for isFullScreen still gives isFullScreen true.
 */
import { isRendererSupported } from "../../lib/browser-support.ts";
import { useEditorState } from "../../lib/store-hooks.ts";

/** What the stage needs in every arrangement. */
export function useStageProps() {
  const isRtl = useEditorState((state) => state.locales.isRtl);
  const { isEmbedded, isFullScreen } = useEditorState((state) => state.zorbelGui.mode);
  const vm = useEditorState((state) => state.zorbelGui.vm);
  return {
    isEmbedded,
    isFullScreen: isFullScreen || isEmbedded,
    isRendererSupported: isRendererSupported(),
    isRtl,
    vm,
  };
}
