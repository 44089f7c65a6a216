/*
 * Steps an index through a list of icons on an interval and hands out the icon it points at, or
 * undefined while nothing runs. Starting moves on at once, then again at each tick; stopping keeps
 * the last index in a ref.
 */
import { useEffect, useRef, useState } from "react";
import type { LibraryIcon } from "./library-item.tsx";

/** In milliseconds. */
const ICON_TIME = 300;

/** Runs through the pictures of an item. The next run goes on where this one has ended. */
export function useRotatingIcons(icons: readonly LibraryIcon[] = []) {
  const [rotatingIndex, setRotatingIndex] = useState<number | null>(null);
  const lastIndex = useRef(0);
  const timer = useRef(0);
  useEffect(() => () => window.clearInterval(timer.current), []);

  const rotateIcon = () => {
    // With three icons the first run shows 1, 2, 0, 1.
    lastIndex.current = (lastIndex.current + 1) % icons.length;
    setRotatingIndex(lastIndex.current);
  };
  const stopRotatingIcons = () => {
    window.clearInterval(timer.current);
    setRotatingIndex(null);
  };
  const startRotatingIcons = () => {
    // A second start without a stop would otherwise leave the earlier interval running, its id
    // lost.
    window.clearInterval(timer.current);
    if (icons.length < 2) return;
    rotateIcon();
    timer.current = window.setInterval(rotateIcon, ICON_TIME);
  };
  const rotatingIcon = rotatingIndex === null ? undefined : icons[rotatingIndex];
  return { rotatingIcon, startRotatingIcons, stopRotatingIcons };
}
