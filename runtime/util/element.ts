/** A new element with a class, or several, and what it holds. */
export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  className: string,
  ...content: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const made = document.createElement(tag);
  made.className = className;
  made.append(...content);
  return made;
}

/**
 * Whether the page waits for the answer to a dialog. Drawings are passed over: a selector would be tried on every part of
 * thousands of blocks, at each key.
 */
export function isDialogOpen(within: Element = document.body): boolean {
  for (let part = within.firstElementChild; part; part = part.nextElementSibling) {
    if (part instanceof SVGElement) continue;
    if (part.getAttribute("aria-modal") === "true" || isDialogOpen(part)) return true;
  }
  return false;
}
