/*
 * Reads the computed corner radius of the stage's elements in the normal view, in full screen and
 * with the add-on off.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("the stage has square corners, in full screen too", async () => {
  const { change, dispatch, part } = await openEditor({ "remove-curved-stage-border": {} });
  // Gives each radius once, so a lone 0px means that all matched elements are square. If none
  // matched, the list would be empty and the first check would fail.
  const corners = () =>
    part("stage-wrapper_stage-canvas-wrapper")
      .locator('[class*="stage_"]')
      .evaluateAll((elements) => [...new Set(elements.map((element) => getComputedStyle(element).borderRadius))]);
  expect(await corners()).toEqual(["0px"]);
  await dispatch({ type: "zorbel-gui/mode/SET_FULL_SCREEN", isFullScreen: true });
  expect(await corners()).toEqual(["0px"]);
  await change("remove-curved-stage-border", { enabled: false });
  expect(await corners()).not.toEqual(["0px"]);
});
