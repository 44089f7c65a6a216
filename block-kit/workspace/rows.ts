import type { BlockSvg } from "../blocks/block-svg.ts";
import { drawNow } from "../blocks/build.ts";
import { commandsOf, mouthsOf } from "../blocks/walk.ts";

/** From top to bottom, in workspace units. */
export interface Band {
  top: number;
  bottom: number;
}

/** What of a block is not in the page: nothing, itself but not the command that follows it, or both. */
export type Concealed = "" | "itself" | "all";

/**
 * Takes the drawing of a block out of the page, or puts it back. Only its group stays, empty or with what follows. To
 * hide it by a style would not do: the browser lays out hidden groups all the same.
 */
export function conceal(block: BlockSvg, what: Concealed): void {
  if (block.concealed_ === what) return;
  block.concealed_ = what;
  const group = block.getSvgRoot();
  if (block.stash_) group.prepend(block.stash_);
  block.stash_ = null;
  if (!what) return;
  const next = what === "itself" ? block.getNextBlock()?.getSvgRoot() : null;
  const stash = document.createDocumentFragment();
  stash.append(...[...group.childNodes].filter((part) => part !== next));
  block.stash_ = stash;
}

/** Parts that a concealed block has just got go to the others. */
export function concealAgain(block: BlockSvg): void {
  const what = block.concealed_;
  conceal(block, "");
  conceal(block, what);
}

/**
 * Shows the rows of a script in that band and hides the others. `kept` are blocks that must stay with all that lead to
 * them. Gives the commands in the band that are not drawn yet.
 */
export function showRows(
  script: BlockSvg,
  band: Band,
  kept: ReadonlySet<BlockSvg>,
): { block: BlockSvg; top: number }[] {
  const missing: { block: BlockSvg; top: number }[] = [];
  const stacks: [first: BlockSvg, top: number][] = [[script, script.getRelativeToSurfaceXY().y]];
  for (let stack = stacks.pop(); stack; stack = stacks.pop()) {
    let [block, top]: [BlockSvg | null, number] = stack;
    while (block) {
      const next = block.getNextBlock() as BlockSvg | null;
      const isBelow = top > band.bottom && !kept.has(block);
      if (isBelow) {
        conceal(block, "all");
        break;
      }
      const isKept = kept.has(block) && !(next && kept.has(next));
      const isNear = top + block.height >= band.top && top <= band.bottom;
      conceal(block, isKept || isNear ? "" : "itself");
      if (isKept || isNear) {
        if (!block.initialized) missing.push({ block, top });
        for (const first of mouthsOf(block)) stacks.push([first, top + first.relativeCoords.y]);
      }
      if (next) top += next.relativeCoords.y;
      block = next;
    }
  }
  return missing;
}

/** Shows all rows of a script that has become short. */
export function showAllRows(script: BlockSvg): void {
  for (const block of commandsOf(script)) conceal(block, "");
}

/** A copy of a block's drawing with all that is inside and below it, also of what is not in the page. */
export function copyDrawing(block: BlockSvg): SVGGElement {
  const script = block.getRootBlock();
  if (script.deferredRenderPending_) drawNow(script);
  const concealed = block
    .getDescendants(false)
    .flatMap((each) => (each.concealed_ ? { each, what: each.concealed_ } : []));
  for (const { each } of concealed) conceal(each, "");
  const copy = block.getSvgRoot().cloneNode(true) as SVGGElement;
  for (const { each, what } of concealed) conceal(each, what);
  copy.style.display = "";
  return copy;
}
