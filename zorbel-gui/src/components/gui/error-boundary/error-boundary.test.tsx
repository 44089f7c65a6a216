// @vitest-environment fresh-jsdom
import { useLayoutEffect } from "react";
import { expect, it, vi } from "vitest";
import { RestorePointStore } from "../../../lib/restore-points/store.ts";
import { setProjectChanged } from "../../../reducers/project-changed.ts";
import { render } from "../../../testing/render.tsx";
import { createTestStore } from "../../../testing/store.ts";
import { ErrorBoundary } from "./error-boundary.tsx";

/**
 * Fails in two ways: while drawing if it is broken, and again from the effect's cleanup when it is
 * taken down.
 */
function Area({ isBroken }: { isBroken: boolean }) {
  useLayoutEffect(
    () => () => {
      throw new Error("after");
    },
    [],
  );
  if (isBroken) throw new Error("cause");
  return null;
}

it("goes on showing what went wrong first, also when the area fails again while it is taken down", () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const draw = (isBroken: boolean) => (
    <ErrorBoundary action="Test">
      <Area isBroken={isBroken} />
    </ErrorBoundary>
  );
  // The area has to be drawn whole first, because an effect that never ran has no cleanup that
  // could throw "after".
  const page = render(draw(false));
  page.draw(draw(true));
  expect(document.querySelector("pre")!.textContent).toContain("cause");
  page.unmount();
});

it("asks before unsaved work is left, until a restore point holds it", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const alert = vi.spyOn(window, "alert").mockImplementation(() => {});
  let finish = () => {};
  // Stays pending until the test calls `finish`, which holds the save open long enough to look at
  // the page in between.
  const saving = new Promise<void>((resolve) => (finish = resolve));
  const create = vi.spyOn(RestorePointStore, "createRestorePoint").mockReturnValue(saving);
  const store = createTestStore();
  store.dispatch(setProjectChanged());
  // `dispatchEvent` returns false when a listener has prevented the default, so false means that
  // the browser would ask.
  const mayLeave = () => window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  const page = render(
    <ErrorBoundary action="Test">
      <Area isBroken />
    </ErrorBoundary>,
    store,
  );
  // The save starts from a timer after the crash, so it can't be expected right after drawing.
  await vi.waitFor(() => expect(create).toHaveBeenCalled());
  expect(mayLeave()).toBe(false);
  finish();
  // The question is withdrawn before the alert comes up, so the alert marks the moment to check.
  await vi.waitFor(() => expect(alert).toHaveBeenCalled());
  expect(mayLeave()).toBe(true);
  page.unmount();
});
