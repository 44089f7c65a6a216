// @vitest-environment fresh-jsdom
import { beforeEach, expect, it } from "vitest";
import { readInterval } from "./restore-points/interval.ts";
import { getStoredBlockFlyoutWidth, getStoredCustomUI, getStoredToolboxLayout } from "./stored-settings.ts";

// The rows share keys, and the first needs "pq:customUI" to be absent to get the fallback true.
beforeEach(() => localStorage.clear());

// Only the exact text "true" counts as true, so "TRUE" gives false. "wide" becomes NaN and yields
// to the fallback 250.
it.each<[string, string | null, () => unknown, unknown]>([
  ["pq:customUI", null, getStoredCustomUI, true],
  ["pq:customUI", "TRUE", getStoredCustomUI, false],
  ["pq:blockFlyoutWidth", "300", getStoredBlockFlyoutWidth, 300],
  ["pq:blockFlyoutWidth", "wide", () => getStoredBlockFlyoutWidth(250), 250],
  ["pq:toolboxLayout", "{", getStoredToolboxLayout, null],
  ["pq:restore-point-interval", "0", readInterval, 0],
  ["pq:restore-point-interval", "", readInterval, 300_000],
  ["pq:addons", '{"pq-disable-restore-points":{"enabled":true}}', readInterval, -1],
])("%s holding %j", (key, stored, read, expected) => {
  // A null row stores nothing, because setItem would turn null into the text "null".
  if (stored !== null) localStorage.setItem(key, stored);
  expect(read()).toBe(expected);
});
