import type { KeyboardEvent } from "react";

const entriesOf = (list: Element) => [...list.querySelectorAll<HTMLElement>(":scope > li, :scope > a > li")];

/** The choice in force, else the first entry. */
export function focusFirstEntry(list: Element | null | undefined): void {
  if (!list) return;
  const entries = entriesOf(list);
  (entries.find((entry) => entry.ariaChecked === "true") ?? entries[0])?.focus({ preventScroll: true });
}

/** Up, down, home and end move the focus among the entries of a menu. Tells whether the key was one of these. */
export function moveAmong(entries: readonly HTMLElement[], index: number, key: string): boolean {
  const places: Record<string, number> = {
    ArrowDown: (index + 1) % entries.length,
    ArrowUp: index - 1,
    Home: 0,
    End: -1,
  };
  if (!(key in places)) return false;
  entries.at(places[key])!.focus();
  return true;
}

/** The same in the list in which an entry has the focus. */
export function moveInList({ key, target }: KeyboardEvent): boolean {
  const entry = (target as Element).closest<HTMLElement>("li");
  const list = entry?.closest("ul");
  if (!entry || !list) return false;
  const entries = entriesOf(list);
  return moveAmong(entries, entries.indexOf(entry), key);
}

/** Left and right move along the titles of a menu bar. */
export function moveAlongBar(event: KeyboardEvent<HTMLElement>): void {
  const isForward = event.key === "ArrowRight";
  if (event.defaultPrevented || (!isForward && event.key !== "ArrowLeft")) return;
  const titles = [...event.currentTarget.querySelectorAll<HTMLElement>("[role=menuitem][tabindex='0']")];
  const index = titles.findIndex((title) => title.contains(event.target as Node));
  const isRtl = getComputedStyle(event.currentTarget).direction === "rtl";
  titles.at(isForward === isRtl ? index - 1 : (index + 1) % titles.length)?.focus();
  event.preventDefault();
}
