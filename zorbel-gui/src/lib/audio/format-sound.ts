/** Minutes and seconds, such as 01:15.50. */
export function formatSoundTime(seconds: number): string {
  const minutes = String(Math.floor(seconds / 60)).padStart(2, "0");
  return `${minutes}:${(seconds % 60).toFixed(2).padStart(5, "0")}`;
}

export const formatSoundSize = (bytes: number): string =>
  bytes > 1_000_000 ? `${(bytes / 1_000_000).toFixed(2)}MB` : `${(bytes / 1000).toFixed(2)}KB`;
