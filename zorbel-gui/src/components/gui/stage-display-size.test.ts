/*
 * Checks the arithmetic of page and stage sizes with plain numbers, so no window is needed.
 */
import { expect, it } from "vitest";
import { fullSizeWidth, leastPageSize, resolveStageSize } from "./stage-display-size.ts";

// 640 by 480 exceeds 480 by 360 by 160 and 120, which are added to 1024 by 640. The smallest stage
// takes nothing away.
it.each([
  { stage: { width: 480, height: 360 }, page: [1024, 640], threshold: 1096 },
  { stage: { width: 640, height: 480 }, page: [1184, 760], threshold: 1256 },
  { stage: { width: 240, height: 180 }, page: [1024, 640], threshold: 1096 },
])("a stage of $stage.width x $stage.height needs a page of $page", ({ stage, page, threshold }) => {
  expect(Object.values(leastPageSize(stage, "full"))).toEqual(page);
  expect(fullSizeWidth(stage)).toBe(threshold);
});

// The tall stage is 280 higher than 360, hence 920.
it("keeps the page in the window when a wide stage is shown small", () => {
  expect(leastPageSize({ width: 1280, height: 720 }, "large")).toEqual({ minWidth: 1024, minHeight: 640 });
  expect(leastPageSize({ width: 360, height: 640 }, "large")).toEqual({ minWidth: 1024, minHeight: 920 });
});

it("draws only the full stage smaller where a window has no room for it", () => {
  expect(resolveStageSize("full", false)).toBe("constrained");
  expect(resolveStageSize("full", true)).toBe("full");
  expect(resolveStageSize("small", false)).toBe("small");
});
