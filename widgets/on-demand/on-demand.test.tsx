// @vitest-environment fresh-jsdom
import { act } from "react";
import { expect, it, vi } from "vitest";
import { click, render } from "../testing/render.tsx";
import { LoadedArea } from "./loaded-area.tsx";
import { LoadedDialog } from "./loaded-dialog.tsx";

const Greeting = ({ name }: { name: string }) => <p>Hello {name}</p>;
/**
 * The first call rejects and later ones bring the component, so a second attempt succeeds.
 */
const failsFirst = () =>
  vi
    .fn(async () => Greeting)
    .mockImplementationOnce(async () => {
      throw new Error("no connection");
    });
const button = (text: string) => [...document.querySelectorAll("button")].find((one) => one.textContent === text)!;

it("says that a dialog did not load, tries again, and has it at once from then on", async () => {
  // `useLoaded` logs the failure, which is expected here.
  vi.spyOn(console, "error").mockImplementation(() => {});
  const load = failsFirst();
  const close = vi.fn();
  const dialog = <LoadedDialog id="greeting" load={load} name="Ada" onRequestClose={close} />;
  const page = render(dialog);
  // Neither a part nor an error is there yet, and the loading does not count as slow, so nothing
  // is drawn.
  expect(document.body.textContent).toBe("");
  // An empty asynchronous `act` lets the rejected promise settle and React draw the result.
  await act(async () => {});
  expect(document.querySelector('[role="dialog"]')!.textContent).toContain("could not be loaded");
  click(button("Close"));
  expect(close).toHaveBeenCalledOnce();

  click(button("Try Again"));
  await act(async () => {});
  expect(document.body.textContent).toBe("Hello Ada");
  // Taking the dialog away drops its state, but `loadOnce` keeps the part under the same `load`
  // function. The next drawing therefore has it without waiting.
  page.draw(null);
  page.draw(dialog);
  expect(document.body.textContent).toBe("Hello Ada");
  // One call failed and one succeeded; the second opening added none.
  expect(load).toHaveBeenCalledTimes(2);
  page.unmount();
});

it("shows that an area is loading only when that takes long", async () => {
  vi.useFakeTimers();
  // Takes the promise's `resolve` once `load` runs, so the test decides when the part arrives.
  let arrive = (_area: typeof Greeting) => {};
  const load = () => new Promise<typeof Greeting>((resolve) => (arrive = resolve));
  const page = render(<LoadedArea load={load} name="Ada" />);
  // 100 ms is below the 250 ms of patience; the next step brings the total to 1100 ms.
  await act(() => vi.advanceTimersByTimeAsync(100));
  expect(document.querySelector('[role="status"]')).toBeNull();
  await act(() => vi.advanceTimersByTimeAsync(1000));
  expect(document.querySelector('[role="status"]')).not.toBeNull();
  await act(async () => arrive(Greeting));
  expect(document.body.textContent).toBe("Hello Ada");
  page.unmount();
  vi.useRealTimers();
});
