/** What the stripes of a block depend on. */
export interface NestedBlock {
  isShadow(): boolean;
  getColour(): string;
  getParent(): NestedBlock | null;
  getNextBlock(): NestedBlock | null;
  getChildren(ordered: boolean): NestedBlock[];
}

/**
 * Which blocks are striped: those that lie inside a plain one of their colour. What is told of a block is kept, since it
 * follows from all around it; `forget` takes note of a script whose blocks were moved.
 */
export class Stripes<Block extends NestedBlock> {
  /** The block in whose slot or mouth each one stands; null in the outermost stack. */
  #holders = new WeakMap<NestedBlock, NestedBlock | null>();
  #striped = new WeakMap<NestedBlock, boolean>();

  #holderOf(block: NestedBlock): NestedBlock | null {
    const above: NestedBlock[] = [];
    let holder: NestedBlock | null | undefined;
    // In a loop, since stacks may be very long.
    for (let each = block; holder === undefined; ) {
      above.push(each);
      const parent = each.getParent();
      if (!parent || parent.getNextBlock() !== each) holder = parent;
      else {
        holder = this.#holders.get(parent);
        each = parent;
      }
    }
    for (const each of above) this.#holders.set(each, holder);
    return holder;
  }

  has(block: NestedBlock): boolean {
    const known = this.#striped.get(block);
    if (known !== undefined) return known;
    const holder = this.#holderOf(block);
    let isStriped = false;
    if (holder && block.isShadow()) isStriped = this.has(holder);
    else if (holder && block.getColour() === holder.getColour()) isStriped = !this.has(holder);
    this.#striped.set(block, isStriped);
    return isStriped;
  }

  /** Gives all blocks of the script that are there. */
  forget(script: Block): Block[] {
    const blocks = [script];
    // The list grows while it is read.
    for (const block of blocks) {
      this.#holders.delete(block);
      this.#striped.delete(block);
      blocks.push(...(block.getChildren(false) as Block[]));
    }
    return blocks;
  }
}
