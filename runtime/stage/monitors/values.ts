const DECIMALS = 6;
/** More than fills the largest stage. A page that lays out texts of many millions of characters ends. */
const LONGEST_READOUT = 20_000;
/** Players copy codes out of lists, so that much more of an item is kept. */
const LONGEST_ITEM = 1_000_000;

export type ListItem = string | number;

/** A value as its readout shows it: numbers without the noise of their last digits. */
export function showValue(value: unknown): string {
  if (typeof value === "number") return String(Number(value.toFixed(DECIMALS)));
  return value === null || value === undefined ? "" : String(value).slice(0, LONGEST_READOUT);
}

export const showItem = (item: ListItem): string => String(item).slice(0, LONGEST_ITEM);

/** The items of a list monitor. A variable that holds no list shows as one item. */
export function listItems(value: unknown): readonly ListItem[] {
  // Not copied: long lists arrive anew in every frame.
  if (Array.isArray(value)) return value;
  return typeof value === "string" || typeof value === "number" ? [value] : [];
}
