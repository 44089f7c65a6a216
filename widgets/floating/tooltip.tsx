/*
 * Keeps a tooltip box in the page and shows it by adding a class, without drawing the component
 * again. When the pointer enters the button, the box is measured, placed beside it and shown. It
 * hides when the pointer leaves, when anything scrolls, or on a window event by which
 * `hideTooltips` reaches every mounted tooltip at once.
 */
import { type ReactNode, useEffect, useRef } from "react";
import { classNames } from "../class-names.ts";
import "./tooltip.module.css";
import { placeTooltip, type TooltipPlace } from "./tooltip-place.ts";

interface Props {
  afterHide?: () => void;
  children: ReactNode;
  className?: string;
  /** The button names it in its attribute `data-for`. */
  id: string;
  place?: TooltipPlace;
}

const HIDE_EVENT = "editor-tooltip-hide";

export function hideTooltips(): void {
  window.dispatchEvent(new Event(HIDE_EVENT));
}

/** Explains the button right before it while the pointer rests there. */
export function Tooltip(props: Props) {
  const { children, className, id, place = "top" } = props;
  const box = useRef<HTMLDivElement>(null);
  const latest = useRef(props);
  // The listeners are added once per `id`; through this they still read the current `place` and
  // `afterHide`.
  latest.current = props;

  useEffect(() => {
    const element = box.current!;
    // Only the parent of the box is searched, so button and tooltip must share it. Escaping lets
    // an `id` contain quotes.
    const button = element.parentElement?.querySelector<HTMLElement>(`[data-for="${CSS.escape(id)}"]`);
    if (!button) return;
    const show = () => {
      const { left, top } = placeTooltip(
        button.getBoundingClientRect(),
        { width: element.offsetWidth, height: element.offsetHeight },
        latest.current.place ?? "top",
        { width: window.innerWidth, height: window.innerHeight },
      );
      element.style.left = `${left}px`;
      element.style.top = `${top}px`;
      element.classList.add("show");
    };
    const hide = () => {
      // Scrolling and the window event reach hidden tooltips too; without this check their
      // `afterHide` would run as well.
      if (!element.classList.contains("show")) return;
      element.classList.remove("show");
      latest.current.afterHide?.();
    };
    // Native listeners: scripts send `mouseenter` themselves after they have changed the text.
    button.addEventListener("mouseenter", show);
    button.addEventListener("mouseleave", hide);
    window.addEventListener(HIDE_EVENT, hide);
    // Scroll events of inner elements do not bubble, so they are caught on the way down.
    window.addEventListener("scroll", hide, true);
    return () => {
      button.removeEventListener("mouseenter", show);
      button.removeEventListener("mouseleave", hide);
      window.removeEventListener(HIDE_EVENT, hide);
      window.removeEventListener("scroll", hide, true);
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
