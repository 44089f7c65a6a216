/** The stage sizes that the stage header offers. */
export const STAGE_SIZE_MODES = { large: "large", small: "small", full: "full" } as const;
export type StageSizeMode = keyof typeof STAGE_SIZE_MODES;

/** The sizes at which the stage is drawn. */
export const STAGE_DISPLAY_SIZES = {
  large: "large",
  small: "small",
  constrained: "constrained",
  full: "full",
} as const;
export type StageDisplaySize = keyof typeof STAGE_DISPLAY_SIZES;

export const STANDARD_STAGE_WIDTH = 480;

/** A drawn width, from which the scale follows, or a scale of the project's stage size. */
export const STAGE_DIMENSION_DEFAULTS = {
  large: { width: STANDARD_STAGE_WIDTH },
  small: { width: STANDARD_STAGE_WIDTH / 2 },
  constrained: { scale: 0.85 },
  full: { scale: 1 },
} as const satisfies Record<StageDisplaySize, { width: number } | { scale: number }>;

export const EDITOR_WIDTH_WITHOUT_STAGE = 1096 - STANDARD_STAGE_WIDTH;

/** The code area's zoom at start, and for a sprite that has no saved view. */
export const BLOCKS_DEFAULT_SCALE = 0.675;
