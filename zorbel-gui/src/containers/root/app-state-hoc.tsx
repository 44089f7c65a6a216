/*
 * Creates the Redux store from the properties of the first render, then wraps the inner component
 * in the store and the localized texts. Later changes of the full-screen and player properties are
 * passed to the store by an effect; the other start values are not applied again.
 */
import { useEffect, useRef, useState } from "react";
import { Provider } from "react-redux";
import type { EditorProps, Wrapper } from "../../lib/editor-props.ts";
import { startLocale } from "../../lib/locales/start-locale.ts";
import {
  guiInitialState,
  initEmbedded,
  initFullScreen,
  initPlayer,
  initTelemetryModal,
  initUsername,
} from "../../reducers/gui.ts";
import { applyInitialLocale, initialLocaleState } from "../../reducers/locales.ts";
import { setFullScreen, setPlayer } from "../../reducers/mode.ts";
import { createAppStore } from "../../reducers/store.ts";
import { LocalizedMessages } from "./localized-messages.tsx";

function createStoreFor({ isEmbedded, isFullScreen, isPlayerOnly, showTelemetryModal, username }: EditorProps) {
  let gui = guiInitialState;
  if (isFullScreen) gui = initFullScreen(gui);
  if (isPlayerOnly) gui = initPlayer(gui);
  // The telemetry question is left out when the window starts in full screen or as a player.
  if (showTelemetryModal && !isFullScreen && !isPlayerOnly) gui = initTelemetryModal(gui);
  if (isEmbedded) gui = initEmbedded(gui);
  if (username) gui = initUsername(gui, username);
  return createAppStore({ locales: applyInitialLocale(initialLocaleState, startLocale), zorbelGui: gui });
}

/** Builds the window's one store and gives it, with the texts of the current language, to everything inside. */
export const AppStateHOC: Wrapper = (Inner) =>
  function AppState(props) {
    const [store] = useState(() => createStoreFor(props));
    // These four are taken out so that they do not reach the inner component; isEmbedded stays
    // among the others.
    const {
      isFullScreen = false,
      isPlayerOnly = false,
      showTelemetryModal: _shown,
      username: _name,
      ...others
    } = props;

    // The start state holds the first values already.
    const mode = useRef({ isFullScreen, isPlayerOnly });
    // Compares with the previous properties, not with the store, so a mode changed from inside
    // stays until the property itself changes.
    useEffect(() => {
      if (isPlayerOnly !== mode.current.isPlayerOnly) store.dispatch(setPlayer(isPlayerOnly));
      if (isFullScreen !== mode.current.isFullScreen) store.dispatch(setFullScreen(isFullScreen));
      mode.current = { isFullScreen, isPlayerOnly };
    }, [isFullScreen, isPlayerOnly, store]);

    return (
      <Provider store={store}>
        <LocalizedMessages>
          <Inner {...others} />
        </LocalizedMessages>
      </Provider>
    );
  };
