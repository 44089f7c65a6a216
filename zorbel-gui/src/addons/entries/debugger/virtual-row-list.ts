import { element } from "#runtime/util/element.ts";
import { clamp } from "#widgets/geometry.ts";

/** More than these are not kept; the oldest go first. */
const MOST_ROWS = 200_000;
/** They go in heaps, since taking one from the start of a long list takes as long as taking thousands. */
const HEAP = 20_000;
/** Rows with elements beyond each edge of the view. */
const MARGIN = 5;
/** How far from the end the view may be and still follow it, in pixels. */
const NEAR = 5;

interface Options<Row, Elements> {
  /** Whether the view follows the end when rows are appended, as long as nobody scrolls up. */
  canAutoScrollToEnd: boolean;
  /** Shown instead of rows. */
  placeholder: string;
  generateRow(row: Row): Elements;
  /** Shows what may change of a row, such as the state that `stateOf` gives. */
  renderRow(elements: Elements, row: Row): void;
  stateOf(row: Row): unknown;
}

/** A list that has elements only for the rows in view, so it may be as long as it likes. */
export class VirtualRowList<Row extends object, Elements extends { root: HTMLElement }> {
  readonly rowHeight = 20;
  readonly endElement = element("div", "za-debugger-log-end");
  readonly innerElement = element("div", "za-debugger-log-inner", this.endElement);
  readonly outerElement = element("div", "za-debugger-log-outer", this.innerElement);
  readonly placeholderElement: HTMLElement;

  private all: Row[] = [];
  /** How many rows have ever gone from the start. */
  private dropped = 0;
  private droppedWhenShown = 0;
  private visible = false;
  private isScrolledToEnd = false;
  private scrollTopWhenHidden: number | "end" = "end";
  private scrollTop = 0;
  /** Where the view is to go. Written at any other time, the position would end the movement of the user's wheel. */
  private goal: number | null = null;
  private height = 0;
  private frame = 0;
  private readonly shown = new Map<Row, { elements: Elements; state: unknown }>();

  constructor(private readonly options: Options<Row, Elements>) {
    const { innerElement } = this;
    this.placeholderElement = element("div", "za-debugger-log-empty", options.placeholder);
    innerElement.addEventListener("scroll", () => this.handleScroll(), { passive: true });
    this.follow(true);
  }

  /** While the list moves the view itself, it has to hear of the wheel before the browser scrolls, or it would stop that. */
  private follow(isWanted: boolean): void {
    if (isWanted === this.isScrolledToEnd || !this.options.canAutoScrollToEnd) return;
    this.isScrolledToEnd = isWanted;
    if (isWanted) this.innerElement.addEventListener("wheel", this.handleWheel, { passive: false });
    else this.innerElement.removeEventListener("wheel", this.handleWheel);
  }

  private readonly handleWheel = ({ deltaY }: WheelEvent): void => {
    if (deltaY < 0) this.follow(false);
  };

  /** In the order in which they stand. */
  get rows(): readonly Row[] {
    return this.first === 0 ? this.all : this.all.slice(this.first);
  }

  set rows(rows: readonly Row[]) {
    this.all = [...rows];
    this.queueUpdateContent();
  }

  get length(): number {
    return this.all.length - this.first;
  }

  get last(): Row | undefined {
    return this.all.at(-1);
  }

  private get first(): number {
    return Math.max(0, this.all.length - MOST_ROWS);
  }

  append(row: Row): void {
    this.all.push(row);
    if (this.all.length > MOST_ROWS) this.dropped++;
    if (this.all.length >= MOST_ROWS + HEAP) this.all.splice(0, HEAP);
    this.queueUpdateContent();
  }

  clear(): void {
    this.all = [];
    this.scrollTopWhenHidden = "end";
    this.follow(true);
    this.queueUpdateContent();
  }

