// Hundreds of pictures take seconds to encode, so those of tiles out of view wait until they come near it.

/** What shows the pictures that wait, by their elements. */
const shows = new WeakMap<Element, () => void>();

/** Near the view, and still without their picture. */
const next = new Set<Element>();

let frame = 0;

/** Each drawing costs the browser some milliseconds. One in a frame leaves it time to scroll. */
function showNext(): void {
  frame = 0;
  const [element] = next;
  if (!element) return;
  const show = shows.get(element);
  stopWaiting(element);
  show?.();
  frame = requestAnimationFrame(showNext);
}

const observer =
  globalThis.IntersectionObserver &&
  new IntersectionObserver(
    (entries) => {
      for (const { isIntersecting, target } of entries) {
        if (isIntersecting && shows.has(target)) next.add(target);
        else next.delete(target);
      }
      if (frame === 0) frame = requestAnimationFrame(showNext);
    },
    // The type library lacks the margin of lists that scroll.
    { scrollMargin: "800px" } as IntersectionObserverInit,
  );

/** Elsewhere all pictures show from the start. */
export const canWait = observer !== undefined;

/** Calls `show` once the element has come near the view, and its turn has come. */
export function whenNearView(element: Element, show: () => void): void {
  shows.set(element, show);
  observer.observe(element);
}

export function stopWaiting(element: Element): void {
  next.delete(element);
  shows.delete(element);
  observer?.unobserve(element);
}
