// @vitest-environment fresh-jsdom
import { act } from "react";
import { afterEach, expect, it, vi } from "vitest";
import { render } from "../testing/render.tsx";
import { throttledPropertyHOC } from "./throttled-property-hoc.tsx";

afterEach(() => vi.useRealTimers());

it("draws a quickly changing property now and then, and everything else at once", () => {
  vi.useFakeTimers();
  const Tile = throttledPropertyHOC(
    "picture",
    500,
  )(({ name, picture }: { name: string; picture: number }) => `${name}${picture}`);
  const page = render(<Tile name="a" picture={1} />);
  const after = (time: number, name: string, picture: number) => {
    vi.advanceTimersByTime(time);
    page.draw(<Tile name={name} picture={picture} />);
    return document.body.textContent;
  };
  // At 400 ms 100 ms are left, so 1 stays. At 501 ms the wait is over and 3 shows. Ten
  // milliseconds later 4 has to wait, but the new name brings 5 along at once.
  expect([after(400, "a", 2), after(101, "a", 3), after(10, "a", 4), after(0, "b", 5)]).toEqual([
    "a1",
    "a3",
    "a3",
    "b5",
  ]);
  // The timer that 4 started is still pending and serves 6 as well: it fires 490 ms after 4 came
  // and reads the newest properties.
  after(10, "b", 6);
  act(() => vi.advanceTimersByTime(500));
  expect(document.body.textContent).toBe("b6");
  page.unmount();
});
