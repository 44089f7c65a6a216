/*
 * Shows a spinner in place of a component while the block kit loads, and a crash message with a
 * reload button if that fails. When the kit is already there at the first render, the component
 * appears at once and nothing is loaded.
 */
import { type ComponentType, useEffect, useState } from "react";
import { BlockEditorSpinner } from "../../components/code/block-editor-spinner/block-editor-spinner.tsx";
import { CrashMessage } from "../../components/gui/crash-message/crash-message.tsx";
import { guiLog } from "../log.ts";
import { blockEditorLoader } from "./loader.ts";

/** Holds a component back until the block editor is in the page. */
export const LazyBlockEditorHOC = <Props extends object>(Inner: ComponentType<Props>): ComponentType<Props> =>
  function LazyBlockEditor(props) {
    // Passed uncalled, so React asks for the initial value only on mounting.
    const [isLoaded, setLoaded] = useState(blockEditorLoader.isLoaded);
    const [error, setError] = useState<unknown>(null);
    useEffect(() => {
      if (isLoaded) return;
      blockEditorLoader.load().then(
        () => setLoaded(true),
        (failure) => {
          guiLog.error("The block editor could not be loaded:", failure);
          setError(failure);
        },
      );
    }, [isLoaded]);
    // Checked first: after a failure `isLoaded` stays false, and the spinner would never end.
    if (error) {
      return <CrashMessage errorMessage={`lazy zorbel-blocks: ${error}`} onReload={() => location.reload()} />;
    }
    return isLoaded ? <Inner {...props} /> : <BlockEditorSpinner />;
  };
