// @vitest-environment fresh-jsdom
import { act, useState } from "react";
import { expect, test } from "vitest";
import { FontManager } from "#runtime/fonts/font-manager.ts";
import { render, type } from "../../../testing/render.tsx";
import { FontNameInput } from "./font-name-input.tsx";

/**
 * Keeps the name as a real parent does, since the field shows just what it is given.
 */
function Field() {
  const [name, setName] = useState("");
  return <FontNameInput fontManager={new FontManager()} name={name} onChange={setName} />;
}

test("the list of names closes when one is chosen, until something else is typed", async () => {
  // Has to be in place before rendering, because the field asks for the fonts once, when it
  // mounts.
  window.queryLocalFonts = async () => ["Note", "Note Mono"].map((family) => ({ family }));
  const page = render(<Field />);
  // Lets the promise settle, so that the families reach the state.
  await act(async () => {});
  const names = () => [...document.querySelectorAll("[title]")].map((element) => element.textContent);
  const input = document.querySelector("input")!;
  expect(names()).toEqual(["Note", "Note Mono"]);
  act(() => {
    document.querySelector("[title=Note]")!.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
  });
  // "Note Mono" contains "Note" too, so the filter alone would leave the list open.
  expect([input.value, names()]).toEqual(["Note", []]);
  type(input, "Note M");
  expect(names()).toEqual(["Note Mono"]);
  page.unmount();
});
