import { onStoredElsewhere, readStored, readStoredJson, writeStored } from "./local-storage.ts";

// Settings that outlive the window. Reading never fails, writing tells whether it worked.

/** One block that the user put into a group, with its place in the default toolbox. */
export interface ToolboxGroupBlock {
  key: string;
  categoryId: string;
  type: string;
  index: number;
}
export interface ToolboxGroup {
  id: string;
  name: string;
  colour: string;
  secondaryColour: string;
  blocks: ToolboxGroupBlock[];
}
/** The user's arrangement of the toolbox. A stored one may have any form until it is normalised. */
export interface ToolboxLayout {
  enabled: boolean;
  /** Category id to the keys of the blocks taken out of it. */
  hiddenBlocks: Record<string, string[]>;
  groups: ToolboxGroup[];
}
export const defaultToolboxLayout: ToolboxLayout = { enabled: false, hiddenBlocks: {}, groups: [] };

export function getStoredCustomUI(fallback = true): boolean {
  const stored = readStored("pq:customUI");
  return stored === null ? fallback : stored === "true";
}
export const setStoredCustomUI = (value: boolean) => writeStored("pq:customUI", String(value === true));

export function getStoredToolboxLayout(): ToolboxLayout | null;
export function getStoredToolboxLayout(fallback: ToolboxLayout): ToolboxLayout;
export function getStoredToolboxLayout(fallback: ToolboxLayout | null = null): ToolboxLayout | null {
  return (readStoredJson("pq:toolboxLayout") as ToolboxLayout | null) ?? fallback;
}
export const setStoredToolboxLayout = (layout?: ToolboxLayout | null) =>
  writeStored("pq:toolboxLayout", JSON.stringify(layout ?? {}));

/** Calls back when another window has stored its layout. */
export const onOtherToolboxLayoutStored = (callback: () => void): (() => void) =>
  onStoredElsewhere("pq:toolboxLayout", callback);

export function getStoredBlockFlyoutWidth(): number | null;
export function getStoredBlockFlyoutWidth(fallback: number): number;
export function getStoredBlockFlyoutWidth(fallback: number | null = null): number | null {
  const stored = readStored("pq:blockFlyoutWidth");
  const width = stored ? Number(stored) : Number.NaN;
  return Number.isFinite(width) ? width : fallback;
}
export const setStoredBlockFlyoutWidth = (width: number) => writeStored("pq:blockFlyoutWidth", String(width));
