/*
 * Draws the page in one of three shapes: the children it was given, the bare stage of the player,
 * or the whole editor. In the editor a portal draws the editor area into one lasting element from
 * useLiveArea, and that element is handed to the columns or to the desktop of windows. A change of
 * arrangement therefore moves the element and leaves what React has mounted in it alone. Most
 * state comes from the store; the hidden stage is told by the stageHidden hook, which Editor and
 * Columns both read, and the collapsed menu bar is kept in Editor.
 */
import { useEffect, useLayoutEffect, useRef, useState, useSyncExternalStore } from "react";
import { createPortal } from "react-dom";
import { watchButtons } from "#widgets/buttons/watch-buttons.ts";
import { classNames } from "#widgets/class-names.ts";
import { Box } from "#widgets/layout/box.tsx";
import { LoadedDialog } from "#widgets/on-demand/loaded-dialog.tsx";
import { useAssetOperations } from "../../containers/assets/use-asset-operations.ts";
import { editorWindowsOf } from "../../containers/editor-windows/editor-windows.ts";
import { SecurityManagerContainer } from "../../containers/extensions/security-manager.tsx";
import { ConnectedTargetPane } from "../../containers/sprites/target-pane.tsx";
import { useDropTargets } from "../../containers/sprites/use-drop-targets.ts";
import { isBrowserSupported } from "../../lib/browser-support.ts";
import { editorHooks } from "../../lib/editor-hooks/index.ts";
import type { EditorProps } from "../../lib/editor-props.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { watchNumberFields } from "../../lib/watch-number-fields.ts";
import { closeTelemetryModal } from "../../reducers/modals.ts";
import { AssetDragLayer } from "../assets/asset-drag-layer/asset-drag-layer.tsx";
import { EditorDesktop } from "../editor-windows/editor-desktop.tsx";
import { MenuBarContainer } from "../menu-bar/menu-bar.tsx";
import { StageWrapper } from "../stage/stage-wrapper/stage-wrapper.tsx";
import { TutorialCards } from "../tutorials/cards/cards.tsx";
import { AlertsArea } from "./alerts/alerts-area.tsx";
import { BrowserModal } from "./browser-modal/browser-modal.tsx";
import { Dialogs } from "./dialogs.tsx";
import { EditorArea } from "./editor-area.tsx";
import styles from "./gui.module.css";
import { useLiveArea } from "./live-area.ts";
import { Loader } from "./loader/loader.tsx";
import { leastPageSize } from "./stage-display-size.ts";
import { useStageDisplaySize } from "./use-stage-display-size.ts";
import { useStageProps } from "./use-stage-props.ts";

/**
 * Taken out once as the module loads. Editor and the stage column subscribe to this same object,
 * so the least page size and the column agree about a hidden stage.
 */
const { stageHidden } = editorHooks.layout;

/**
 * The import waits until the dialog asks for it, so its code need not come with the page. Standing
 * outside the component, the function stays the same from one drawing to the next.
 */
const telemetryModal = async () => (await import("./telemetry-modal/telemetry-modal.tsx")).TelemetryModal;

interface Props extends EditorProps {
  /** A new project is on its way. */
  isCreating: boolean;
  /**
   * Brings up the full-screen loader in the editor. The player leaves it to the stage.
   */
  loading: boolean;
}

/** The editor page: the stage alone in the player, else everything in its place. */
export function GUIComponent(props: Props) {
  // Counts only without children, which are asked about first.
  const isPlayerOnly = useEditorState((state) => state.zorbelGui.mode.isPlayerOnly);
  // The empty lists run both watchers once for as long as the page is mounted, whichever shape is
  // drawn. React takes what they return as the cleanup.
  useEffect(watchButtons, []);
  useEffect(watchNumberFields, []);
  return (
    <>
      <SecurityManagerContainer securityManager={props.securityManager} />
      {props.children ? (
        <Box>{props.children}</Box>
      ) : isPlayerOnly ? (
        <Player loading={props.loading} />
      ) : (
        <Editor {...props} />
      )}
    </>
  );
}

/** What surrounds the stage when the player fills the window. */
const playerBackground =
  new URLSearchParams(globalThis.location?.search).get("fullscreen-background") ??
  (globalThis.matchMedia?.("(prefers-color-scheme: dark)").matches ? "#111" : "white");

