/*
 * Listens for resize events while mounted and stores the window's inner size in full-screen or
 * embedded mode.
 */
import { useEffect } from "react";
import type { Wrapper } from "../../lib/editor-props.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";
import { setDimensions } from "../../reducers/pq.ts";

/** Keeps the window's size in the store while the stage fills the window. */
export const FullScreenResizeHOC: Wrapper = (Inner) =>
  function FullScreenResize(props) {
    const store = useEditorStore();
    useEffect(() => {
      const handleResize = () => {
        // Read at each event, so a change of mode needs no new listener; in other modes the event
        // is ignored.
        const { isFullScreen, isEmbedded } = store.getState().zorbelGui.mode;
        if (isFullScreen || isEmbedded) store.dispatch(setDimensions([window.innerWidth, window.innerHeight]));
      };
      window.addEventListener("resize", handleResize);
      return () => window.removeEventListener("resize", handleResize);
    }, [store]);
    return <Inner {...props} />;
  };
