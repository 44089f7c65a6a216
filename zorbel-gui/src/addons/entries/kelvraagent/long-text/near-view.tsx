import { createContext, type ReactNode, type RefObject, useContext, useEffect, useRef, useState } from "react";

/** The element that scrolls. */
export const ScrollerContext = createContext<RefObject<Element | null>>({ current: null });

/** How far from the view things are drawn already, so that nobody sees them come. */
const MARGIN = 900;
/** About the height of the view. */
const VIEW = 600;
const LINE = 24;
const LETTERS_IN_LINE = 85;

const observers = new WeakMap<Element, IntersectionObserver>();
const listeners = new WeakMap<Element, () => void>();

function observerOf(root: Element): IntersectionObserver {
  let observer = observers.get(root);
  if (!observer) {
    const tell = (entries: IntersectionObserverEntry[]) => {
      for (const { isIntersecting, target } of entries) if (isIntersecting) listeners.get(target)?.();
    };
    observers.set(root, (observer = new IntersectionObserver(tell, { root, rootMargin: `${MARGIN}px 0px` })));
  }
  return observer;
}

/** About the height of a text. */
export const heightOf = (text: string): number =>
  LINE * (text.split("\n").length + Math.floor(text.length / LETTERS_IN_LINE));

/** Where the part of a list begins that is in view when its end is. What is added later counts as in view too. */
export function useFirstInView<Item>(items: readonly Item[], heightOf: (item: Item) => number): number {
  const [first] = useState(() => {
    let height = 0;
    return items.findLastIndex((item) => (height += heightOf(item)) > VIEW);
  });
  return first;
}

interface Props {
  children: ReactNode;
  /** About, in pixels. */
  height: () => number;
  isAtOnce?: boolean;
}

/** Draws something when the view comes near to it, and keeps it from then on. */
export function NearView({ children, height, isAtOnce = false }: Props) {
  const scroller = useContext(ScrollerContext);
  const place = useRef<HTMLDivElement>(null);
  const [isNear, setNear] = useState(isAtOnce);
  const [blockSize] = useState(() => (isAtOnce ? 0 : height()));
  useEffect(() => {
    if (isNear) return;
    const element = place.current!;
    const observer = observerOf(scroller.current!);
    listeners.set(element, () => setNear(true));
    observer.observe(element);
    return () => observer.unobserve(element);
  }, [isNear, scroller]);
  return isNear ? children : <div ref={place} style={{ blockSize }} />;
}
