/*
 * Lets the player use the whole page and keeps the browser's full screen in step with the editor's
 * mode. Changes of mode and of settings both lead to follow(), which sets the body class, hides
 * the header and starts followWithBrowser. The other way round, leaveWithBrowser closes the player
 * when the browser has left by itself. While the addon is enabled it also changes the room for the
 * stage and, with the toolbar on "hover", shows the header by the pointer's place.
 */
import { editorHooks } from "../../../lib/editor-hooks/index.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import hideOverflow from "./hide-overflow.css?inline";
import hideToolbar from "./hide-toolbar.css?inline";
import removeBorder from "./remove-border.css?inline";
import resizeWindow from "./resize-window.css?inline";
import resizeWindowNoToolbar from "./resize-window-no-toolbar.css?inline";

/** So near to the upper edge the pointer asks for the header, in pixels. */
const EDGE = 8;
/**
 * This matches the start of the class attribute. The class that showHeader adds goes to the end,
 * so the header is still found afterwards.
 */
const HEADER = '[class^="stage-header_stage-header-wrapper-overlay"]';

function userscript({ addon: { settings, tab }, console }: AddonPublicAPI) {
  const root = document.documentElement;
  const isFullScreen = () => tab.redux.state.zorbelGui.mode.isFullScreen;
  // A disabled addon wants no full screen, which is how the last follow() leaves it.
  const wantsScreen = () => !tab.isDisabled && isFullScreen() && settings.get("browserFullscreen");
  const hasScreen = () => document.fullscreenElement === root;

  let isChanging = false;
  /** The player may be opened and closed again while the browser still changes, hence the loop. */
  const followWithBrowser = async () => {
    // One loop runs at a time. A call that comes meanwhile can return, since the running loop
    // reads both states anew after each change.
    if (isChanging) return;
    isChanging = true;
    try {
      while (wantsScreen() !== hasScreen()) {
        if (wantsScreen()) await root.requestFullscreen();
        else await document.exitFullscreen();
      }
    } catch (error) {
      // A refusal ends the loop instead of trying again; the player itself stays open.
      console.error("The browser does not change its full screen:", error);
    } finally {
      isChanging = false;
    }
  };
  const leaveWithBrowser = (event: Event) => {
    // The editor sends such events itself when its layout has changed.
    if (!event.isTrusted || isChanging || !wantsScreen() || document.fullscreenElement) return;
    tab.redux.dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: false });
  };

  const showHeader = (isShown: boolean) =>
    document.querySelector(HEADER)?.classList.toggle("stage-header-hover", isShown);
  const followPointer = ({ clientY, relatedTarget, target, type }: PointerEvent) => {
    if (!isFullScreen() || settings.get("toolbar") !== "hover") return;
    // On pointerout the target is what the pointer leaves, so relatedTarget tells where it goes.
    // That is null outside the page, where clientY < EDGE can still show the header.
    const place = type === "pointerout" ? relatedTarget : target;
    showHeader(clientY < EDGE || (place instanceof Element && place.closest(HEADER) !== null));
  };

  const follow = () => {
    document.body.classList.toggle("za-fullscreen", !tab.isDisabled && isFullScreen());
    showHeader(false);
    void followWithBrowser();
  };
  tab.whileEnabled((signal) => {
    const { fullScreenRoom } = editorHooks.stage;
    const stopFilling = fullScreenRoom.add("fullscreen", (room) =>
      isFullScreen() ? { header: settings.get("toolbar") === "show" ? room.header : 0, margin: 0 } : room,
    );
    const stopFollowing = tab.redux.on(["zorbel-gui/mode/SET_FULL_SCREEN"], follow);
    follow();
    const handleSettings = () => {
      fullScreenRoom.changed();
      follow();
    };
    settings.addEventListener("change", handleSettings, { signal });
    document.addEventListener("fullscreenchange", leaveWithBrowser, { signal });
    window.addEventListener("resize", leaveWithBrowser, { signal });
    // The pointer may also leave the page through its upper edge.
    for (const type of ["pointermove", "pointerdown", "pointerout"] as const) {
      // Capturing on the document sees these events even if an element below stops them from
      // bubbling.
      document.addEventListener(type, followPointer, { capture: true, signal });
    }
    return () => {
      stopFilling();
      stopFollowing();
      // This clears the class and leaves full screen provided that tab.isDisabled is already true.
      follow();
    };
  });
}

export const resources: AddonResources = {
  "userscript.js": userscript,
  "hideOverflow.css": hideOverflow,
  "removeBorder.css": removeBorder,
  "resizeWindow.css": resizeWindow,
  "resizeWindow_noToolbar.css": resizeWindowNoToolbar,
  "hideToolbar.css": hideToolbar,
};
