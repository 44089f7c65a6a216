import { formatDecimals } from "../format-text.ts";

/** Minutes and seconds, such as 01:15.50. */
export function formatSoundTime(seconds: number): string {
  // Rounded before it is split: 59.999 seconds are a minute.
  const hundredths = Math.round(seconds * 100);
  const minutes = String(Math.floor(hundredths / 6000)).padStart(2, "0");
  return `${minutes}:${formatDecimals((hundredths % 6000) / 100).padStart(5, "0")}`;
}

export const formatSoundSize = (bytes: number): string =>
  bytes > 1_000_000 ? `${formatDecimals(bytes / 1_000_000)}MB` : `${formatDecimals(bytes / 1000)}KB`;
