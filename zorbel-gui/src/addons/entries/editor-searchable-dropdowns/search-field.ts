import { element } from "#runtime/util/element.ts";

interface Searched {
  /** How well a row fits what is typed. Below 0 it is hidden. */
  rate(row: HTMLElement, query: string): number;
  /** Enter chooses nothing as long as nothing is typed. */
  isChoiceNeeded: boolean;
  close(): void;
}

/** As a pointer would do it. */
const press = (row: HTMLElement, ...types: string[]) => {
  for (const type of types) row.dispatchEvent(new MouseEvent(type, { bubbles: true }));
};

/** Puts a field on top of a menu, by which its rows are found. The keyboard stays there and moves through them. */
export function addSearchField(menu: HTMLElement, { close, isChoiceNeeded, rate }: Searched): HTMLInputElement {
  const rows = [...menu.children] as HTMLElement[];
  let shown: HTMLElement[] = [];
  const field = element("input", "u-dropdown-searchbar");
  field.type = "text";

  const rank = () => {
    const query = field.value.trim();
    const scores = new Map(rows.map((row) => [row, rate(row, query)]));
    const ranking = rows.toSorted((one, other) => Math.max(0, scores.get(other)!) - Math.max(0, scores.get(one)!));
    for (const row of rows) row.style.display = scores.get(row)! < 0 ? "none" : "";
    shown = ranking.filter((row) => scores.get(row)! >= 0);
    return ranking;
  };
  const highlighted = () => shown.findIndex((row) => row.classList.contains("goog-menuitem-highlight"));

  const handleKey = (event: KeyboardEvent) => {
    const at = highlighted();
    const acts: Record<string, () => void> = {
      ArrowDown: () => move(shown[at + 1] ?? shown[0]),
      ArrowUp: () => move(shown.at(at > 0 ? at - 1 : -1)),
      Enter() {
        const row = shown[at] ?? shown[0];
        if (at < 0 && isChoiceNeeded && field.value === "") close();
        else if (row) press(row, "mousedown", "mouseup");
      },
      Escape: close,
    };
    const act = acts[event.key];
    if (!act || event.isComposing) return;
    event.preventDefault();
    event.stopPropagation();
    act();
  };
  const move = (row: HTMLElement | undefined) => row && press(row, "mousedown");

  field.addEventListener("keydown", handleKey);
  field.addEventListener("input", () => {
    menu.append(...rank());
    // What was highlighted is no longer what is meant.
    press(menu, "mouseleave");
    menu.parentElement!.scrollTop = 0;
  });
  rank();
  menu.prepend(field);
  // The menu would take the keyboard when it has opened.
  menu.focus = () => field.focus({ preventScroll: true });
  return field;
}
