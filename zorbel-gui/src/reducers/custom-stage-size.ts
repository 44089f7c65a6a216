/*
 * Holds the width and height of the stage, starting from the page address or else from the
 * runtime's default options, until setCustomStageSize replaces both sides at once.
 */
import { initialOptions } from "#runtime/options.ts";
import type { Size } from "#widgets/geometry.ts";
import { action, slice } from "#widgets/slice.ts";

/** The stage size of a project that sets none. */
export const defaultStageSize: Size = { width: initialOptions.width, height: initialOptions.height };

const LARGEST_SIDE = 4096;

/** The stage size that the page address asks for, as in `?size=640x480`. */
export function stageSizeFromAddress(query: string): Size {
  const size = new URLSearchParams(query).get("size");
  if (size === null) return defaultStageSize;
  const sides = /^(\d+)\D+(\d+)$/.exec(size);
  if (!sides) {
    alert("Could not parse custom stage size");
    return defaultStageSize;
  }
  // Each side is capped on its own, so the proportions can change: `8000x360` becomes 4096 by 360.
  // The cap applies to the address alone; setCustomStageSize stores what it is given.
  const [width, height] = sides.slice(1).map((side) => Math.min(Number(side), LARGEST_SIDE));
  return { width, height };
}

const initialState = stageSizeFromAddress(globalThis.location?.search ?? "");

export const setCustomStageSize = action("pq/custom-stage-size/SET", (width: number, height: number) => ({
  width,
  height,
}));

export const customStageSizeReducer = slice(initialState).on(setCustomStageSize, (_state, { width, height }) => ({
  width,
  height,
}));
