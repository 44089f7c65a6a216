import { arrow, autoUpdate, flip, offset, type Placement, shift, size, useFloating } from "@floating-ui/react";
import { type ReactNode, useEffect, useLayoutEffect, useRef } from "react";
import { createPortal } from "react-dom";
import { classNames } from "../class-names.ts";
import { tabStopsIn } from "../tab-stops.ts";
import { fadeOut } from "./fade-out.ts";
import styles from "./popover.module.css";

interface Props {
  /** Over the movable windows and every other layer. */
  aboveWindows?: boolean;
  body: ReactNode;
  /** One element, to which the popover is anchored. */
  children: ReactNode;
  className?: string;
  /** In milliseconds; it comes and goes at once without. */
  fadeTime?: number;
  /** Menus lie close to their anchor and need no tip. */
  hasTip?: boolean;
  isOpen: boolean;
  /** The pointer went down outside popover and anchor, Escape was pressed, or Tab has led out of both. */
  onOuterAction?: (event: Event) => void;
  preferPlace?: Placement;
}

const TIP = { width: 14, height: 7 };

/** Between a popover and the end of the window, in pixels. */
const MARGIN = 4;
/** A menu that has less room beside its anchor covers that instead. */
const LEAST_MENU = 120;

/** A long menu scrolls: if it lay over its anchor, the click that opens it would leave the pointer on an entry. */
const fitMenu = size({
  padding: MARGIN,
  apply({ availableHeight, elements }) {
    elements.floating.style.setProperty("--popover-room", `${Math.max(LEAST_MENU, availableHeight)}px`);
  },
});

/** A panel beside its anchor, in the page's body so that nothing clips it. */
export function Popover(props: Props) {
  const { aboveWindows, body, children, className, fadeTime, hasTip = true, isOpen, onOuterAction } = props;
  const { preferPlace = "bottom" } = props;
  const anchor = useRef<HTMLSpanElement>(null);
  const tip = useRef<SVGSVGElement>(null);
  const { refs, floatingStyles, middlewareData, placement } = useFloating({
    open: isOpen,
    placement: preferPlace,
    strategy: "fixed",
    middleware: [
      offset(hasTip ? TIP.height + 2 : 2),
      flip(),
      !hasTip && fitMenu,
      shift({ padding: MARGIN, crossAxis: true }),
      arrow({ element: tip, padding: 6 }),
    ],
    whileElementsMounted: autoUpdate,
  });

  useLayoutEffect(() => {
    refs.setReference(anchor.current?.firstElementChild ?? null);
  }, [refs]);

  useEffect(() => {
    if (!isOpen || !onOuterAction) return;
    const handlePress = (event: Event) => {
      const inside = [refs.floating.current, anchor.current].some((part) => part?.contains(event.target as Node));
      if (!inside) onOuterAction(event);
    };
    const handleKey = (event: KeyboardEvent) => {
      if (event.key === "Escape") {
        // Whatever lies below would hear it as well, and drop its selection or close.
        event.stopPropagation();
        onOuterAction(event);
      }
      if (event.key === "Tab" && !stepThrough(event, anchor.current!, refs.floating.current!)) onOuterAction(event);
    };
    document.addEventListener("pointerdown", handlePress, true);
    document.addEventListener("keydown", handleKey, true);
    return () => {
      document.removeEventListener("pointerdown", handlePress, true);
      document.removeEventListener("keydown", handleKey, true);
    };
  }, [isOpen, onOuterAction, refs]);

  const side = placement.split("-")[0] as keyof typeof TIP_STYLES;
  return (
    <>
      <span ref={anchor} style={{ display: "contents" }}>
        {children}
      </span>
      {isOpen &&
        createPortal(
          <div
            className={classNames(
              "Popover",
              className,
              aboveWindows && styles.aboveWindows,
              fadeTime !== undefined && styles.fading,
            )}
            ref={refs.setFloating}
            style={{ ...floatingStyles, animationDuration: fadeTime === undefined ? undefined : `${fadeTime}ms` }}
          >
            <Body fadeTime={fadeTime}>{body}</Body>
            {hasTip && (
              <svg
                aria-hidden="true"
                className="Popover-tip"
                height={TIP.height}
                ref={tip}
                style={{ left: middlewareData.arrow?.x, top: middlewareData.arrow?.y, ...TIP_STYLES[side] }}
                width={TIP.width}
              >
                <path className="Popover-tipShape" d={`M0 0L${TIP.width / 2} ${TIP.height}L${TIP.width} 0`} />
              </svg>
            )}
          </div>,
          document.body,
        )}
    </>
  );
}

/** Hears of the closing while the popover is still in the page. */
function Body({ children, fadeTime }: { children: ReactNode; fadeTime?: number }) {
  const body = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const popover = body.current!.parentElement!;
    return fadeTime ? () => fadeOut(popover, fadeTime) : undefined;
  }, [fadeTime]);
  return (
    <div className="Popover-body" ref={body}>
      {children}
    </div>
  );
}

/**
 * The popover lies at the end of the page, but for the Tab key it comes right after its anchor. False when the key leads
 * out of both.
 */
function stepThrough(event: KeyboardEvent, anchor: Element, popover: Element): boolean {
  const { activeElement: focused } = document;
  const isBack = event.shiftKey;
  const around = tabStopsIn(anchor);
  const inside = tabStopsIn(popover);
  const go = (stop: HTMLElement) => {
    event.preventDefault();
    stop.focus();
    return true;
  };
  const end = around.at(-1);
  if (popover.contains(focused)) {
    if (!end || focused !== (isBack ? inside[0] : inside.at(-1))) return true;
    if (isBack) return go(end);
    // The browser goes on from there.
    end.focus();
    return false;
  }
  if (!anchor.contains(focused)) return true;
  if (!isBack && focused === end && inside[0]) return go(inside[0]);
  return focused !== (isBack ? around[0] : end);
}

/** The tip is drawn pointing down, for a popover above its anchor. */
const TIP_STYLES = {
  top: { bottom: 1 - TIP.height },
  bottom: { top: 1 - TIP.height, transform: "rotate(180deg)" },
  left: { right: 1 - (TIP.width + TIP.height) / 2, transform: "rotate(-90deg)" },
  right: { left: 1 - (TIP.width + TIP.height) / 2, transform: "rotate(90deg)" },
};
