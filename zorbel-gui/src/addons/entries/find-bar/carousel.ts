/*
 * Shows a counter between two arrows and calls `goTo` for each block it comes to. `build` starts
 * on an entry or, for the same entry, moves on; `remove` forgets the entry, so that the next
 * `build` starts anew.
 */
import { element } from "#runtime/util/element.ts";
import type { BlockRef } from "../../shared/workspace-navigator.ts";
import type { FindItem } from "./find-items.ts";

/** Steps through the blocks that an entry stands for. */
export class FindCarousel {
  readonly el: HTMLElement;
  /** The entry that it belongs to. */
  item: FindItem | null = null;
  private readonly count = element("span", "");
  private blocks: readonly BlockRef[] = [];
  private idx = 0;

  constructor(private readonly goTo: (block: BlockRef) => void) {
    const control = (sign: string, step: number) => {
      const made = element("span", "za-find-carousel-control", sign);
      made.addEventListener("mousedown", (event) => this.navSideways(step, event));
      return made;
    };
    this.el = element("span", "za-find-carousel", control("◀", -1), this.count, control("▶", 1));
  }

  /** The same entry again leads on to its next block. */
  build(item: FindItem, blocks: readonly BlockRef[], start: number): void {
    if (this.item === item) {
      this.navSideways(1);
      return;
    }
    this.item = item;
    this.blocks = blocks;
    this.show(start);
  }

  navSideways(step: number, event?: Event): void {
    // Keeps the press from moving the focus, and from reaching the row around the carousel, whose
    // own handler would take it as a click on the entry.
    event?.preventDefault();
    event?.stopPropagation();
    const { length } = this.blocks;
    // Adding the length keeps the sum from going below zero: of 3 blocks, back from 0 gives (0 - 1
    // + 3) % 3 = 2. Without blocks nothing happens.
    if (length) this.show((this.idx + step + length) % length);
  }

  remove(): void {
    this.el.remove();
    this.item = null;
    this.blocks = [];
    this.idx = 0;
  }

  private show(idx: number): void {
    this.idx = idx;
    const block = this.blocks[idx];
    // The index counts from 0 and the display from 1; a start outside the blocks shows 0 and goes
    // nowhere.
    this.count.textContent = block ? `${idx + 1} / ${this.blocks.length}` : "0";
    if (block) this.goTo(block);
  }
}
