import { element } from "#runtime/util/element.ts";
import type { FindCarousel } from "./carousel.ts";
import { type FindItem, Search } from "./find-items.ts";

/** In pixels, as the styles have it. */
const ROW_HEIGHT = 24;
/** Rows that are made above and below those in view, so that scrolling shows no gaps. */
const SPARE_ROWS = 4;

/** The entries under the field. Of thousands only those in view are in the page. */
export class FindDropdown {
  readonly el = element("ul", "za-find-dropdown");
  selected: FindItem | null = null;
  private items: readonly FindItem[] = [];
  /** What is typed, of which entries show where they have it. */
  private search = new Search("");
  private rows = new Map<FindItem, HTMLLIElement>();
  private height = 0;
  /** How far it is scrolled. To ask the element would have the page laid out with each letter. */
  private scrolled = 0;

  constructor(
    private readonly carousel: FindCarousel,
    private readonly onItemClick: (item: FindItem) => void,
  ) {
    this.el.role = "listbox";
    this.el.addEventListener("scroll", () => {
      this.scrolled = this.el.scrollTop;
      this.draw();
    });
    // The field keeps the focus, and a press beside the entries closes nothing.
    this.el.addEventListener("mousedown", (event) => event.preventDefault());
  }

  /** @param height How high it may get, in pixels. */
  show(items: readonly FindItem[], query: string, height = this.height): void {
    this.items = items;
    this.search = new Search(query);
    this.height = height;
    this.el.style.maxHeight = `${height}px`;
    this.rows.clear();
    this.carousel.remove();
    if (this.scrolled) this.el.scrollTop = this.scrolled = 0;
    this.draw();
  }

  /** The entry above or below the selected one, or the first when that is not to be seen. */
  neighbour(step: 1 | -1): FindItem | undefined {
    const place = this.selected ? this.items.indexOf(this.selected) : -1;
    return this.items[place < 0 ? 0 : place + step];
  }

  select(item: FindItem): void {
    this.mark(false);
    this.selected = item;
    const top = this.items.indexOf(item) * ROW_HEIGHT;
    const { el } = this;
    const { clientHeight, scrollTop } = el;
    if (top < scrollTop) this.scrolled = el.scrollTop = top;
    else if (top + ROW_HEIGHT > scrollTop + clientHeight) {
      this.scrolled = el.scrollTop = top + ROW_HEIGHT - clientHeight;
    }
    this.draw();
    this.mark(true);
  }

  /** Puts the carousel where its entry is. */
  showCarousel(): void {
    const { el, item } = this.carousel;
    if (item) this.rows.get(item)?.append(el);
  }

  private mark(isSelected: boolean): void {
    const row = this.selected && this.rows.get(this.selected);
    row?.classList.toggle("sel", isSelected);
    if (row) row.ariaSelected = String(isSelected);
  }

  private draw(): void {
    const { el, height, items, rows, scrolled } = this;
    const first = Math.max(0, Math.floor(scrolled / ROW_HEIGHT) - SPARE_ROWS);
    const shown = items.slice(first, Math.ceil((scrolled + height) / ROW_HEIGHT) + SPARE_ROWS);
    this.rows = new Map(shown.map((item) => [item, rows.get(item) ?? this.makeRow(item)]));
    el.style.setProperty("--za-find-above", `${first * ROW_HEIGHT}px`);
    el.style.setProperty("--za-find-below", `${(items.length - first - shown.length) * ROW_HEIGHT}px`);
    el.replaceChildren(...this.rows.values());
    this.showCarousel();
  }

  private makeRow(item: FindItem): HTMLLIElement {
    const { category, isAsset, procCode } = item;
    const row = element("li", `za-block-color za-block-color-${category}`);
    const [start, end] = this.search.placeIn(item);
    row.append(procCode.slice(0, start), element("b", "", procCode.slice(start, end)), procCode.slice(end));
    row.title = procCode;
    // Blocks read in the direction of the editor's language.
    if (isAsset) row.dir = "auto";
    row.role = "option";
    row.classList.toggle("sel", item === this.selected);
    row.ariaSelected = String(item === this.selected);
    row.addEventListener("mousedown", (event) => {
      event.preventDefault();
      event.stopPropagation();
      this.onItemClick(item);
    });
    return row;
  }
}
