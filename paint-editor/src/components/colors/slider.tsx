/*
 * Turns presses and drags into a value from 0 to 100. The parent keeps the value, and only the
 * grab offset is stored here, from press to release.
 */
import { type PointerEvent, useRef } from "react";
import { classNames } from "#widgets/class-names.ts";
import styles from "./slider.module.css";

export const TRACK_WIDTH = 150;
export const HANDLE_WIDTH = 26;

interface Props {
  /** From 0 to 100. */
  value: number;
  /** Of the track. */
  background: string;
  lastSlider?: boolean;
  onChange(value: number): void;
}

/** Can be dragged by its handle, or pressed anywhere. */
export function Slider({ value, background, lastSlider, onChange }: Props) {
  const grabOffset = useRef(0);

  const follow = ({ clientX, currentTarget }: PointerEvent) => {
    const { left, width } = currentTarget.getBoundingClientRect();
    // The handle's left edge travels the width less the handle: 75 pixels in, with an offset of
    // 13, gives 62 / 124 = 0.5.
    const share = (clientX - left - grabOffset.current) / (width - HANDLE_WIDTH);
    onChange(100 * Math.max(0, Math.min(1, share)));
  };
  const handlePointerDown = (event: PointerEvent) => {
    const { button, clientX, currentTarget, pointerId, target } = event;
    if (button !== 0) return;
    // Keeps moves coming outside the track, and marks the drag for onPointerMove.
    currentTarget.setPointerCapture(pointerId);
    const isOnHandle = target !== currentTarget;
    // A grabbed handle keeps its distance to the pointer and doesn't jump. A press on the track
    // centres it there.
    grabOffset.current = isOnHandle ? clientX - (target as Element).getBoundingClientRect().left : HANDLE_WIDTH / 2;
    if (!isOnHandle) follow(event);
  };

  return (
    <div
      className={classNames(styles.container, lastSlider && styles.last)}
      onPointerDown={handlePointerDown}
      onPointerMove={(event) => event.currentTarget.hasPointerCapture(event.pointerId) && follow(event)}
      style={{ background }}
    >
      <div className={styles.handle} style={{ left: (value / 100) * (TRACK_WIDTH - HANDLE_WIDTH) }} />
    </div>
  );
}
