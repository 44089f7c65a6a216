/*
 * Shades the parts before and after the kept range and lets their borders be dragged. A press
 * notes which edge it took and starts the drag; moves then go straight to onSetTrim. The range
 * itself belongs to the owner, who has to pass the new one back for the borders to follow.
 */
import { useRef } from "react";
import { Box } from "#widgets/layout/box.tsx";
import type { Selection } from "../../../lib/audio/samples.ts";
import styles from "./audio-trimmer.module.css";
import { Playhead, type Press, TrimLine } from "./trim-line.tsx";
import { useLineDrag } from "./use-line-drag.ts";

interface Props {
  playhead: number | null;
  /**
   * Edges as parts of the recording, from 0 to 1.
   */
  selection: Selection;
  onSetTrim: (selection: Selection) => void;
}

/** What is kept is never narrower than this part of the recording. */
const NARROWEST = 0.01;

/** Lies over a recording and lets its start and end be cut off. */
export function AudioTrimmer({ playhead, selection, onSetTrim }: Props) {
  // A ref, as the choice is needed by the move handler and changes nothing on screen.
  const edge = useRef<"start" | "end">("start");
  const { area, start } = useLineDrag(
    (place) => {
      // What was suggested can be narrower.
      if (edge.current === "start") {
        // With the end at 0.5, a start dragged to 0.8 stops at 0.49. With the end at 0.005 the
        // limit would be negative, so it is raised to 0.
        onSetTrim({ ...selection, start: Math.max(0, Math.min(place, selection.end - NARROWEST)) });
      } else onSetTrim({ ...selection, end: Math.min(1, Math.max(place, selection.start + NARROWEST)) });
    },
    () => {},
  );
  const handlePress = (pressed: "start" | "end") => (event: Press) => {
    event.stopPropagation();
    edge.current = pressed;
    // The drag begins from the edge's own place, not from where the shaded part was pressed.
    start(event, selection[pressed]);
  };
  const startPress = handlePress("start");
  const endPress = handlePress("end");
  return (
    <div className={styles.absolute} ref={area}>
      <Box
        className={styles.trimBackground}
        style={{ left: 0, width: `${100 * selection.start}%` }}
        onMouseDown={startPress}
        onTouchStart={startPress}
      >
        <Box className={styles.trimBackgroundMask} />
        <TrimLine handleStyle={styles.startLine} />
      </Box>
      <Box
        className={styles.trimBackground}
        style={{ left: `${100 * selection.end}%`, width: `${100 - 100 * selection.end}%` }}
        onMouseDown={endPress}
        onTouchStart={endPress}
      >
        <Box className={styles.trimBackgroundMask} />
        <TrimLine handleStyle={styles.endLine} />
      </Box>
      {playhead ? <Playhead playbackPosition={playhead} /> : null}
    </div>
  );
}
