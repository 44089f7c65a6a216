/*
 * Lays out the editor as windows on a measured desktop and keeps a single live editing area over
 * whichever window is active. The store behind editorWindowsOf holds the desk: its changes render
 * the component anew, and what the user does goes back to it as calls. After a render, effects
 * report the desktop's size, take in the live area and then place it, in that order, since placing
 * needs the places found from the size. Editor windows that are not active show a preview, and a
 * minimised stage or sprites window becomes a button in a bar.
 */
import spritesSvg from "lucide-static/icons/ellipsis.svg?raw";
import lockSvg from "lucide-static/icons/lock.svg?raw";
import unlockedSvg from "lucide-static/icons/lock-open.svg?raw";
import stageSvg from "lucide-static/icons/monitor-play.svg?raw";
import { type CSSProperties, useEffect, useLayoutEffect, useRef, useSyncExternalStore } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import { accentIcon, greyIcon } from "#widgets/icons/index.ts";
import { type Desk, type EditorWindow, editorWindowsOf } from "../../containers/editor-windows/editor-windows.ts";
import { insideOf, type Place, SPRITES, STAGE } from "../../containers/editor-windows/places.ts";
import { isRendererSupported } from "../../lib/browser-support.ts";
import {
  EditorBackgroundTarget,
  getEditorBackgroundStyle,
  isEditorBackgroundShownIn,
} from "../../lib/editor-background/editor-background.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { DraggableWindow, WindowButton } from "./draggable-window.tsx";
import styles from "./editor-desktop.module.css";
import { EditorPreview } from "./editor-preview.tsx";
import { SpritesWindow, StageWindow, titles, UnseenStage, useStageWindowSize } from "./fixed-windows.tsx";
import { iconPlace, type MinimizedWindow, MinimizedWindowBar } from "./minimized-window-bar.tsx";
import { isInCorner, isOpen, useFrame } from "./use-frame.ts";
import { useKeptFocus } from "./use-kept-focus.ts";

const messages = defineMessages({
  lock: {
    id: "pq.gui.editorWindowLock",
    defaultMessage: "Lock window: switching targets opens a new editor",
    description: "Button of a window",
  },
  unlock: {
    id: "pq.gui.editorWindowUnlock",
    defaultMessage: "Unlock window: switching targets reuses this editor",
    description: "Button of a window",
  },
});

/**
 * Only these two windows have an icon here, as only they are offered in the bar of minimised
 * windows.
 */
const icons = { [STAGE]: accentIcon(stageSvg), [SPRITES]: accentIcon(spritesSvg) };
const lockIcons = { locked: greyIcon(lockSvg), open: greyIcon(unlockedSvg) };

interface Props {
  /** The editor area, which lies in the active window. */
  area: HTMLElement;
  /** The button that brings the menu bar back lies in the corner of the desktop. */
  isMenuBarCollapsed: boolean;
}

