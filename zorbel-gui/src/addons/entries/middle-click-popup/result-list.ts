import { HAT_HEIGHT } from "#block-kit/render/outline.ts";
import { type BlockPlan, keyOf } from "./model/plan.ts";
import { measureTexts, Pen, svg } from "./preview/draw.ts";
import { type BlockLook, layOut, textsOf } from "./preview/layout.ts";

export interface Row {
  plan: BlockPlan;
  /** How the plan reads, for a result of a query. */
  toText?(isCompletion: boolean): string;
}

/** Chosen when the popup opens. Lengths are in pixels. */
export interface ListLook extends Omit<BlockLook, "widthOf"> {
  isRtl: boolean;
  /** Of the blocks. */
  scale: number;
  width: number;
  maxHeight: number;
}

/** Lengths are those of blocks, before scaling. */
interface Drawn {
  key: string;
  top: number;
  width: number;
  background: SVGRectElement;
  group: SVGGElement;
}

/** Between a block and the edge of the list, in pixels. */
const MARGIN = 5;
const SELECTED = { background: "za-mcp-preview-block-bg-selection", group: "za-mcp-preview-block-selection" };

/** Height of a row before scaling. */
function previewRowHeight({ typeInfo: { hat, shape } }: BlockPlan, { geometry }: ListLook): number {
  if (shape.canBeRound) return Math.max(48, geometry.MIN_BLOCK_Y_REPORTER + 8);
  return Math.max(62, HAT_HEIGHT[hat] + geometry.MIN_BLOCK_Y + geometry.NOTCH_HEIGHT + 6);
}

/**
 * Blocks below one another, of which only those in view are drawn. Nothing here asks the page how large something is,
 * since it would have to be laid out to tell.
 */
export class ResultList {
  readonly container = document.createElement("div");
  private readonly blocks = svg("g");
  private readonly ruler = svg("g", { class: "za-mcp-ruler" });
  private readonly drawing = svg("svg", { class: "za-mcp-preview-blocks" }, this.blocks, this.ruler);
  private readonly track = svg("rect", { class: "blocklyScrollbarBackground", width: 11 });
  private readonly handle = svg("rect", { class: "blocklyScrollbarHandle", x: 2.5, width: 6, rx: 3, ry: 3 });
  readonly scrollbar = svg(
    "svg",
    { class: "za-mcp-preview-scrollbar blocklyScrollbarVertical blocklyMainWorkspaceScrollbar" },
    this.track,
    this.handle,
  );

  /** Of what is seen, in pixels. */
  height = 0;
  private scrollTop = 0;
  private look!: ListLook;
  private rows: readonly Row[] = [];
  /** Upper edges of the rows, and the end of the last one, before scaling. */
  private tops: number[] = [0];
  private drawn = new Map<number, Drawn>();
  marked: number | null = null;
  private selected = 0;
  private caretShare = 0;

  constructor() {
    this.container.className = "za-mcp-preview-container";
    this.container.append(this.drawing);
    this.container.addEventListener("scroll", () => {
      this.scrollTop = this.container.scrollTop;
      this.drawVisible();
    });
    // Whoever holds it scrolls, and goes on typing.
    this.scrollbar.addEventListener("mousedown", (event) => event.preventDefault());
    this.scrollbar.addEventListener("pointerdown", (event) => this.scrollbar.setPointerCapture(event.pointerId));
    this.scrollbar.addEventListener("pointermove", (event) => {
      if (event.buttons) this.container.scrollTop += (event.movementY * this.whole) / this.height;
    });
  }

  /** Height of all rows in pixels. */
  private get whole(): number {
    return (this.tops.at(-1)! + 8) * this.look.scale;
  }

  setLook(look: ListLook): void {
    this.look = look;
    this.drawn.clear();
    this.blocks.replaceChildren();
    this.blocks.setAttribute("transform", `scale(${look.scale})`);
  }

  rowAt({ target }: Event): number | null {
    const row = (target as Element).closest<SVGElement>("[data-row]")?.dataset.row;
    return row === undefined ? null : Number(row);
  }

