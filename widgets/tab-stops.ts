const FOCUSABLE = "a[href], button, input, select, textarea, iframe, [contenteditable], [tabindex]";

/** Where the Tab key stops, in the order of the page. */
export const tabStopsIn = (area: Element): HTMLElement[] =>
  [...area.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) => element.tabIndex >= 0 && !element.matches(":disabled") && element.getClientRects().length > 0,
  );
