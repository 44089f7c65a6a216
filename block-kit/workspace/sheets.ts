import type { BlockSvg } from "../blocks/block-svg.ts";
import { svg } from "../fields/popup.ts";

/**
 * In a large workspace each script lies on a sheet of its own, a drawing within the drawing. The browser paints sheets
 * one by one: whatever changes on one of them, or comes into the page, costs no time for all the others.
 */
const SHEET = "blocklySheet";

/** What stands in the page for a script: its sheet, or its own group. */
export function sheetOf(script: BlockSvg): SVGElement {
  const group = script.getSvgRoot();
  const sheet = group.parentElement?.parentElement;
  return sheet?.classList.contains(SHEET) ? (sheet as Element as SVGElement) : group;
}

/** Puts a script on a sheet, which takes its place in the page. The library takes it off by putting it elsewhere. */
export function layOnSheet(script: BlockSvg): void {
  const group = script.getSvgRoot();
  // What has the focus would lose it.
  if (sheetOf(script) !== group || group.contains(document.activeElement)) return;
  const size = { width: 1, height: 1 };
  const drawing = svg("svg", size);
  const sheet = svg("foreignObject", { class: SHEET, ...size }, drawing);
  if (group.parentNode) group.replaceWith(sheet);
  else script.workspace.getCanvas().append(sheet);
  drawing.append(group);
}

/** Takes away the sheets from which the scripts have gone. */
export function clearSheets(canvas: Element): void {
  for (const sheet of [...canvas.children]) {
    if (sheet.classList.contains(SHEET) && !sheet.firstElementChild?.firstChild) sheet.remove();
  }
}
