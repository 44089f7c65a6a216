/*
 * Draws the upright lines that lie over a waveform: the edges of a range, with their handles, and
 * the playhead. They hold no state and only place themselves or pass presses on.
 */
import type { MouseEvent, TouchEvent } from "react";
import { classNames } from "#widgets/class-names.ts";
import { accentIcon } from "#widgets/icons/index.ts";
import { ThemedImage } from "#widgets/icons/themed-image.tsx";
import styles from "./audio-trimmer.module.css";
import handle from "./handle.svg?raw";

/**
 * The two kinds are told apart by `button`, which only mouse events have.
 */
export type Press = MouseEvent | TouchEvent;

const handleIcon = accentIcon(handle);

/** An edge of what is selected, with something to take hold of above and below. */
export function TrimLine({ handleStyle, onMouseDown }: { handleStyle?: string; onMouseDown?: (event: Press) => void }) {
  // One handler serves mouse and touch. It may be left out when a surrounding element takes the
  // press.
  return (
    <div className={classNames(styles.trimLine, handleStyle)} onMouseDown={onMouseDown} onTouchStart={onMouseDown}>
      <div className={classNames(styles.trimHandle, styles.topTrimHandle)}>
        <ThemedImage draggable={false} src={handleIcon} />
      </div>
      <div className={classNames(styles.trimHandle, styles.bottomTrimHandle)}>
        <ThemedImage draggable={false} src={handleIcon} />
      </div>
    </div>
  );
}

/** Where the sound plays. */
export function Playhead({ playbackPosition }: { playbackPosition: number }) {
  // A percentage in translateX refers to the element's own width, so 0.5 means the middle only if
  // the playhead is as wide as its container.
  return (
    <div className={styles.playheadContainer}>
      <div className={styles.playhead} style={{ transform: `translateX(${100 * playbackPosition}%)` }} />
    </div>
  );
}
