// @vitest-environment fresh-jsdom
import { expect, test } from "vitest";
import { getUserstyle, updateAllUserstyles } from "./styles.ts";

const shown = () =>
  [...document.querySelectorAll(".addons-styles > style")].map((style) => [
    style.textContent,
    style.getAttribute("data-addons"),
  ]);

test("sheets are shared, follow their add-ons, and stand in order of precedence", () => {
  const on = { a: true, b: true, c: false };
  const shared = getUserstyle(["shared", "shared"]);
  // c is registered although it does not want the sheet yet, so a later update can bring it in.
  for (const id of ["a", "b", "c"] as const) shared.addDependent(id, 0, () => on[id]);
  getUserstyle([7, "hides the stage"]).addDependent("hide-stage", 100, () => true);
  // Comes last but has precedence 1, so it is put before the sheet with 100.
  getUserstyle(["own", "own"]).addDependent("a", 1, () => on.a);
  expect(getUserstyle(["shared", "another text"])).toBe(shared);
  expect(shown()).toEqual([
    ["shared", "a,b"],
    ["own", "a"],
    ["hides the stage", "hide-stage"],
  ]);
  // Changed in place, because the conditions read this very object. Nothing moves until the
  // update.
  Object.assign(on, { b: false, c: true });
  updateAllUserstyles();
  expect(shown()[0]).toEqual(["shared", "a,c"]);
  Object.assign(on, { a: false, c: false });
  updateAllUserstyles();
  expect(shown()).toEqual([["hides the stage", "hide-stage"]]);
  // Sheets that were taken out return to their places by precedence: 0, 1, 100.
  on.a = true;
  updateAllUserstyles();
  expect(shown().map(([text]) => text)).toEqual(["shared", "own", "hides the stage"]);
});
