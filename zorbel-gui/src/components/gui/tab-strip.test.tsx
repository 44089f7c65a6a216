// @vitest-environment fresh-jsdom
import { act, useState } from "react";
import { expect, it } from "vitest";
import { render } from "../../testing/render.tsx";
import { createTestStore } from "../../testing/store.ts";
import { TabStrip } from "./tab-strip.tsx";

/**
 * TabStrip keeps no selection itself, so this parent does.
 */
function Strip() {
  const [active, setActive] = useState(0);
  const tabs = ["Code", "Costumes", "Sounds"].map((label) => ({ icon: "", label }));
  return <TabStrip activeIndex={active} tabs={tabs} onActivateTab={setActive} />;
}

it("leads by key to the tabs of add-ons too", async () => {
  const page = render(<Strip />, createTestStore());
  const list = document.querySelector("ul")!;
  // Found in the drawn tab, as the full class name comes from a CSS module.
  const selected = list.firstElementChild!.className.split(" ").find((name) => name.includes("is-selected"))!;
  const added = ["Hidden", "Variables"].map((name) => {
    const tab = document.createElement("li");
    // Copied from a tab that is not selected; the look is all that makes it a tab to the strip.
    tab.className = list.children[1]!.className;
    tab.textContent = name;
    tab.addEventListener("click", () => tab.classList.add(selected));
    return tab;
  });
  added[0]!.style.display = "none";
  const bar = document.createElement("input");
  // Mutation observers report in a microtask, which the awaited act lets run before the keys are
  // pressed.
  await act(async () => list.append(...added, bar));

  const press = (key: string) =>
    act(async () => {
      document.activeElement!.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }));
    });
  act(() => (list.children[0] as HTMLElement).focus());
  // Costumes, Sounds, then Variables: the hidden tab is passed over.
  for (let i = 0; i < 3; i++) await press("ArrowRight");
  expect(document.activeElement).toBe(added[1]);
  // The hidden one gets its role as well, since only the keys skip it.
  expect(added.map(({ role, tabIndex }) => [role, tabIndex])).toEqual([
    ["tab", -1],
    ["tab", 0],
  ]);
  await press("ArrowLeft");
  expect(document.activeElement!.textContent).toBe("Sounds");

  // Keys in what else stands there are not meant for the tabs.
  act(() => bar.focus());
  // The event rises to the list, but its target is no tab.
  await press("ArrowLeft");
  expect(document.activeElement).toBe(bar);
  page.unmount();
});