/** The editor in windows: stage, sprites, and as many windows with scripts as the user has opened. */
export function EditorDesktop({ area, isMenuBarCollapsed }: Props) {
  const windows = editorWindowsOf(useEditorStore());
  const desk = useSyncExternalStore(windows.subscribe, windows.getDesk);
  const isRtl = useEditorState((state) => state.locales.isRtl);
  // In full screen, and to pick a colour from it, the stage shows also while its window is minimised.
  const isStageNeeded = useEditorState(
    ({ zorbelGui: { colorPicker, mode } }) => mode.isFullScreen || mode.isEmbedded || colorPicker.active,
  );
  // Even when needed, the stage waits until it has a place, which it lacks before the desktop is
  // first measured.
  const isStageShown = isOpen(desk, STAGE) || (isStageNeeded && STAGE in desk.places);
  const { width, height } = useStageWindowSize();
  const room = useRef<HTMLDivElement>(null);
  const editors = useRef<HTMLDivElement>(null);
  useKeptFocus(room, desk);

  useLayoutEffect(() => {
    const element = room.current!;
    const measure = () =>
      windows.setSurroundings({
        desktop: { width: element.clientWidth, height: element.clientHeight },
        stage: { width, height },
        isRtl,
      });
    // Called directly because the observer reports only later, while the effect that places the
    // area runs in this same commit.
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [windows, width, height, isRtl]);

  const { formatMessage, locale } = useIntl();
  const { theme } = useEditorState((state) => state.zorbelGui.theme);
  useEffect(() => windows.setLook(`${locale}/${theme.id}`), [windows, locale, theme]);

  // It never moves between the windows, which would have the browser lay out everything in it anew: it lies over the
  // active one. Without a window it waits out of sight with the size that it had.
  useLayoutEffect(() => {
    // React does not know of this child, so the cleanup has to take back by hand each class, style
    // and attribute that is set on it here and in the next effect. The element belongs to the
    // caller and may be used elsewhere afterwards.
    editors.current!.append(area);
    area.classList.add(styles.live);
    return () => {
      area.classList.remove(styles.live);
      area.removeAttribute("style");
      area.removeAttribute("data-in-corner");
      area.inert = false;
    };
  }, [area]);
  // Has no dependency list and so runs after each render, since the active window, its place or
  // the desktop may have changed. It asks the store for the desk instead of using the rendered
  // one, which can be older than the measurement just made.
  useLayoutEffect(() => {
    // The first places are found in the effect above.
    const { activeId, places, windows: all } = windows.getDesk();
    const active = all.find(({ id }) => id === activeId);
    // Undefined both when no window is active and when the active one has no place yet.
    const place = active && places[active.id];
    // Out of sight, the area must not take focus or clicks either.
    area.inert = !place;
    area.style.visibility = place ? "" : "hidden";
    // Leaves left, top, width and height as they were, which is how the hidden area keeps its
    // size.
    if (!place) return;
    area.toggleAttribute("data-in-corner", isInCorner(place, windows.desktop, isRtl));
    // The area covers the inside of the window only, so the header and its buttons stay within
    // reach.
    const { x, y, width: w, height: h } = insideOf(place);
    Object.assign(area.style, { left: `${x}px`, top: `${y}px`, width: `${w}px`, height: `${h}px` });
    // Between its window and those that lie over that.
    area.style.zIndex = String(2 * active.zIndex + 1);
  });

  // An empty list leaves a window out and a list of one puts it in, so the stage comes before the
  // sprites whichever was minimised first.
  const minimized = ([STAGE, SPRITES] as const).flatMap((id): MinimizedWindow[] => {
    // Before the first look at the desktop nothing has its place.
    if (!desk.minimized.includes(id) || !(id in desk.places)) return [];
    const button = iconPlace(id, desk.places, windows.desktop, isRtl);
    return [
      { button, icon: icons[id], title: formatMessage(titles[id]), windowId: id, onRestore: () => windows.restore(id) },
    ];
  });
  // Editor windows without a place are left out until the desktop has been measured. The hint to
  // click a sprite depends on there being no editor windows at all, so it does not flash up during
  // that wait. While the stage is not shown, UnseenStage stands in for it if the renderer is
  // supported.
  return (
    <>
      <Background />
      <div className={styles.room} data-has-corner-button={isMenuBarCollapsed || undefined} ref={room}>
        <div className={styles.editors} ref={editors}>
          {desk.windows.map(
            (window) =>
              window.id in desk.places && <EditorWindowFrame area={area} desk={desk} key={window.id} window={window} />,
          )}
          {desk.windows.length === 0 && <WayBack place={windows.editorPlace} />}
        </div>
        {isStageShown ? <StageWindow desk={desk} /> : isRendererSupported() && <UnseenStage />}
        {isOpen(desk, SPRITES) && <SpritesWindow desk={desk} />}
        {minimized.length > 0 && <MinimizedWindowBar desktop={windows.desktop} windows={minimized} />}
      </div>
    </>
  );
}

/** Stands where the last window with scripts was. */
function WayBack({ place: { height, width, x, y } }: { place: Place }) {
  // Uses the same coordinates as the windows, relative to the room.
  return (
    <div className={styles.wayBack} style={{ left: x, top: y, width, height }}>
      <p>
        <FormattedMessage
          defaultMessage="Click a sprite to see its scripts, costumes and sounds."
          description="Shows when all editor windows are closed"
          id="pq.gui.editorWindowsClosed"
        />
      </p>
    </div>
  );
}

/** The user's picture, behind all windows. */
function Background() {
  const background = useEditorState((state) => state.zorbelGui.pq.editorBackground);
  // Draws nothing unless the picture is meant for the window as a target.
  if (!isEditorBackgroundShownIn(background, EditorBackgroundTarget.WINDOW)) return null;
  return <div className={styles.background} style={getEditorBackgroundStyle(background) as CSSProperties} />;
}

interface EditorWindowFrameProps {
  area: HTMLElement;
  desk: Desk;
  window: EditorWindow;
}

function EditorWindowFrame({ area, desk, window }: EditorWindowFrameProps) {
  // The order is doubled for the frame so that the odd number above it is free for the live area:
  // a window with zIndex 3 lies at 6, the area over it at 7, and the next window at 8.
  const { id, isFullScreen, locked, snapshot, targetId, zIndex } = window;
  const windows = editorWindowsOf(useEditorStore());
  const intl = useIntl();
  // Undefined for a target that is not among the sprites, and the title then falls back to the
  // translated one of the stage.
  const sprite = useEditorState(({ zorbelGui: { targets } }) => targets.sprites[targetId]?.name);
  // Every file names the stage in English.
  const title = sprite || intl.formatMessage(titles[STAGE]);
  // Decides what the window holds: the live area or a preview. The highlight follows pressedId
  // first, so a pressed window can look active before the area has moved to it.
  const isActive = id === desk.activeId;
  // True only while blocks are being dragged over this window's target, and each window showing
  // that target lights up.
  const isHovered = useEditorState(
    ({ zorbelGui }) => zorbelGui.blockDrag && zorbelGui.hoveredTarget.sprite === targetId,
  );
  // Only the active window gets the area attached, so that it goes along when the window is
  // dragged or sized. The others name their target for dropped blocks instead. A press anywhere
  // outside the header's buttons reaches press first; activate is called by the preview alone, so
  // the active window never calls it.
  return (
    <DraggableWindow
      {...useFrame(desk, id)}
      className={isHovered ? styles.receiving : undefined}
      attached={isActive ? area : undefined}
      dropTargetId={isActive ? undefined : targetId}
      headerActions={
        <WindowButton
          icon={locked ? lockIcons.locked : lockIcons.open}
          pressed={locked}
          title={intl.formatMessage(locked ? messages.unlock : messages.lock)}
          onClick={() => windows.toggleLock(id)}
        />
      }
      isActive={id === (desk.pressedId ?? desk.activeId)}
      isFullScreen={isFullScreen}
      title={title}
      zIndex={2 * zIndex}
      onActivate={() => windows.press(id)}
      onClose={() => windows.close(id)}
      onFullScreenToggle={() => windows.toggleFullScreen(id)}
    >
      {!isActive && (
        <EditorPreview snapshot={snapshot} targetId={targetId} title={title} onActivate={() => windows.activate(id)} />
      )}
    </DraggableWindow>
  );
}
