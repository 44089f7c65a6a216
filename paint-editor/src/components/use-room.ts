import { useMediaQuery } from "#widgets/use-media-query.ts";
import type { PaintHost } from "../session/host.ts";

// Widths of the page, beside a stage as wide as this one.
const STAGE_WIDTH = 480;
/** Two columns of tools would leave less for the canvas than the stage has. */
const NARROW = 1295;
const FULL = 1274;

interface Room {
  isNarrow: boolean;
  /** For all commands of the first row. */
  hasFullBar: boolean;
  /** For the caption of the costume's name. */
  hasCaption: boolean;
}

/** How much room the editor has. A wider stage takes it away, unless the host has settled that. */
export function useRoom({ pageWidth, width: stageWidth = STAGE_WIDTH }: PaintHost): Room {
  const further = stageWidth - STAGE_WIDTH;
  const taken = Math.max(0, further);
  const inWindow = {
    isNarrow: useMediaQuery(`(max-width: ${NARROW + taken}px)`),
    hasFullBar: useMediaQuery(`(min-width: ${FULL + taken}px)`),
    hasCaption: useMediaQuery(`(min-width: ${FULL + further}px)`),
  };
  if (pageWidth === undefined) return inWindow;
  return { isNarrow: pageWidth <= NARROW, hasFullBar: pageWidth >= FULL, hasCaption: pageWidth >= FULL };
}
