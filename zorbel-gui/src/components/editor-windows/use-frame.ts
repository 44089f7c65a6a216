/*
 * Turns the state of the desk into the props that one window needs: where it lies, what covers it,
 * and how it answers to being moved or resized. While the pointer moves, `follow` computes a place
 * from the start and the way covered; `onPlace` hands a place to the window store.
 */
import type { Point, Size } from "#widgets/geometry.ts";
import { type Desk, editorWindowsOf } from "../../containers/editor-windows/editor-windows.ts";
import {
  coveredEnd,
  type Edges,
  type FixedWindow,
  followPointer,
  type Place,
  SPRITES,
  STAGE,
} from "../../containers/editor-windows/places.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";

/** The button that brings the menu bar back lies in the corner of the desktop, so large. */
const BUTTON = 41;

/** Whether it would cover the beginning of the window. */
export const isInCorner = ({ x, y, width }: Place, desktop: Size, isRtl: boolean): boolean =>
  y < BUTTON && (isRtl ? desktop.width - x - width : x) < BUTTON;

/**
 * A window without a place is not on the desk at all; a minimised one keeps its place but is not
 * seen.
 */
export const isOpen = ({ minimized, places }: Desk, id: FixedWindow) => id in places && !minimized.includes(id);

/** What every window takes from the desk. */
export function useFrame(desk: Desk, id: string) {
  const windows = editorWindowsOf(useEditorStore());
  const isRtl = useEditorState((state) => state.locales.isRtl);
  const fixed = [STAGE, SPRITES] as const;
  // Stage and sprites lie above the windows with scripts, so they may cover those. For the two
  // themselves the list is empty.
  const above = fixed.some((each) => each === id) ? [] : fixed.filter((each) => isOpen(desk, each));
  return {
    coveredEnd: coveredEnd(
      desk.places[id],
      above.map((each) => desk.places[each]),
      windows.desktop,
      isRtl,
    ),
    isInCorner: isInCorner(desk.places[id], windows.desktop, isRtl),
    ownSize: windows.getOwnSize(id),
    place: desk.places[id],
    windowId: id,
    // The other windows are passed along with the desktop. Minimised ones are left out, since they
    // still have a place, and the moved window would otherwise be measured against something that
    // cannot be seen.
    follow: (start: Place, edges: Edges, by: Point) => {
      const others = Object.keys(desk.places).filter(
        (other) => other !== id && !desk.minimized.includes(other as FixedWindow),
      );
      return followPointer(
        id,
        start,
        edges,
        by,
        others.map((other) => desk.places[other]),
        windows.desktop,
      );
    },
    onPlace: (place: Place) => windows.setPlace(id, place),
  };
}
