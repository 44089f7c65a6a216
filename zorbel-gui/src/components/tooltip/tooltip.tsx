/*
 * Shows a box beside a button by listening to the button instead of wrapping it. Pointer events,
 * scrolling and `hideTooltips` all pass through one timer, and then the box is placed and its
 * class toggled directly on the element, without React state.
 */
import { type ReactNode, useEffect, useRef } from "react";
import { classNames } from "../class-names.ts";
import styles from "./tooltip.module.css";
import { placeTooltip, type TooltipPlace } from "./tooltip-place.ts";

interface Props {
  afterHide?: () => void;
  afterShow?: () => void;
  children: ReactNode;
  className?: string;
  /** Milliseconds. */
  delayHide?: number;
  delayShow?: number;
  /** The button names it in its attribute `data-for`. */
  id: string;
  place?: TooltipPlace;
}

/**
 * Sent through the window, so a caller can hide tooltips without holding a reference to them.
 */
const HIDE_EVENT = "editor-tooltip-hide";

export function hideTooltips(): void {
  window.dispatchEvent(new Event(HIDE_EVENT));
}

/** Explains the button right before it while the pointer rests there. */
export function Tooltip(props: Props) {
  const { children, className, id, place = "top" } = props;
  const box = useRef<HTMLDivElement>(null);
  // The effect below runs again only for a new `id`; through this ref its listeners still read the
  // current delays, place and callbacks.
  const latest = useRef(props);
  latest.current = props;

  useEffect(() => {
    const element = box.current!;
    // The button must already be under the same parent when the effect runs. Without a match no
    // listeners are added.
    const button = element.parentElement?.querySelector<HTMLElement>(`[data-for="${CSS.escape(id)}"]`);
    if (!button) return;
    let timer = 0;
    const change = (visible: boolean) => {
      if (visible) {
        // Measured at each request to show, even if the box is already visible, so a changed text
        // is placed anew. The size is read before the class is set, so the hidden box must keep
        // its layout: under `display: none` it would measure 0.
        const { left, top } = placeTooltip(
          button.getBoundingClientRect(),
          { width: element.offsetWidth, height: element.offsetHeight },
          latest.current.place ?? "top",
          { width: window.innerWidth, height: window.innerHeight },
        );
        element.style.left = `${left}px`;
        element.style.top = `${top}px`;
      }
      // Past this point the state really changes, so the callbacks do not run twice for repeated
      // events.
      if (element.classList.contains("show") === visible) return;
      element.classList.toggle("show", visible);
      (visible ? latest.current.afterShow : latest.current.afterHide)?.();
    };
    const changeLater = (visible: boolean, delay = 0) => {
      // The latest request wins: with a `delayShow` of 500, leaving after 200 milliseconds cancels
      // the showing.
      window.clearTimeout(timer);
      if (delay > 0) timer = window.setTimeout(change, delay, visible);
      else change(visible);
    };
    // Native listeners: scripts send `mouseenter` themselves after they have changed the text.
    const handleEnter = () => changeLater(true, latest.current.delayShow);
    const handleLeave = () => changeLater(false, latest.current.delayHide);
    const handleHide = () => changeLater(false);
    button.addEventListener("mouseenter", handleEnter);
    button.addEventListener("mouseleave", handleLeave);
    window.addEventListener(HIDE_EVENT, handleHide);
    // Scroll events of inner elements do not bubble; capturing lets the window notice them too.
    window.addEventListener("scroll", handleHide, true);
    return () => {
      window.clearTimeout(timer);
      button.removeEventListener("mouseenter", handleEnter);
      button.removeEventListener("mouseleave", handleLeave);
      window.removeEventListener(HIDE_EVENT, handleHide);
      window.removeEventListener("scroll", handleHide, true);
    };
  }, [id]);

  return (
    <div
      className={classNames("editor-tooltip", `place-${place}`, "type-dark", className)}
      data-id="tooltip"
      id={id}
      ref={box}
      role="tooltip"
    >
      {children}
    </div>
  );
}

// The sheet holds plain names only; importing it puts it into the page.
void styles;
