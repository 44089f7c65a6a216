/** How far in from the edges it is looked, as a share of the element: windows that fill the page leave a margin. */
const INSET = 0.1;

/**
 * Whether nearly nothing of an element can be seen, since the stage or another window fills the page. Keys that change
 * something there are not meant for it then.
 */
export function isCovered(element: Element): boolean {
  const { left, top, width, height } = element.getBoundingClientRect();
  const shares = [INSET, 1 - INSET];
  const places = shares.flatMap((x) => shares.map((y) => [left + x * width, top + y * height] as const));
  return places.every(([x, y]) => {
    const seen = document.elementFromPoint(x, y);
    return !!seen && !seen.contains(element) && !element.contains(seen);
  });
}
