import { useMediaQuery } from "#widgets/use-media-query.ts";

// Widths of the window, beside a stage as wide as this one.
const STAGE_WIDTH = 480;
const NARROW = 1256;
const FULL = 1274;

/** How much room the editor has. A wider stage takes it away. */
export function useRoom(stageWidth = STAGE_WIDTH): { isNarrow: boolean; hasFullBar: boolean; hasCaption: boolean } {
  const further = stageWidth - STAGE_WIDTH;
  const taken = Math.max(0, further);
  return {
    isNarrow: useMediaQuery(`(max-width: ${NARROW + taken}px)`),
    /** For all commands of the first row. */
    hasFullBar: useMediaQuery(`(min-width: ${FULL + taken}px)`),
    /** For the caption of the costume's name. */
    hasCaption: useMediaQuery(`(min-width: ${FULL + further}px)`),
  };
}
