// @vitest-environment fresh-jsdom
import { afterEach, describe, expect, it } from "vitest";
import type { StageDisplaySize } from "../../lib/layout-constants.ts";
import { frameAround } from "./frame-around.ts";
import { fitStageToContainer, getLayoutWidth, getStageDimensions, stageScaleStyle } from "./stage-dimensions.ts";

const size = (width: number, height: number) => ({ width, height });
/**
 * Has the proportions 4 to 3, on which the results for windows and containers below rest.
 */
const standard = size(480, 360);

describe("the stage in the editor", () => {
  it.each<[StageDisplaySize, number, number, number, number, number]>([
    ["large", 480, 360, 480, 360, 1],
    ["small", 480, 360, 240, 180, 0.5],
    ["constrained", 480, 360, 408, 306, 0.85],
    ["full", 480, 360, 480, 360, 1],
    ["large", 640, 360, 480, 270, 0.75],
    ["large", 360, 480, 480, 640, 480 / 360],
    ["constrained", 360, 480, 306, 408, 0.85],
  ])("in size %s shows %i x %i as %i x %i", (mode, width, height, shownWidth, shownHeight, scale) => {
    // The large stage fills a width of 480: one of 640 x 360 is scaled by 480 / 640 = 0.75 and
    // becomes 270 high. The constrained rows scale by 0.85 instead, so 360 x 480 becomes 306 x
    // 408. The default sizes stay unscaled.
    expect(getStageDimensions(mode, size(width, height), false)).toEqual({
      width: shownWidth,
      height: shownHeight,
      widthDefault: width,
      heightDefault: height,
      scale,
    });
  });

  it("keeps its column", () => {
    // The column's width follows from the mode alone, whatever the stage's own size.
    expect((["large", "small", "constrained", "full"] as const).map(getLayoutWidth)).toEqual([480, 240, 408, 480]);
  });
});

describe("the stage in a window", () => {
  const { innerWidth, innerHeight } = window;
  afterEach(() => {
    // Size and query belong to the shared window, so without this they would leak into the tests
    // that follow.
    Object.assign(window, { innerWidth, innerHeight });
    history.replaceState(null, "", "?");
  });

  it.each([
    [1280, 800, "", 997, 748],
    [900, 800, "", 900, 675],
    [1014, 1000, "", 1014, 761],
    [1280, 800, "?scale=1", 480, 360],
    [1280, 800, "?scale=-2", 997, 748],
  ])("of %i x %i%s is %i x %i", (windowWidth, windowHeight, query, width, height) => {
    Object.assign(window, { innerWidth: windowWidth, innerHeight: windowHeight });
    history.replaceState(null, "", query || "?");
    // The tighter side decides. At 1280 x 800 the height of 748 gives 748 * 4 / 3, rounded to 997.
    // At 900 x 800 the width gives 900 * 3 / 4 = 675. A negative scale in the query is ignored.
    expect(getStageDimensions("full", standard, true)).toMatchObject({ width, height });
  });

  it.each([
    [598, 454, 598, 449],
    [798, 554, 739, 554],
    [0, 454, 480, 360],
  ])("with room for %i x %i is %i x %i", (availableWidth, availableHeight, width, height) => {
    // 798 x 554 is limited by its height: 554 * 4 / 3 rounds to 739. Without any width, the stage
    // keeps its own size.
    expect(fitStageToContainer(size(availableWidth, availableHeight), standard)).toMatchObject({ width, height });
  });

  it("scales what lies on it in both directions", () => {
    expect(stageScaleStyle(getStageDimensions("small", standard, false))).toEqual({ transform: "scale(0.5,0.5)" });
    // At scale 1 there is no transform at all.
    expect(stageScaleStyle(getStageDimensions("full", standard, false))).toBeUndefined();
  });
});

it.each([
  [480, 360, { left: 188, top: 138, width: 104, height: 84 }],
  [240, 180, { left: 93, top: 68, width: 54, height: 44 }],
])("frames a sprite on a stage of %i x %i", (width, height, frame) => {
  // Sprites count from the stage's centre with y upwards, so the left edge is 240 - 50 = 190 and
  // the top 180 - 40 = 140. The frame lies 2 pixels outside, at 188 and 138. That margin is not
  // scaled: on the half-size stage, 95 becomes 93.
  const bounds = { left: -50, right: 50, top: 40, bottom: -40 };
  expect(frameAround(bounds, [480, 360], [width, height])).toEqual(frame);
});
