/*
 * Checks the width cache against a fake element that logs each measurement and reports the width
 * it is told.
 */
import { expect, test } from "vitest";
import { clearTextCache, getTextWidth, onTextCacheCleared } from "./text-width-cache.ts";

test("a text is measured once, until it is hidden no more, forgotten or cleared", () => {
  const measured: string[] = [];
  const measure = (innerHTML: string, width = 5) =>
    getTextWidth({
      innerHTML,
      getBoundingClientRect() {
        measured.push(innerHTML);
        return { width };
      },
    } as unknown as Element);
  expect([measure(""), measure("hidden", 0), measure("hidden", 7), measure("hidden", 9)]).toEqual([0, 0, 7, 7]);
  // Together with "hidden" this makes 1000 texts, which still fit. "One more" then pushes out
  // "hidden", the oldest, and "hidden" coming back pushes out "0", so "1" stays known.
  for (let i = 0; i < 999; i++) measure(`${i}`);
  measured.length = 0;
  measure("hidden");
  measure("one more");
  measure("hidden");
  measure("1");
  let news = 0;
  onTextCacheCleared(() => news++);
  clearTextCache();
  measure("1");
  expect(measured).toEqual(["one more", "hidden", "1"]);
  expect(news).toBe(1);
});
