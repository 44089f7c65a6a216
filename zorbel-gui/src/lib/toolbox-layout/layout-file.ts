import { FILE_PREFIX } from "#distribution/product.ts";
import type { ToolboxLayout } from "../stored-settings.ts";
import { normalizeToolboxLayout } from "./toolbox-layout.ts";

export const LAYOUT_FILE_NAME = `${FILE_PREFIX}-toolbox-layout.json`;

/** What the file holds in which a layout travels. */
interface ToolboxLayoutExport {
  version: 1;
  /** As an ISO text. */
  exportedAt: string;
  toolboxLayout: ToolboxLayout;
}

/** The text of such a file. */
export function writeLayoutFile(toolboxLayout: ToolboxLayout): string {
  const record: ToolboxLayoutExport = { version: 1, exportedAt: new Date().toISOString(), toolboxLayout };
  return `${JSON.stringify(record, null, 2)}\n`;
}

/** The layout in such a file; a file may also hold the bare layout. Throws for everything else. */
export function readLayoutFile(text: string): ToolboxLayout {
  const record: unknown = JSON.parse(text);
  if (typeof record !== "object" || record === null || Array.isArray(record)) {
    throw new Error("Imported file must contain a JSON object.");
  }
  const { toolboxLayout, layout } = record as Record<string, unknown>;
  return normalizeToolboxLayout(toolboxLayout || layout || record);
}
