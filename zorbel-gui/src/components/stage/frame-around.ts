const BORDER = 2;

interface Bounds {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** Place and size of a frame right outside of bounds given in stage units, on a stage shown at another size. */
export function frameAround(bounds: Bounds, [nativeWidth, nativeHeight]: number[], [width, height]: number[]) {
  const column = (x: number) => (width / nativeWidth) * x + width / 2;
  const row = (y: number) => (-height / nativeHeight) * y + height / 2;
  const left = column(bounds.left);
  const top = row(bounds.top);
  return {
    left: left - BORDER,
    top: top - BORDER,
    width: column(bounds.right) - left + 2 * BORDER,
    height: row(bounds.bottom) - top + 2 * BORDER,
  };
}
