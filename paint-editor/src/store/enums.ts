/** An enumeration whose values equal its names. */
const names = <Name extends string>(...all: Name[]) =>
  Object.fromEntries(all.map((name) => [name, name])) as { readonly [Key in Name]: Key };

/**
 * How the costume is drawn. VECTOR and BITMAP ask for a conversion of the drawing; the others say that it already is of
 * that kind, after an import or an undo.
 */
export const Formats = names("BITMAP", "VECTOR", "BITMAP_SKIP_CONVERT", "VECTOR_SKIP_CONVERT");
export type Format = keyof typeof Formats;

export const isVector = (format: Format | null | undefined): boolean =>
  format === Formats.VECTOR || format === Formats.VECTOR_SKIP_CONVERT;
export const isBitmap = (format: Format | null | undefined): boolean =>
  format === Formats.BITMAP || format === Formats.BITMAP_SKIP_CONVERT;

/** The vector tools. */
export const Modes = names(
  "BRUSH",
  "ERASER",
  "LINE",
  "FILL",
  "SELECT",
  "RESHAPE",
  "OVAL",
  "RECT",
  "ROUNDED_RECT",
  "G2_CURVATURE",
  "TEXT",
);
export const BitmapModes = names(
  "BIT_BRUSH",
  "BIT_LINE",
  "BIT_OVAL",
  "BIT_RECT",
  "BIT_TEXT",
  "BIT_FILL",
  "BIT_ERASER",
  "BIT_SELECT",
);
export const AllModes = { ...Modes, ...BitmapModes };
export type Mode = keyof typeof AllModes;

export const isBitmapMode = (mode: Mode): boolean => Object.hasOwn(BitmapModes, mode);

/** Tools whose colours can be gradients. */
export const GradientToolsModes = names(
  "FILL",
  "SELECT",
  "RESHAPE",
  "OVAL",
  "RECT",
  "ROUNDED_RECT",
  "G2_CURVATURE",
  "LINE",
  "BIT_OVAL",
  "BIT_RECT",
  "BIT_SELECT",
  "BIT_FILL",
  "TEXT",
);

export const GradientTypes = names("SOLID", "HORIZONTAL", "VERTICAL", "RADIAL");
export type GradientType = keyof typeof GradientTypes;

export const Cursors = {
  DEFAULT: "default",
  GRAB: "grab",
  GRABBING: "grabbing",
  NONE: "none",
  RESIZE_EW: "ew-resize",
  RESIZE_NS: "ns-resize",
  RESIZE_NESW: "nesw-resize",
  RESIZE_NWSE: "nwse-resize",
} as const;
export type Cursor = (typeof Cursors)[keyof typeof Cursors];
