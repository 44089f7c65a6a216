// @vitest-environment fresh-jsdom
import { act } from "react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { render } from "../testing/render.tsx";
import { ContextMenu, ContextMenuItem, ContextMenuTrigger, showContextMenu } from "./index.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Plain mouse events under pointer names, as listeners go by the type. They bubble, so one sent to
 * the body still reaches the document and the window.
 */
const point = (type: string, clientX: number) =>
  new MouseEvent(type, { bubbles: true, button: 0, clientX, clientY: 10 });

// The press is at 10, so 12 is a tremble of 2 pixels and 300 a real move.
it.each([
  ["is held still", 12, true],
  // A quick pointer is elsewhere with its first move, which the tile never hears of.
  ["is dragged away", 300, false],
])("a press that %s for a second opens the menu: %#", (_, x, opens) => {
  const page = render(
    <>
      <ContextMenuTrigger menuId="tile">tile</ContextMenuTrigger>
      <ContextMenu id="tile">
        <ContextMenuItem onSelect={() => {}}>delete</ContextMenuItem>
      </ContextMenu>
    </>,
  );
  // Elements come in document order, parents first, so the last div with just this text is the
  // innermost one.
  const [tile] = [...document.querySelectorAll("div")].filter(({ textContent }) => textContent === "tile").slice(-1);
  act(() => void tile!.dispatchEvent(point("pointerdown", 10)));
  act(() => void document.body.dispatchEvent(point("pointermove", x)));
  act(() => void vi.advanceTimersByTime(1100));
  // The editor lays itself out anew.
  act(() => void window.dispatchEvent(new Event("resize")));
  // An event sent by a script has isTrusted false, so the panel's resize handler leaves the menu
  // open.
  expect(document.querySelector("[role=menu]") !== null).toBe(opens);
  // What was held can still be dragged, and leaves no menu behind.
  act(() => void document.body.dispatchEvent(point("pointermove", 300)));
  expect(document.querySelector("[role=menu]")).toBeNull();
  page.unmount();
});

it("keys pass over hidden entries", () => {
  const page = render(
    <ContextMenu
      id="tile"
      onOpening={(menu) => menu.querySelector<HTMLElement>(".hidden")!.style.setProperty("display", "none")}
    >
      <ContextMenuItem onSelect={() => {}}>export</ContextMenuItem>
      <ContextMenuItem className="hidden" onSelect={() => {}}>
        to the top
      </ContextMenuItem>
      <ContextMenuItem onSelect={() => {}}>delete</ContextMenuItem>
    </ContextMenu>,
  );
  // With nothing focused the body is the active element, so naming it as the trigger makes the
  // panel focus its first entry. The layout effect that calls onOpening comes before that and has
  // hidden the middle entry by then.
  act(() => showContextMenu({ id: "tile", x: 0, y: 0, trigger: document.body }));
  expect(document.activeElement!.textContent).toBe("export");
  document.activeElement!.dispatchEvent(new KeyboardEvent("keydown", { bubbles: true, key: "ArrowDown" }));
  expect(document.activeElement!.textContent).toBe("delete");
  page.unmount();
});
