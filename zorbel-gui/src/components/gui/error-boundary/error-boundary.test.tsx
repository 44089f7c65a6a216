// @vitest-environment fresh-jsdom
import { useLayoutEffect } from "react";
import { expect, it, vi } from "vitest";
import { render } from "../../../testing/render.tsx";
import { ErrorBoundary } from "./error-boundary.tsx";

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
  const page = render(draw(false));
  page.draw(draw(true));
  expect(document.querySelector("pre")!.textContent).toContain("cause");
  page.unmount();
});