/**
 * The stage is full size here whatever the width of the window, while the editor asks
 * useStageDisplaySize. The colour behind it was settled when the module loaded, so a later change
 * of the colour scheme does not reach it.
 */
function Player({ loading }: { loading: boolean }) {
  const isWindowFullScreen = useEditorState((state) => state.zorbelGui.pq.isWindowFullScreen);
  return (
    <>
      {isWindowFullScreen && <div className={styles.playerBackground} style={{ backgroundColor: playerBackground }} />}
      <StageWrapper {...useStageProps()} loading={loading} stageSize="full" />
      <Dialogs />
    </>
  );
}

function Editor(props: Props) {
  const isRtl = useEditorState((state) => state.locales.isRtl);
  const customStageSize = useEditorState((state) => state.zorbelGui.customStageSize);
  const alertsVisible = useEditorState((state) => state.zorbelGui.alerts.visible);
  const cardsVisible = useEditorState((state) => state.zorbelGui.cards.visible);
  const isTelemetryShown = useEditorState((state) => state.zorbelGui.modals.telemetryModal);
  const { dispatch } = useEditorStore();
  const vm = useEditorState((state) => state.zorbelGui.vm);
  const stageSize = useStageDisplaySize();
  useInvertedIconFilters();
  // Puts windows in place of columns. It also drops the least page size, lets the menu bar
  // collapse and allows the editor area to be hidden.
  const customUI = useEditorState((state) => state.zorbelGui.pq.customUI);
  // Set by the menu bar through onMenuBarCollapseChange. While it is true, no alerts are drawn.
  const [isMenuBarCollapsed, setIsMenuBarCollapsed] = useState(false);
  // Matters with windows alone: in columns the area stays visible whatever this says.
  const hasActiveWindow = useHasActiveWindow();
  // A hidden stage is given to leastPageSize as null. The page then needs 1024 by 640, where a
  // full stage of 640 by 480 would ask for 1184 by 760.
  const isStageHidden = useSyncExternalStore(stageHidden.subscribe, stageHidden.get);
  // Called above the choice of arrangement on purpose. Called inside Columns, it would make a new
  // element at each switch and the area would lose its state.
  const area = useLiveArea();
  useAssetOperations(vm);
  useDropTargets(vm);

  return (
    <Box
      className={styles.pageWrapper}
      dir={isRtl ? "rtl" : "ltr"}
      // Windows come into view by themselves.
      style={customUI ? undefined : leastPageSize(isStageHidden ? null : customStageSize, stageSize)}
    >
      <Dialogs />
      {(props.loading || props.isCreating) && (
        <Loader isFullScreen messageId={props.isCreating ? "gui.loader.creating" : undefined} />
      )}
      {!isBrowserSupported() && <BrowserModal isRtl={isRtl} onClickDesktopSettings={props.onClickDesktopSettings} />}
      {isTelemetryShown && (
        <LoadedDialog
          id="telemetryModal"
          load={telemetryModal}
          isRtl={isRtl}
          isTelemetryEnabled={props.isTelemetryEnabled}
          onCancel={props.onTelemetryModalCancel}
          onOptIn={props.onTelemetryModalOptIn}
          onOptOut={props.onTelemetryModalOptOut}
          onRequestClose={() => dispatch(closeTelemetryModal())}
          onShowPrivacyPolicy={props.onShowPrivacyPolicy}
        />
      )}
      {cardsVisible && <TutorialCards />}
      {alertsVisible && !isMenuBarCollapsed && <AlertsArea className={styles.alertsContainer} />}
      <MenuBarContainer
        {...props}
        canCollapseMenuBar={customUI}
        className={styles.menuBarPosition}
        onMenuBarCollapseChange={setIsMenuBarCollapsed}
      />
      {customUI ? (
        <Box className={classNames(styles.bodyWrapper, styles.underMenuBar, isMenuBarCollapsed && styles.whole)}>
          <EditorDesktop area={area} isMenuBarCollapsed={isMenuBarCollapsed} />
        </Box>
      ) : (
        <Columns area={area} loading={props.loading} />
      )}
      {createPortal(
        <EditorArea
          backpackHost={props.backpackHost}
          backpackVisible={props.backpackVisible}
          basePath={props.basePath}
          canUseCloud={props.canUseCloud}
          isHidden={customUI && !hasActiveWindow}
        />,
        area,
      )}
      <AssetDragLayer />
    </Box>
  );
}

