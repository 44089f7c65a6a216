/*
 * Builds the two windows that belong to the desktop itself, one around the stage and one around
 * the sprites pane. Both take place and pointer handling from `useFrame` and send raising and
 * minimising back to the window store. The stage's window also measures its own content, and from
 * that decides whether the stage keeps its chosen size, is fitted to the window, or is held at a
 * least size and scrolled. `UnseenStage` renders nothing and merely runs the renderer hook.
 */
import { useLayoutEffect, useRef, useState, useSyncExternalStore } from "react";
import { defineMessages, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import type { Size } from "#widgets/geometry.ts";
import { type Desk, editorWindowsOf } from "../../containers/editor-windows/editor-windows.ts";
import { BORDERS, type FixedWindow, HEADER, insideOf, SPRITES, STAGE } from "../../containers/editor-windows/places.ts";
import { ConnectedTargetPane } from "../../containers/sprites/target-pane.tsx";
import { editorHooks } from "../../lib/editor-hooks/index.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { useStageDisplaySize } from "../gui/use-stage-display-size.ts";
import { useStageProps } from "../gui/use-stage-props.ts";
import { getEditorHeaderHeight, getLayoutWidth, getStageDimensions, STAGE_BORDERS } from "../stage/stage-dimensions.ts";
import { useRenderer } from "../stage/stage-renderer.ts";
import { StageWrapper } from "../stage/stage-wrapper/stage-wrapper.tsx";
import { DraggableWindow } from "./draggable-window.tsx";
import styles from "./editor-desktop.module.css";
import { useFrame } from "./use-frame.ts";

const { headerHeight } = editorHooks.stage;

const messages = defineMessages({
  stageName: { id: "pq.gui.stageTargetName", defaultMessage: "Stage", description: "Title of the stage's window" },
  sprites: { id: "pq.gui.spritesWindow", defaultMessage: "Sprites", description: "Title of the sprites' window" },
});

/** What the windows are called that are always there. */
export const titles = { [STAGE]: messages.stageName, [SPRITES]: messages.sprites };

/** The least room in which the stage is of use with the buttons above it. In less it scrolls. */
const LEAST_STAGE: Size = { width: 280, height: 200 };

/** Both lie above all windows with scripts. */
const levelOf = ({ front }: Desk, id: FixedWindow): number => (front === id ? 475 : 470);

/** What the stage's window measures around a stage of the chosen size. */
export function useStageWindowSize() {
  // Adds up from the inside: the stage, its borders, then header and borders of the window. The
  // width is at least that of the layout, so a narrow custom stage does not squeeze the controls
  // above it.
  const displaySize = useStageDisplaySize();
  const stage = useEditorState((state) => state.zorbelGui.customStageSize);
  const { height, width } = getStageDimensions(displaySize, stage, false);
  // The returned version is not used. The subscription is there for the new render it causes, in
  // which `getEditorHeaderHeight()` below is read again; without it the window would keep the
  // height for the old header.
  useSyncExternalStore(headerHeight.subscribe, () => headerHeight.version);
  return {
    width: Math.max(width, getLayoutWidth(displaySize)) + STAGE_BORDERS + BORDERS,
    height: HEADER + getEditorHeaderHeight() + height + STAGE_BORDERS + BORDERS,
  };
}

export function StageWindow({ desk }: { desk: Desk }) {
  // `openEditorForTarget` and `toggleAutoFit` are passed on below as bare functions, so they must
  // work without `this`.
  const windows = editorWindowsOf(useEditorStore());
  const stageProps = useStageProps();
  const isColorPicking = useEditorState((state) => state.zorbelGui.colorPicker.active);
  const customStageSize = useEditorState((state) => state.zorbelGui.customStageSize);
  const stageSize = useStageDisplaySize();
  const { width, height } = useStageWindowSize();
  const frame = useFrame(desk, STAGE);
  const content = useRef<HTMLDivElement>(null);
  // A first guess from the window's place, so that the first render has a size to work with. The
  // measured one replaces it.
  const [room, setRoom] = useState<Size>(insideOf(frame.place));
  // The same area without the scrollbars. The two differ only while the content scrolls.
  const [besideScrollbars, setBesideScrollbars] = useState(room);
  const { isAutoFit } = desk;
  useLayoutEffect(() => {
    // Refs are set before layout effects run, and the content is rendered unconditionally, so this
    // is not null.
    const element = content.current!;
    const measure = () => {
      setRoom({ width: element.offsetWidth, height: element.offsetHeight });
      setBesideScrollbars({ width: element.clientWidth, height: element.clientHeight });
    };
    // An observer reports once as soon as it begins to observe, so the first measurement needs no
    // call of its own. Later ones follow the element, whatever made it change.
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  // A window that is smaller than the stage shows it smaller, and only one that follows its window becomes larger.
  const needed = insideOf({ x: 0, y: 0, width, height });
  // One side that is too short is enough, since the stage would not fit in that direction.
  const isSmaller = room.width < needed.width || room.height < needed.height;
  // With auto-fit off and enough room the stage keeps its chosen size. In full screen the window's
  // room says nothing about the stage, so no container size is passed then.
  const isFitted = (isAutoFit || isSmaller) && !stageProps.isFullScreen;
  // Not more than the stage needs anyway: one that needs a width of 240 has 240 as its least
  // width, not 280, and is not cropped in a window that shows it whole.
  const least = {
    width: Math.min(LEAST_STAGE.width, needed.width),
    height: Math.min(LEAST_STAGE.height, needed.height),
  };
  // Example: a room of 250 × 300 with a least size of 280 × 200 is cropped for its width. With a
  // scrollbar of 15 at the bottom the container becomes 280 × 285: the width scrolls, and the
  // height leaves out the scrollbar. Taking 300 instead would overflow downwards too and call up a
  // second scrollbar.
  const isCropped = room.width < least.width || room.height < least.height;
  const containerSize = isCropped
    ? {
        width: Math.max(besideScrollbars.width, least.width),
        height: Math.max(besideScrollbars.height, least.height),
      }
    : room;
  // The level is chosen in this order: 2010 while a colour is picked, even in full screen, then
  // 500 for full screen, then 475 or 470 depending on which of the two windows is in front.
  return (
    <DraggableWindow
      {...frame}
      title={useIntl().formatMessage(titles[STAGE])}
      // What darkens the page while a colour is picked lies in this window.
      zIndex={isColorPicking ? 2010 : stageProps.isFullScreen ? 500 : levelOf(desk, STAGE)}
      onActivate={() => windows.raise(STAGE)}
      onMinimize={() => windows.minimize(STAGE)}
    >
      <div className={classNames(styles.stage, isCropped && styles.cropped)} ref={content}>
        <StageWrapper
          {...stageProps}
          containerSize={isFitted ? containerSize : undefined}
          customStageSize={customStageSize}
          fitToContainer={isFitted}
          showAutoFitButton
          stageSize={stageSize}
          stageWindowAutoFit={isAutoFit}
          onRequestSelectTarget={windows.openEditorForTarget}
          onToggleAutoFit={windows.toggleAutoFit}
        />
      </div>
    </DraggableWindow>
  );
}

/** Scripts touch, stamp and measure also while the window is out of the way. */
export function UnseenStage() {
  // Called for its effect alone. It must stay a component of its own, since a hook cannot be
  // called under a condition but a component can be rendered under one.
  useRenderer(useEditorState((state) => state.zorbelGui.vm));
  return null;
}

/**
 * Unlike the stage's window, this one takes its full-page state from the desk and toggles it
 * through the window store, so nothing about it is kept here.
 */
export function SpritesWindow({ desk }: { desk: Desk }) {
  const windows = editorWindowsOf(useEditorStore());
  const vm = useEditorState((state) => state.zorbelGui.vm);
  return (
    <DraggableWindow
      {...useFrame(desk, SPRITES)}
      isFullScreen={desk.isSpritesFullPage}
      title={useIntl().formatMessage(titles[SPRITES])}
      zIndex={levelOf(desk, SPRITES)}
      onActivate={() => windows.raise(SPRITES)}
      onFullScreenToggle={() => windows.toggleFullScreen(SPRITES)}
      onMinimize={() => windows.minimize(SPRITES)}
    >
      <div className={styles.sprites}>
        <ConnectedTargetPane
          stageSize={useStageDisplaySize()}
          vm={vm}
          onRequestSelectTarget={windows.openEditorForTarget}
        />
      </div>
    </DraggableWindow>
  );
}
