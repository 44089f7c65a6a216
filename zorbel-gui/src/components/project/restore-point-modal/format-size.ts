/** Bytes as people read them, with decimal units. */
export function formatRestorePointSize(bytes: number): string {
  return bytes < 1_000_000 ? `${(bytes / 1000).toFixed(2)}KB` : `${(bytes / 1_000_000).toFixed(2)}MB`;
}
