import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { Thread } from "#runtime/engine/thread.ts";
import { AddonHooks } from "../../lib/addon-hooks.ts";
import type { Colour } from "../api.ts";

/** Makes everything opaque but the blur's outermost edge. */
const SOLID = `0${" 1".repeat(16)}`;

/** Holds the filters of all glowers. */
let drawing: SVGElement | null = null;
let count = 0;

/** Who wants an element to glow, in the order in which they came. */
const wishes = new WeakMap<SVGElement, Set<Glower>>();

function addFilter(id: string): SVGElement {
  if (!drawing) {
    drawing = document.createElementNS("http://www.w3.org/2000/svg", "svg");
    drawing.setAttribute("style", "position: fixed; top: -999999px; width: 0; height: 0");
    document.body.append(drawing);
  }
  drawing.insertAdjacentHTML(
    "beforeend",
    `<filter id="${id}" width="180%" height="160%" x="-40%" y="-30%">
      <feGaussianBlur in="SourceGraphic" stdDeviation="4"/>
      <feComponentTransfer result="outBlur"><feFuncA type="table" tableValues="${SOLID}"/></feComponentTransfer>
      <feFlood flood-opacity="1" result="outColor"/>
      <feComposite in="outColor" in2="outBlur" operator="in" result="outGlow"/>
      <feComposite in="SourceGraphic" in2="outGlow" operator="over"/>
    </filter>`,
  );
  return drawing.lastElementChild!.querySelector("feFlood")!;
}

/** Gives running blocks a glow. Of several glowers that want the same block the one with the highest priority has it. */
export class Glower {
  readonly filter: string;
  previousElements = new Set<SVGElement>();
  readonly #flood: SVGElement;

  constructor(
    readonly priority: number,
    colour: Colour,
  ) {
    const id = `za_glower_filter${count++}`;
    this.filter = `url("#${id}")`;
    this.#flood = addFilter(id);
    this.setColor(colour);
  }

  setColor(colour: Colour): void {
    this.#flood.setAttribute("flood-color", colour);
  }

  /** These threads' running blocks glow from now on, and no others. */
  setGlowingThreads(threads: readonly Pick<Thread, "stack">[]): void {
    const elements = new Set(threads.flatMap(runningBlocks).map(({ svgPath_ }) => svgPath_));
    for (const element of this.previousElements) if (!elements.has(element)) this.#change(element, false);
    for (const element of elements) if (!this.previousElements.has(element)) this.#change(element, true);
    this.previousElements = elements;
  }

  #change(element: SVGElement, isWanted: boolean): void {
    const glowers = wishes.get(element) ?? new Set();
    wishes.set(element, glowers);
    if (isWanted) glowers.add(this);
    else glowers.delete(this);
    const first = [...glowers].toSorted((one, other) => other.priority - one.priority)[0];
    element.style.filter = first?.filter ?? "";
  }
}

/** The blocks on screen that a thread is at, without those around them. */
function runningBlocks({ stack }: Pick<Thread, "stack">): BlockSvg[] {
  const workspace = AddonHooks.blocklyWorkspace;
  const blocks = stack.flatMap((id) => (workspace?.getBlockById(id ?? "") as BlockSvg | null | undefined) ?? []);
  return blocks.filter((block) => {
    let last = block.getChildren(false).at(-1);
    while (last && !stack.includes(last.id)) last = last.getChildren(false).at(-1);
    return !last;
  });
}
