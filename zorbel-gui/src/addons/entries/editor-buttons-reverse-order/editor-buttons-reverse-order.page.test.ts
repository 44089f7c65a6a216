/*
 * Checks the order in which the stage header's controls appear on screen, in both looks and in a
 * right-to-left language. Positions are measured in the page, as a stylesheet can move elements
 * without changing their order in the document. The addons for pausing and the mouse position are
 * turned on so that their controls are sorted too.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

/**
 * The order of these keys is the order expected while the addon is on, from the start of the line
 * to its end.
 */
const names = {
  "full screen": '[title="Full Screen Control"]',
  size: '[class*="toggle-buttons_row_"]',
  position: ".pos-container-container",
  flag: '[class*="green-flag_green-flag_"]',
  pause: ".pause-btn",
  stop: '[class*="stop-all_stop-all_"]',
};

test.each([{}, { windows: false }, { windows: false, locale: "ar" }])(
  "the run controls stand at the end, the sizes at the start, %j",
  async (look) => {
    const { change, dispatch, part } = await openEditor(
      { pause: {}, "mouse-pos": {}, "editor-buttons-reverse-order": {} },
      look,
    );
    const order = (name: string) =>
      part(name).evaluate((header, selectors) => {
        const places = Object.entries(selectors).flatMap(([each, selector]) => {
          // Controls that are missing or hidden are left out, so they do not count as misplaced.
          const found = header.querySelector(selector);
          return found?.checkVisibility() ? [{ each, x: found.getBoundingClientRect().x }] : [];
        });
        // In right-to-left text the start is on the right: a control at x = 300 then comes before
        // one at x = 100.
        const sign = getComputedStyle(header).direction === "rtl" ? -1 : 1;
        return places.sort((one, other) => sign * (one.x - other.x)).map(({ each }) => each);
      }, names);
    const editor = "stage-header_stage-header-wrapper";
    // Arabic has other titles.
    const known = Object.keys(names).filter((name) => !("locale" in look) || name !== "full screen");
    expect(await order(editor)).toEqual(known);
    await change("editor-buttons-reverse-order", { enabled: false });
    // Without the addon, the run controls come first.
    expect((await order(editor)).slice(0, 3)).toEqual(["flag", "pause", "stop"]);
    await change("editor-buttons-reverse-order", { enabled: true });
    await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: true });
    // Full screen has a header of its own, whose run controls also belong at the end.
    await expect
      .poll(() => order("stage-header_stage-header-wrapper-overlay").then((found) => found.slice(-3)))
      .toEqual(["flag", "pause", "stop"]);
  },
);
