import { type RefObject, useEffect, useRef, useState } from "react";

/** So near to its end, in pixels, the conversation counts as read up to there. */
const NEAR = 48;
/** The same after somebody has scrolled up, who may read the last lines but one. */
const AT_END = 4;
/** The longest way, in heights of the view, that is gone gently. */
const WAY = 2;
const KEYS_UP = new Set(["ArrowUp", "PageUp", "Home"]);

const endOf = ({ clientHeight, scrollHeight }: Element): number => Math.max(0, scrollHeight - clientHeight);

/** Keeps the end of a conversation in view while it grows, until the user scrolls away from it. */
export function useFollowEnd(scroller: RefObject<HTMLElement | null>, column: RefObject<HTMLElement | null>) {
  const [isAtEnd, setAtEnd] = useState(true);
  const state = useRef({ isFollowing: true, isLeft: false, isReturning: false, top: 0, height: 0 });

  useEffect(() => {
    const element = scroller.current!;
    const follow = state.current;
    const setFollowing = (isFollowing: boolean) => {
      follow.isFollowing = isFollowing;
      setAtEnd(isFollowing);
    };
    const leave = () => {
      Object.assign(follow, { isLeft: true, isReturning: false });
      setFollowing(false);
    };
    const controller = new AbortController();
    const { signal } = controller;
    // The turn of the wheel comes before the scrolling, which would else have to fight for each pixel.
    element.addEventListener("wheel", ({ deltaY }) => deltaY < -1 && endOf(element) > 0 && leave(), {
      signal,
      passive: true,
    });
    element.addEventListener("keydown", ({ key }) => KEYS_UP.has(key) && endOf(element) > 0 && leave(), { signal });
    const readPosition = () => {
      const { scrollHeight, scrollTop } = element;
      // By the bar or a finger. What gets shorter moves up as well.
      const isMovedUp = scrollTop < follow.top - 1 && scrollHeight >= follow.height;
      Object.assign(follow, { top: scrollTop, height: scrollHeight });
      const distance = endOf(element) - scrollTop;
      if (distance <= AT_END) Object.assign(follow, { isLeft: false, isReturning: false });
      else if (isMovedUp) return leave();
      // What has grown since the last frame is followed, and nobody has left the end for it.
      if (!follow.isReturning && distance <= (follow.isLeft ? AT_END : NEAR)) setFollowing(true);
    };
    element.addEventListener("scroll", readPosition, { signal, passive: true });

    // Told once a frame, after the layout and before the frame is seen.
    const observer = new ResizeObserver(() => {
      if (!follow.isFollowing) return;
      const top = endOf(element);
      // A fast reply would always be ahead of a gentle way.
      const isGentle = follow.isReturning && top - element.scrollTop < WAY * element.clientHeight;
      element.scrollTo({ top, behavior: isGentle ? "smooth" : "instant" });
    });
    observer.observe(element);
    observer.observe(column.current!);
    return () => {
      controller.abort();
      observer.disconnect();
    };
  }, [column, scroller]);

  const scrollToEnd = () => {
    const element = scroller.current!;
    const end = endOf(element);
    element.scrollTop = Math.max(element.scrollTop, end - WAY * element.clientHeight);
    Object.assign(state.current, { isFollowing: true, isLeft: false, isReturning: true });
    setAtEnd(true);
    element.scrollTo({ top: end, behavior: "smooth" });
  };

  return { isAtEnd, scrollToEnd };
}
