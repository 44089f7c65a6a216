/*
 * Wraps a component so that it is first rendered when the block kit has loaded. Until then a
 * spinner stands in its place, and a failed load shows a crash message that offers to reload the
 * page.
 */
import type { ComponentType } from "react";
import { useLoaded } from "#widgets/on-demand/use-loaded.ts";
import { BlockEditorSpinner } from "../../components/code/block-editor-spinner/block-editor-spinner.tsx";
import { CrashMessage } from "../../components/gui/crash-message/crash-message.tsx";
import { blockKit } from "../../lib/block-editor/loader.ts";

/** Holds a component back until the block editor is in the page. */
export const LazyBlockEditorHOC = <Props extends object>(Inner: ComponentType<Props>): ComponentType<Props> =>
  function LazyBlockEditor(props) {
    const { part, error } = useLoaded(blockKit);
    if (error) {
      return <CrashMessage errorMessage={`lazy zorbel-blocks: ${error}`} onReload={() => location.reload()} />;
    }
    return part ? <Inner {...props} /> : <BlockEditorSpinner />;
  };
