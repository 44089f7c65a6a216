import { formatDecimals } from "../../../lib/format-text.ts";

/** Bytes as people read them, with decimal units. */
export function formatRestorePointSize(bytes: number): string {
  return bytes < 1_000_000 ? `${formatDecimals(bytes / 1000)}KB` : `${formatDecimals(bytes / 1_000_000)}MB`;
}
