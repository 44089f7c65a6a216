import { near, type Point } from "./near.ts";

/** With more rows than these, a menu would take long to open. */
const MANY = 500;
/** Letters are not equally wide, so that one row is not enough to tell the width of all. */
const WIDEST = 20;

export interface MenuRow {
  text: string;
  /** What a dropdown stores for the row; its element has it as `data-value`. */
  value?: string;
  enabled?: boolean;
  /** Ticked rows of a dropdown; rows of a context menu leave it out. */
  checked?: boolean;
  /** Draws a line above the row. */
  border?: boolean;
  /** Shown in place of the text. */
  content?: Node;
  run(): void;
}

export interface MenuStyle {
  /** Own class of the menu: "blocklyContextMenu" or "blocklyDropdownMenu". */
  kind: string;
  rtl: boolean;
  /** Where the press that opened the menu happened; letting go there chooses nothing. */
  openedAt?: Point;
}

/**
 * The list of rows that context menus and dropdowns show.
 * Scripts may reorder or hide the rows, send them mouse events and replace `element.focus`.
 */
export class Menu {
  readonly element = document.createElement("div");
  private readonly rows = new Map<Element, MenuRow>();
  private highlighted: HTMLElement | null = null;
  private pressedInside = false;
  private chosen = false;

  constructor(
    rows: readonly MenuRow[],
    private readonly style: MenuStyle,
  ) {
    const { element } = this;
    element.className = `goog-menu ${style.kind}`;
    element.dir = style.rtl ? "rtl" : "ltr";
    element.tabIndex = -1;
    element.setAttribute("role", "menu");
    for (const [index, row] of rows.entries()) element.append(this.makeRow(row, index > 0));
    if (rows.length > MANY) this.layOutLate();

    element.addEventListener("mousedown", (event) => {
      this.pressedInside = true;
      this.highlight(this.rowAt(event));
    });
    element.addEventListener("mousemove", (event) => {
      // Rows that scroll below a resting pointer send moves too.
      if (event.movementX || event.movementY) this.highlight(this.rowAt(event));
    });
    element.addEventListener("mouseleave", () => this.highlight(null));
    element.addEventListener("mouseup", (event) => this.release(event));
    // A press that began outside and was dragged here sends no mouse events.
    element.addEventListener("pointermove", (event) => event.buttons && this.highlight(this.rowAt(event)));
    element.addEventListener("pointerup", (event) => !this.pressedInside && this.release(event));
    element.addEventListener("keydown", (event) => this.handleKey(event));
    element.addEventListener("contextmenu", (event) => event.preventDefault());
  }

  focus(): void {
    this.element.focus({ preventScroll: true });
  }

  /** Highlights the ticked row and brings it into view. */
  highlightChecked(): void {
    const row = [...this.rows].find(([, { checked }]) => checked)?.[0];
    if (row) this.highlight(row as HTMLElement);
  }

  highlight(row: HTMLElement | null): void {
    const target = row && this.rows.get(row)?.enabled !== false ? row : null;
    if (target === this.highlighted) return;
    this.highlighted?.classList.remove("goog-menuitem-highlight", "goog-menuitem-hover");
    target?.classList.add("goog-menuitem-highlight", "goog-menuitem-hover");
    target?.scrollIntoView?.({ block: "nearest" });
    this.highlighted = target;
  }

  /** Rows get their layout when they come into view; the longest ones at once, since they make the menu's width. */
  private layOutLate(): void {
    this.element.classList.add("blocklyLongMenu");
    const longest = [...this.rows].sort(([, one], [, other]) => other.text.length - one.text.length);
    for (const [item] of longest.slice(0, WIDEST)) (item as HTMLElement).style.contentVisibility = "visible";
  }

  private makeRow(row: MenuRow, follows: boolean): HTMLElement {
    const item = document.createElement("div");
    item.className = "goog-menuitem";
    if (row.value !== undefined) item.dataset.value = row.value;
    item.setAttribute("role", row.checked === undefined ? "menuitem" : "menuitemcheckbox");
    if (row.enabled === false) {
      item.classList.add("goog-menuitem-disabled");
      item.setAttribute("aria-disabled", "true");
    }
    if (row.border && follows) {
      item.classList.add("za-blockly-menu-item-border");
      item.style.borderTop = "1px solid var(--ui-black-transparent, var(--blocks-menu-line))";
      item.style.paddingTop = "2px";
    }
    const content = document.createElement("div");
    content.className = "goog-menuitem-content";
    if (row.checked !== undefined) {
      const box = document.createElement("div");
      box.className = "goog-menuitem-checkbox";
      content.append(box);
      item.classList.toggle("goog-option-selected", row.checked);
      item.setAttribute("aria-checked", String(row.checked));
    }
    // A name may be written the other way than the menu is read.
    const text = document.createElement("bdi");
    text.textContent = row.text;
    content.append(row.content ?? text);
    item.append(content);
    this.rows.set(item, row);
    return item;
  }

  private rowAt(event: Event): HTMLElement | null {
    const row = (event.target as Element).closest<HTMLElement>(".goog-menuitem");
    return row && this.rows.has(row) ? row : null;
  }

  private release(event: MouseEvent): void {
    const { openedAt } = this.style;
    if (!this.pressedInside && openedAt && near(openedAt, { x: event.clientX, y: event.clientY })) return;
    this.choose(this.rowAt(event));
  }

  private choose(item: HTMLElement | null): void {
    const row = item && this.rows.get(item);
    if (!row || row.enabled === false || this.chosen) return;
    this.chosen = true;
    row.run();
  }

  private handleKey(event: KeyboardEvent): void {
    if (event.target !== this.element || event.ctrlKey || event.metaKey || event.altKey) return;
    const shown = [...this.element.children].filter(
      (item): item is HTMLElement => this.rows.get(item)?.enabled !== false && (item as HTMLElement).offsetHeight > 0,
    );
    const at = this.highlighted ? shown.indexOf(this.highlighted) : -1;
    const next: Record<string, HTMLElement | undefined> = {
      ArrowDown: shown[at + 1] ?? shown[0],
      ArrowUp: at > 0 ? shown[at - 1] : shown.at(-1),
      Home: shown[0],
      End: shown.at(-1),
    };
    if (event.key === "Enter" || event.key === " ") this.choose(this.highlighted);
    else if (next[event.key]) this.highlight(next[event.key] as HTMLElement);
    else return;
    event.preventDefault();
    event.stopPropagation();
  }
}
