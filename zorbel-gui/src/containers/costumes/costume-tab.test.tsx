// @vitest-environment fresh-jsdom
import { act } from "react";
import { expect, it } from "vitest";
import { updateTargets } from "../../reducers/targets.ts";
import { render } from "../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../testing/store.ts";
import { ConnectedCostumeTab } from "./costume-tab.tsx";

it("outlives the moment between two projects, when there is no sprite", () => {
  const vm = Object.assign(createFakeVm(), { editingTarget: null });
  const store = createTestStore({ vm });
  const page = render(<ConnectedCostumeTab vm={vm as never} />, store);
  act(() => void store.dispatch(updateTargets([], null)));
  expect(document.body.textContent).toBe("");
  page.unmount();
});
