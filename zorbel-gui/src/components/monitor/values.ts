const DECIMALS = 6;

export type ListItem = string | number;

/** A value as its readout shows it: numbers without the noise of their last digits. */
export function showValue(value: unknown): string {
  if (typeof value === "number") return String(Number(value.toFixed(DECIMALS)));
  return value === null || value === undefined ? "" : String(value);
}

/** The items of a list monitor. A variable that holds no list shows as one item. */
export function listItems(value: unknown): readonly ListItem[] {
  // Not copied: long lists arrive anew in every frame.
  if (Array.isArray(value)) return value;
  return typeof value === "string" || typeof value === "number" ? [value] : [];
}
