/*
 * Runs the counter in a real editor page: clones are made through the VM, and then text, colour
 * and visibility are read from the page. The steps build on one another, since the clones made
 * early on stay until the final stop.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("the counter follows the clones, turns pink at the limit and goes with them", async () => {
  const { change, dispatch, editor, errors, part } = await openEditor({ clones: {} });
  const counter = part("controls_controls-container").locator(".clone-container-container");
  const clone = (count: number) =>
    editor.evaluate(({ vm }, wanted) => {
      const original = vm.runtime.targets.find(({ isStage }) => !isStage)!;
      for (let i = 0; i < wanted; i++) vm.runtime.addTarget(original.makeClone()!);
    }, count);
  // The number is drawn as generated content of a pseudo-element, so computed style is read, and
  // the expected strings carry their own quotes.
  const look = () =>
    counter.evaluate((element) => [
      getComputedStyle(element.querySelector(".clone-count")!, "::after").content,
      getComputedStyle(element).color,
    ]);
  const [purple, pink] = ["rgb(160, 101, 255)", "rgb(255, 102, 128)"];
  await counter.waitFor({ state: "hidden" });
  await editor.evaluate(({ vm }) => vm.setRuntimeOptions({ maxClones: 3 }));
  await clone(1);
  await expect.poll(look).toEqual(['"clones: 1"', purple]);
  await change("clones", { showicononly: true });
  await clone(2);
  // One clone and two more make 3, which equals the limit set above, hence pink.
  await expect.poll(look).toEqual(['"3"', pink]);

  await dispatch({ type: "zorbel-gui/mode/SET_PLAYER", isPlayerOnly: true });
  await counter.waitFor({ state: "hidden" });
  await change("clones", { projectpage: true });
  await counter.waitFor();
  await dispatch({ type: "zorbel-gui/mode/SET_PLAYER", isPlayerOnly: false });
  await counter.waitFor();
  await change("clones", { enabled: false });
  await counter.waitFor({ state: "hidden" });
  // No clone is made here, so the counter must come back with the old number.
  await change("clones", { enabled: true });
  await counter.waitFor();
  await editor.evaluate(({ vm }) => vm.stopAll());
  await counter.waitFor({ state: "hidden" });
  expect(errors).toEqual([]);
});
