// @vitest-environment fresh-jsdom
import { act } from "react";
import { expect, it } from "vitest";
import { roomHooks } from "../../lib/editor-hooks/room.ts";
import { setFullScreen } from "../../reducers/mode.ts";
import { render } from "../../testing/render.tsx";
import { createFakeVm, createTestStore } from "../../testing/store.ts";
import { VMListenerHOC } from "./vm-listener-hoc.tsx";

it("counts what others do to the project while it is presented as work, but not what the player does", () => {
  const vm = Object.assign(createFakeVm(), { postIOData() {}, emitTargetsUpdate() {} });
  const store = createTestStore({ vm });
  const Page = VMListenerHOC(() => null);
  const page = render(<Page />, store);
  act(() => store.dispatch(setFullScreen(true)));
  act(() => void vm.emit("PROJECT_CHANGED", false));
  expect(store.getState().zorbelGui.projectChanged).toBe(false);
  const leave = roomHooks.provide({ isApplying: () => true });
  act(() => void vm.emit("PROJECT_CHANGED", false));
  expect(store.getState().zorbelGui.projectChanged).toBe(true);
  leave();
  page.unmount();
});
