// @vitest-environment fresh-jsdom
import { act } from "react";
import { expect, it, vi } from "vitest";
import { useEditorState } from "../../../lib/store-hooks.ts";
import { setCustomStageSize } from "../../../reducers/custom-stage-size.ts";
import { setFullScreen } from "../../../reducers/mode.ts";
import { setStageSizeMode } from "../../../reducers/stage-size.ts";
import type { EditorAction } from "../../../reducers/store.ts";
import { click, render } from "../../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../../testing/store.ts";
import { StageHeaderContainer } from "./stage-header.tsx";

/**
 * Takes the size from the store, so that a dispatched size reaches the header as a prop too. The
 * type `never` lets the partial fake pass as a machine.
 */
function Header({ vm }: { vm: never }) {
  return <StageHeaderContainer stageSize={useEditorState((state) => state.zorbelGui.stageSize.stageSize)} vm={vm} />;
}

function setUp() {
  const fake = createFakeVm();
  // The two mocks below write into this object, so the header reads back what it has set, even
  // after it is mounted anew.
  const coordinateGrid = { isShown: false, fontSize: 14 };
  Object.assign(fake.runtime, { coordinateGrid });
  const vm = Object.assign(fake, {
    getOpsPerFrame: () => 1,
    setCoordinateFontSize: vi.fn((pixels: number) => void (coordinateGrid.fontSize = pixels)),
    triggerCoordinate: vi.fn((visible: boolean) => void (coordinateGrid.isShown = visible)),
  });
  const store = createTestStore({ vm });
  const page = render(<Header vm={vm as never} />, store);
  // Inside `act` the new render and its effects are done before the next expectation.
  const dispatch = (action: EditorAction) => act(() => store.dispatch(action));
  return { dispatch, page, store, vm };
}
const titles = () => [...document.querySelectorAll("button")].map((button) => button.title);
const button = (title: string) => document.querySelector(`[title="${title}"]`)!;

it("offers the large size only for stages that need it", () => {
  const { dispatch, page, store } = setUp();
  expect(titles()).toEqual(["Switch to small stage", "Switch to full stage"]);
  // 565 and 564, used below, are the two sides of the threshold: the first width that offers the
  // large size and the last that does not.
  dispatch(setCustomStageSize(565, 360));
  expect(titles()).toContain("Switch to large stage");
  // What a screen reader reads aloud tells all buttons apart.
  const names = [...titles(), ...Array.from(document.querySelectorAll("img"), ({ alt }) => alt)].filter(Boolean);
  // A set drops duplicates, so the lists are equal only if no name occurs twice.
  expect(names).toEqual([...new Set(names)]);
  dispatch(setStageSizeMode("large"));
  // Takes the large size away while it is chosen; the effect in StageHeaderContainer must then
  // move the store on to full.
  dispatch(setCustomStageSize(564, 360));
  expect(store.getState().zorbelGui.stageSize.stageSize).toBe("full");
  page.unmount();
});

it("keeps the text of the coordinates within bounds", () => {
  const { dispatch, page, vm } = setUp();
  click(button("Show coordinates"));
  expect(vm.triggerCoordinate).toHaveBeenLastCalledWith(true);
  for (let i = 0; i < 6; i++) click(button("Larger text"));
  // From 14, four clicks reach the upper bound of 18, and the other two are clamped to it.
  expect(vm.setCoordinateFontSize.mock.calls.flat()).toEqual([15, 16, 17, 18, 18, 18]);
  dispatch(setStageSizeMode("small"));
  // The small stage makes the bar too narrow for the text buttons, though the grid is still shown.
  expect(button("Larger text")).toBeNull();
  // Full screen has another header.
  dispatch(setFullScreen(true));
  // The controls mount anew here and take their first state from the grid. Had they started from
  // false, the next line would find no button to hide it.
  dispatch(setFullScreen(false));
  click(button("Hide coordinates"));
  expect(vm.triggerCoordinate).toHaveBeenLastCalledWith(false);
  page.unmount();
});

it("leaves the full screen with Escape", () => {
  const { dispatch, page, store } = setUp();
  dispatch(setFullScreen(true));
  // Goes to the document itself, with no element of the header focused.
  act(() => document.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" })));
  expect(store.getState().zorbelGui.mode.isFullScreen).toBe(false);
  page.unmount();
});
