/*
 * Checks Stripes without an editor. Plain descriptions become trees of linked blocks, and the
 * answers are joined into a string of marks in the order in which forget lists the blocks.
 */
import { expect, test } from "vitest";
import { type NestedBlock, Stripes } from "./stripes.ts";

interface Described {
  colour?: string;
  inside?: Described[];
  next?: Described;
}

class Block implements NestedBlock {
  readonly inside: Block[];
  readonly next: Block | null;

  /**
   * Passing on an unfinished this works because a child merely stores its parent. The next block
   * gets the one above it as parent too, so a parent alone does not tell inside from below.
   */
  constructor(
    readonly described: Described,
    readonly parent: Block | null = null,
  ) {
    this.inside = (described.inside ?? []).map((each) => new Block(each, this));
    this.next = described.next ? new Block(described.next, this) : null;
  }
  isShadow = () => !this.described.colour;
  getColour = () => this.described.colour ?? "white";
  getParent = () => this.parent;
  getNextBlock = () => this.next;
  getChildren = () => (this.next ? [...this.inside, this.next] : this.inside);
}

const loop = (...inside: Described[]): Described => ({ colour: "orange", inside });
const blue = (...inside: Described[]): Described => ({ colour: "blue", inside });
const typed: Described = {};

/** The blocks from the outermost to the innermost: "#" is striped. */
test.each([
  ["blocks of one colour alternate", loop(loop(loop())), "-#-"],
  ["another colour begins anew", loop(loop(blue(blue()))), "-#-#"],
  ["what is typed belongs to its block", loop(loop(typed)), "-##"],
  ["what follows in a mouth stands beside", loop({ ...blue(), next: { ...blue(), next: loop() } }), "---#"],
  ["what follows outside is plain", { ...loop(), next: loop(loop()) }, "--#"],
])("%s", (_, described, expected) => {
  const stripes = new Stripes<Block>();
  const blocks = stripes.forget(new Block(described));
  // The innermost are drawn first.
  const marks = blocks.toReversed().map((block) => (stripes.has(block) ? "#" : "-"));
  // Turns the marks back to outermost first. In "---#" the last loop hangs below a blue block, but
  // its holder is the outer loop of the same colour, so it is striped.
  expect(marks.reverse().join("")).toBe(expected);
});
