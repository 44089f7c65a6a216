// @vitest-environment fresh-jsdom
import { act } from "react";
import { expect, it, vi } from "vitest";
import { updateTargets } from "../../reducers/targets.ts";
import { render } from "../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../testing/store.ts";
import { ConnectedCostumeTab } from "./costume-tab.tsx";

/** Does something after the components before it were rendered, and before they are in the page. */
function Meanwhile({ act }: { act(): void }) {
  act();
  return null;
}

// The store update makes the tab render again while `editingTarget` is null, so each read of the
// target has to cope with that and the page must end up empty.
it("outlives the moment between two projects, when there is no sprite", () => {
  const vm = Object.assign(createFakeVm(), { editingTarget: null });
  const store = createTestStore({ vm });
  const page = render(<ConnectedCostumeTab vm={vm as never} />, store);
  act(() => void store.dispatch(updateTargets([], null)));
  expect(document.body.textContent).toBe("");
  page.unmount();
});

it("begins with a costume that was chosen while the tab was on its way", () => {
  const costumes = ["first", "second"].map((name) => ({ name }));
  const editingTarget = {
    currentCostume: 0,
    getCostumes: () => costumes,
    // Looks up the index at each call, so a later change of `currentCostume` shows without a new
    // target object.
    getCurrentCostume: () => costumes[editingTarget.currentCostume],
  };
  const vm = Object.assign(createFakeVm(), { editingTarget });
  const store = createTestStore({ vm });
  vi.stubGlobal("CSS", { escape: String });
  const page = render(
    <>
      <ConnectedCostumeTab vm={vm as never} />
      <Meanwhile act={() => (editingTarget.currentCostume = 1)} />
    </>,
    store,
  );
  // The tab rendered while `currentCostume` was 0, then `Meanwhile` set it to 1 in the same pass.
  // No store action announces that, so "second" is selected here because the tab's layout effect
  // reads the index again.
  expect(document.querySelector('[class*="is-selected"]')?.textContent).toContain("second");
  page.unmount();
});