  show(): void {
    this.visible = true;
    this.follow(this.scrollTopWhenHidden === "end");
    if (this.scrollTopWhenHidden !== "end") this.goal = this.scrollTopWhenHidden;
    this.updateContent();
  }

  hide(): void {
    if (!this.visible) return;
    this.visible = false;
    this.scrollTopWhenHidden = this.isScrolledToEnd ? "end" : this.scrollTop;
  }

  /** Whether a row lies within the view, and within a margin of it. */
  isInView(index: number, margin = 0): boolean {
    const top = index * this.rowHeight;
    return top >= this.scrollTop + margin && top + this.rowHeight <= this.scrollTop + this.height - margin;
  }

  get visibleRows(): number {
    return Math.floor(this.height / this.rowHeight);
  }

  /** Puts a row at the top, with a little of the one before. */
  scrollTo(index: number): void {
    this.goal = (index - 0.3) * this.rowHeight;
    this.follow(false);
    this.updateContent();
  }

  /** However often it is asked for, the list is drawn once per display frame, and not at all while it is hidden. */
  queueUpdateContent(): void {
    if (!this.visible || this.frame) return;
    this.frame = requestAnimationFrame(() => this.updateContent());
  }

  private handleScroll(): void {
    const { clientHeight, scrollHeight, scrollTop } = this.innerElement;
    // The view was moved by the list itself.
    if (scrollTop === this.scrollTop) return;
    const isMovedDown = scrollTop > this.scrollTop;
    this.scrollTop = scrollTop;
    this.follow(isMovedDown && scrollTop + NEAR >= scrollHeight - clientHeight);
    this.queueUpdateContent();
  }

  private updateContent(): void {
    cancelAnimationFrame(this.frame);
    this.frame = 0;
    if (!this.visible) return;
    this.placeView();
    const { all, first, height, length, rowHeight, scrollTop, shown } = this;
    const top = Math.floor(scrollTop / rowHeight);
    const start = clamp(top - MARGIN, 0, length);
    const end = clamp(top + Math.ceil(height / rowHeight) + MARGIN, 0, length);
    const wanted = new Set(all.slice(first + start, first + end));
    for (const [row, { elements }] of shown) {
      if (wanted.has(row)) continue;
      elements.root.remove();
      shown.delete(row);
    }
    let index = start;
    let previous: HTMLElement = this.endElement;
    for (const row of wanted) previous = this.place(row, index++, previous);
  }

  /** Makes the content as high as all rows are, and moves the view to the end, or stays with the rows that it shows. */
  private placeView(): void {
    const { endElement, innerElement, length, placeholderElement, rowHeight } = this;
    this.height = innerElement.clientHeight;
    const contentHeight = length * rowHeight;
    endElement.style.transform = `translateY(${contentHeight}px)`;
    if (length > 0) placeholderElement.remove();
    else this.outerElement.append(placeholderElement);
    const dropped = this.dropped - this.droppedWhenShown;
    this.droppedWhenShown = this.dropped;
    if (this.isScrolledToEnd) this.goal = contentHeight;
    else if (dropped > 0) this.goal = innerElement.scrollTop - dropped * rowHeight;
    if (this.goal !== null) innerElement.scrollTop = this.goal;
    this.goal = null;
    this.scrollTop = innerElement.scrollTop;
  }

  /** In the order of the rows, for those who have the page read to them. */
  private place(row: Row, index: number, previous: HTMLElement): HTMLElement {
    const { options, rowHeight, shown } = this;
    const state = options.stateOf(row);
    let entry = shown.get(row);
    if (!entry || entry.state !== state) {
      entry = { elements: entry?.elements ?? options.generateRow(row), state };
      shown.set(row, entry);
      options.renderRow(entry.elements, row);
    }
    const { root } = entry.elements;
    root.style.transform = `translateY(${index * rowHeight}px)`;
    if (root.previousElementSibling !== previous) previous.after(root);
    return root;
  }
}