  show(rows: readonly Row[]): void {
    const { container, drawing, look } = this;
    if (this.marked !== null) this.mark(this.marked, false);
    this.marked = null;
    this.selected = 0;
    this.rows = rows;
    this.tops = [0];
    for (const { plan } of rows) this.tops.push(this.tops.at(-1)! + previewRowHeight(plan, look));
    const { whole } = this;
    this.height = Math.min(whole, look.maxHeight);
    drawing.style.height = `${whole}px`;
    container.style.height = this.scrollbar.style.height = `${this.height}px`;
    this.track.setAttribute("height", String(this.height));
    if (this.scrollTop) container.scrollTop = this.scrollTop = 0;
    this.keepDrawn();
    this.drawVisible();
  }

  /** While somebody types, most results stay where they are. */
  private keepDrawn(): void {
    for (const [i, { background, group, key, top }] of this.drawn) {
      if (this.rows[i] && this.tops[i] === top && keyOf(this.rows[i].plan) === key) continue;
      this.drawn.delete(i);
      background.remove();
      group.remove();
    }
  }

  /** Brings a row into view, unless it is there, as where the mouse is. */
  select(index: number, { isInView, isMarked }: { isInView: boolean; isMarked: boolean }): void {
    const { container, height, look, scrollTop, selected, tops } = this;
    if (this.marked !== null) this.mark(this.marked, false);
    this.selected = index;
    this.marked = isMarked ? index : null;
    if (isMarked) this.mark(index, true);
    if (isInView || index >= this.rows.length) return;
    const top = tops[index]! * look.scale;
    const bottom = (tops[index + 1]! + 8) * look.scale;
    const place = top < scrollTop ? top : Math.max(scrollTop, bottom - height);
    if (place === scrollTop) return;
    container.scrollTo({ top: place, behavior: Math.abs(index - selected) > 1 ? "smooth" : "instant" });
  }

  private mark(index: number, isSelected: boolean): void {
    const row = this.drawn.get(index);
    row?.background.classList.toggle(SELECTED.background, isSelected);
    row?.group.classList.toggle(SELECTED.group, isSelected);
  }

  /** Blocks that are too wide move along with the caret, so that its place is in view. */
  followCaret(share: number): void {
    if (share === this.caretShare) return;
    this.caretShare = share;
    for (const row of this.drawn.values()) this.shift(row);
  }

  private shift({ group, width }: Drawn): void {
    const { isRtl, scale, width: room } = this.look;
    const hidden = Math.max(0, width - (room - MARGIN) / scale) * this.caretShare;
    if (hidden) group.setAttribute("transform", `translate(${isRtl ? hidden : -hidden} 0)`);
    else if (group.hasAttribute("transform")) group.removeAttribute("transform");
  }

  private drawVisible(): void {
    const { height, look, rows, scrollTop, tops } = this;
    const isInView = (i: number) =>
      tops[i + 1]! * look.scale > scrollTop - height && tops[i]! * look.scale < scrollTop + height;
    const missing = rows.flatMap((_row, i) => (isInView(i) && !this.drawn.has(i) ? i : []));
    if (missing.length) this.draw(missing);
    const { whole } = this;
    this.scrollbar.style.display = whole <= height ? "none" : "";
    this.handle.setAttribute("height", String((height * height) / whole));
    this.handle.setAttribute("y", String((scrollTop * height) / whole));
  }

  private draw(indexes: readonly number[]): void {
    const { look, rows, tops } = this;
    // All at once, since the page is laid out for the first one.
    const widths = measureTexts(
      indexes.flatMap((i) => textsOf(rows[i]!.plan)),
      this.ruler,
    );
    const blockLook = { ...look, widthOf: (text: string) => widths.get(text)! };
    const pen = new Pen(look.isRtl);
    const room = look.width / look.scale;
    const margin = MARGIN / look.scale;
    for (const i of indexes) {
      const { plan } = rows[i]!;
      const shape = layOut(plan, blockLook);
      const height = tops[i + 1]! - tops[i]!;
      const top = tops[i]! + height / 10;
      const x = look.isRtl ? room - margin - shape.width : margin;
      const middle = top + height / 2 - (shape.top + shape.bottom) / 2;
      const row: Drawn = {
        key: keyOf(plan),
        top: tops[i]!,
        width: shape.width,
        background: svg("rect", { class: "za-mcp-preview-block-bg", "data-row": i, y: top, width: room, height }),
        group: svg("g", { class: "za-mcp-preview-block", "data-row": i }, pen.draw(shape, x, middle)),
      };
      this.drawn.set(i, row);
      this.shift(row);
      this.blocks.append(row.background, row.group);
      if (i === this.marked) this.mark(i, true);
    }
  }
}