/**
 * Draws again when the answer changes, not at each notice from the windows. Both functions are
 * passed on without their object, so they must not rely on "this".
 */
function useHasActiveWindow(): boolean {
  const windows = editorWindowsOf(useEditorStore());
  return useSyncExternalStore(windows.subscribe, windows.hasActive);
}

/** Scripts, costumes and sounds on one side, the stage over its sprites on the other. */
function Columns({ area, loading }: { area: HTMLElement; loading: boolean }) {
  const stageProps = useStageProps();
  const stageSize = useStageDisplaySize();
  // Besides telling the state, this announces that there is a column to hide, for as long as
  // Columns is mounted.
  const isStageHidden = useStageColumnHook();
  const row = useRef<HTMLDivElement>(null);
  // React does not know of this child of the row. Prepending takes the element out of its former
  // parent with all it holds and sets it before the stage, and a layout effect does so before the
  // browser paints.
  useLayoutEffect(() => row.current!.prepend(area), [area]);
  // Must follow the effect above. Layout effects run in the order they are written, and a width
  // measured earlier could miss the editor area.
  useStartInView();
  return (
    <Box className={classNames(styles.bodyWrapper, isStageHidden && "za-stage-hidden")}>
      <Box className={styles.flexWrapper} componentRef={row}>
        <Box className={styles.stageAndTargetWrapper}>
          <StageWrapper {...stageProps} loading={loading} stageSize={stageSize} />
          <Box className={styles.targetWrapper}>
            <ConnectedTargetPane stageSize={stageSize} vm={stageProps.vm} />
          </Box>
        </Box>
      </Box>
    </Box>
  );
}

/** Columns that are wider than the window begin where reading does. The browser itself would always begin at the left. */
function useStartInView(): void {
  const isRtl = useEditorState((state) => state.locales.isRtl);
  useLayoutEffect(() => {
    const page = document.documentElement;
    // The browser limits this to the furthest offset: a page 1184 wide in a window of 1000 ends up
    // at 184.
    page.scrollLeft = isRtl ? page.scrollWidth : 0;
    if (!isRtl) return;
    let width = window.innerWidth;
    // useStageColumnHook sends such an event too. Without the comparison, hiding the stage would
    // undo the user's own scrolling.
    const handleResize = () => {
      // Parts of the editor send this event as well when they change their size.
      if (window.innerWidth === width) return;
      width = window.innerWidth;
      page.scrollLeft = page.scrollWidth;
    };
    window.addEventListener("resize", handleResize);
    return () => window.removeEventListener("resize", handleResize);
  }, [isRtl]);
}

/** Dark drawings of add-ons are turned light on dark surfaces. A reference to a theme colour cannot say this. */
function useInvertedIconFilters(): void {
  const theme = useEditorState((state) => state.zorbelGui.theme.theme);
  useLayoutEffect(() => {
    // On a dark theme the drawings stay as they are; otherwise they keep 40% of their brightness.
    // The value goes to the root element, where styles anywhere in the page can read it.
    const filter = theme.isDark() ? "none" : "brightness(0.4)";
    for (const place of ["accent", "categoryMenu"]) {
      document.documentElement.style.setProperty(`--editorDarkMode-${place}-invertedFilter`, filter);
    }
  }, [theme]);
}

/** Add-ons may hide the stage column while there is one. Tells whether they have. */
function useStageColumnHook(): boolean {
  // What provide returns becomes the cleanup, so the offer can end with the columns.
  useEffect(() => stageHidden.provide({ available: () => true }), []);
  const isHidden = useSyncExternalStore(stageHidden.subscribe, stageHidden.get);
  useLayoutEffect(() => {
    const { classList } = document.body;
    classList.toggle("za-stage-hidden-outer", isHidden);
    // Listeners run at once inside this call, so the class has to be set before it for them to
    // measure the new widths.
    window.dispatchEvent(new Event("resize"));
    // Otherwise the class would stay on the body after a switch to windows.
    return () => classList.remove("za-stage-hidden-outer");
  }, [isHidden]);
  return isHidden;
}
