/*
 * Lets a range be drawn over a waveform, or an existing one be changed by its edges. A press fixes
 * one edge, useLineDrag reports where the other has gone, and the release hands the range to
 * onSetTrim. Until then the range is kept here, so moves do not reach the owner. A short press
 * that hardly moves clears the selection.
 */
import { useRef, useState } from "react";
import { classNames } from "#widgets/class-names.ts";
import { Box } from "#widgets/layout/box.tsx";
import type { Selection } from "../../../lib/audio/samples.ts";
import styles from "./audio-trimmer.module.css";
import { Playhead, type Press, TrimLine } from "./trim-line.tsx";
import { useLineDrag } from "./use-line-drag.ts";

interface Props {
  /**
   * Places in this component are parts of the whole width, from 0 to 1. With null no playhead is
   * drawn.
   */
  playhead: number | null;
  selection: Selection | null;
  onSetTrim: (selection: Selection | null) => void;
}

/** A press that is shorter, and goes nowhere, is a click. */
const CLICK_MILLIS = 500;
/**
 * Also a part of the width: one hundredth of it.
 */
const CLICK_WIDTH = 0.01;

/**
 * Puts the two edges in order, so a drag may cross the fixed one. With 0.5 fixed, moving to 0.2
 * gives 0.2 to 0.5.
 */
const sorted = (one: number, other: number): Selection => ({
  start: Math.min(one, other),
  end: Math.max(one, other),
});

/** Lies over a waveform and lets a part of it be selected. */
export function AudioSelector({ playhead, selection, onSetTrim }: Props) {
  /** While something is dragged. */
  const [dragged, setDragged] = useState<Selection | null>(null);
  // The same range as the state, but readable at the release without waiting for a rendering.
  const current = useRef<Selection | null>(null);
  /** The edge that stays where it is. */
  const fixed = useRef(0);
  // Null while an edge is dragged, so that such a release never counts as a click.
  const pressTime = useRef<number | null>(null);

  const keep = (next: Selection | null) => {
    current.current = next;
    setDragged(next);
  };
  const { area, placeOf, start } = useLineDrag(
    (place) => keep(sorted(fixed.current, place)),
    () => {
      const { current: end } = current;
      // A release after 200 ms with a range from 0.4 to 0.405 is a click; after 600 ms the same
      // range is kept.
      const isClick =
        pressTime.current !== null &&
        performance.now() - pressTime.current < CLICK_MILLIS &&
        end !== null &&
        end.end - end.start < CLICK_WIDTH;
      keep(null);
      onSetTrim(isClick ? null : end);
    },
  );

  const handleNewSelection = (event: Press) => {
    // Touches have no button and pass; of the mouse buttons only the main one selects.
    if ("button" in event && event.button !== 0) return;
    if ("button" in event) event.preventDefault();
    // preventDefault also keeps the browser from moving the focus, so a focused field has to be
    // left by hand.
    (document.activeElement as HTMLElement | null)?.blur();
    const place = placeOf(event);
    fixed.current = place;
    pressTime.current = performance.now();
    onSetTrim({ start: place, end: place });
    keep({ start: place, end: place });
    start(event, place);
  };
  const handleLine = (edge: "start" | "end") => (event: Press) => {
    // The lines lie inside the area, whose own handler would otherwise start a new selection.
    event.stopPropagation();
    if (!selection || ("button" in event && event.button !== 0)) return;
    // The edge opposite the pressed one stays. With 0.2 to 0.5, dragging the start to 0.7 gives
    // 0.5 to 0.7.
    fixed.current = selection[edge === "start" ? "end" : "start"];
    pressTime.current = null;
    keep(selection);
    start(event, selection[edge]);
  };

  // The range being dragged takes precedence over the owner's, which does not follow the moves.
  const shown = dragged ?? selection;
  return (
    <div
      className={classNames(styles.absolute, styles.selector)}
      ref={area}
      onMouseDown={handleNewSelection}
      onTouchStart={handleNewSelection}
    >
      {shown && (
        <Box
          className={classNames(styles.absolute, styles.trimBackground)}
          style={{ left: `${100 * shown.start}%`, width: `${100 * (shown.end - shown.start)}%`, right: "auto" }}
        >
          <Box className={styles.selectionBackground} />
          <TrimLine handleStyle={styles.leftHandle} onMouseDown={handleLine("start")} />
          <TrimLine handleStyle={styles.rightHandle} onMouseDown={handleLine("end")} />
        </Box>
      )}
      {playhead ? <Playhead playbackPosition={playhead} /> : null}
    </div>
  );
}
