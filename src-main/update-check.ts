/*
 * Fetches the published versions and opens the update window when one of them is worth telling
 * about. The decision is in `chooseUpdate`, which needs neither network nor settings, so that it
 * can be tested with plain values. It rests on a version comparison that splits each version into
 * its numbers and its pre-release part.
 */
import type { Settings } from "#bridge/types.ts";
import { addresses } from "#distribution/product.ts";
import { logger } from "./logger.ts";
import { version } from "./paths.ts";
import { settings } from "./settings.ts";
import { AppWindow } from "./windows/app-window.ts";
import { type Update, UpdateWindow } from "./windows/update-window.ts";

export interface Versions {
  latest: string;
  latestUnstable: string;
  oldestSafe: string;
}

/** Tells of a newer version, if the user wants to hear of it. */
export async function checkForUpdates(): Promise<void> {
  if (!addresses.versions || process.env.PQ_DISABLE_UPDATE_CHECKER || settings.get("updateChecker") === "never") return;
  try {
    const response = await fetch(addresses.versions, { signal: AbortSignal.timeout(20_000) });
    if (!response.ok) throw new Error(`The server answered ${response.status}`);
    const versions = (await response.json()) as Versions;
    const update = chooseUpdate(version, versions, settings.get("updateChecker"), settings.get("ignoredUpdate"));
    if (update) await AppWindow.showOnly(UpdateWindow, () => new UpdateWindow(update));
  } catch (error) {
    // Without a network the application goes on as usual, so a failure is only logged.
    logger.warn("UPDATE_CHECKER", "The update check failed", (error as Error).message);
  }
}

export function chooseUpdate(
  current: string,
  versions: Versions,
  channel: Settings["updateChecker"],
  ignored: string,
): Update | null {
  if (channel === "never") return null;
  // A stable release can overtake the unstable one, so this channel gets whichever is newer.
  const latest = channel === "unstable" ? newer(versions.latestUnstable, versions.latest) : versions.latest;
  // This must come before the next line: a version below `oldestSafe` is told of an update even on
  // the "security" channel or when that update is ignored.
  if (compareVersions(current, versions.oldestSafe) < 0) return { latest, unsafe: true };
  if (channel === "security" || latest === ignored || compareVersions(current, latest) >= 0) return null;
  return { latest, unsafe: false };
}

function newer(a: string, b: string): string {
  return compareVersions(a, b) > 0 ? a : b;
}

/** Negative when `a` is older. "2.0.0-beta.1" is older than "2.0.0". */
function compareVersions(a: string, b: string): number {
  const [numbersA, preA] = split(a);
  const [numbersB, preB] = split(b);
  for (let i = 0; i < Math.max(numbersA.length, numbersB.length); i++) {
    // Missing parts count as 0, so "2.10" equals "2.10.0".
    const difference = (numbersA[i] ?? 0) - (numbersB[i] ?? 0);
    if (difference !== 0) return difference;
  }
  if (preA === preB) return 0;
  if (preA === "" || preB === "") return preA === "" ? 1 : -1;
  return preA.localeCompare(preB, "en", { numeric: true });
}

function split(version: string): [number[], string] {
  // Anything after a "+" is dropped. "v2.0.0-beta.1" gives [2, 0, 0] and "beta.1".
  const [, numbers = "", pre = ""] = /^v?([\d.]+)(?:-([^+]*))?/.exec(version) ?? [];
  return [numbers.split(".").map(Number), pre];
}
