const MOST = 1000;

/** In pixels of the page, by the markup inside a text element. The oldest come first. */
const widths = new Map<string, number>();
const cleared = new EventTarget();

/** The width of a text element on screen. Each text is measured once, until the texts of blocks look different. */
export function getTextWidth(element: Element): number {
  const markup = element.innerHTML;
  if (!markup) return 0;
  const known = widths.get(markup);
  // One that was hidden had no width.
  if (known) return known;
  const { width } = element.getBoundingClientRect();
  widths.set(markup, width);
  if (widths.size > MOST) widths.delete(widths.keys().next().value!);
  return width;
}

/** For add-ons that change how texts on blocks look. */
export function clearTextCache(): void {
  widths.clear();
  cleared.dispatchEvent(new Event("clearTextCache"));
}

export function onTextCacheCleared(callback: (event: Event) => void): void {
  cleared.addEventListener("clearTextCache", callback);
}
