// @vitest-environment fresh-jsdom
import { act, type Component } from "react";
import { expect, it, vi } from "vitest";
import type { TargetEntry } from "#runtime/model/target.ts";
import { hoveredTargetInitialState } from "../../../reducers/hovered-target.ts";
import { click, render } from "../../../testing/render.tsx";
import { createTestStore } from "../../../testing/store.ts";
import { SpriteList } from "./sprite-list.tsx";

/** The component instance around an element that has the given members, as scripts of users look for it. */
function instanceWith(element: Element, members: string[]): Component & Record<string, any> {
  // React stores its internal node on the DOM element under a key with a random ending, so the key
  // has to be searched by its beginning.
  const key = Object.keys(element).find((name) => name.startsWith("__reactFiber$"))!;
  let fiber = (element as any)[key];
  // Climbs from the element through its parents until an instance has all the names. The "in"
  // operator also finds inherited methods, and nodes of function components are passed over
  // because they have no instance.
  while (fiber && !members.every((name) => fiber.stateNode && name in fiber.stateNode)) fiber = fiber.return;
  // Undefined if the climb reaches the top without a match.
  return fiber?.stateNode;
}

const noAction = () => {};
/**
 * Bee is the selected sprite, so a test that clicks Ant selects another one.
 */
const list = (items: Partial<TargetEntry>[], onSelectSprite = noAction) => (
  <SpriteList
    hoveredTarget={hoveredTargetInitialState}
    items={items as TargetEntry[]}
    raised={false}
    selectedId="id of Bee"
    onDeleteSprite={noAction}
    onDrop={noAction}
    onDuplicateSprite={noAction}
    onExportSprite={noAction}
    onSelectSprite={onSelectSprite}
  />
);

it("draws the costumes of a running project now and then only", () => {
  // Has to come before the first draw, so that the delay is counted by the fake clock.
  vi.useFakeTimers();
  const wearing = (url: string) => {
    // The address serves as id and as content, so each call with another address yields a
    // different asset.
    const asset = { assetId: url, encodeDataURI: () => url };
    return list([{ id: "id of Bee", name: "Bee", costume: { asset } as TargetEntry["costume"] }]);
  };
  const page = render(wearing("data:,1"), createTestStore());
  const shown = () => document.querySelector("img")!.src;
  page.draw(wearing("data:,2"));
  // No time has passed on the fake clock, so the first costume is still there.
  expect(shown()).toBe("data:,1");
  // The redraw comes from a timer, and act lets React finish it before the next check.
  act(() => vi.advanceTimersByTime(500));
  expect(shown()).toBe("data:,2");
  page.unmount();
  vi.useRealTimers();
});

it("lets scripts of the page wrap what lists and tiles do", () => {
  const onSelectSprite = vi.fn();
  const items = ["Ant", "Bee"].map((name) => ({ id: `id of ${name}`, name }));
  const page = render(list(items, onSelectSprite), createTestStore());
  const tile = document.querySelectorAll('[class*="sprite-selector-item_sprite-selector-item_"]')[0]!;
  // Starts at the tile and finds the instance that handles a single sprite.
  const container = instanceWith(tile, [
    ...["noClick", "ref", "handleClick", "setRef", "handleDrag", "handleDragEnd"],
    ...["handleDelete", "handleDuplicate", "handleExport", "handleRename"],
  ]);
  expect(container.ref).toBe(tile);
  expect(container.props).toMatchObject({
    id: "id of Ant",
    index: 0,
    name: "Ant",
    dragType: "SPRITE",
    dragging: false,
  });
  // Starts at the same tile, but these members belong to the instance around the whole list,
  // further up.
  const sortable = instanceWith(tile, [
    ...["containerBox", "ref", "handleAddSortable", "handleRemoveSortable"],
    ...["setRef", "getMouseOverIndex", "getOrdering"],
  ]);
  // Nothing is being dragged, so there is neither a measured box nor an index under the pointer.
  expect([sortable.containerBox, sortable.getMouseOverIndex()]).toEqual([null, null]);
  expect(sortable.props).toMatchObject({ items, selectedId: "id of Bee" });
  // Left to scripts, which put their own there.
  expect([sortable.componentDidMount, sortable.componentDidUpdate]).toEqual([undefined, undefined]);

  // Kept before the replacement, since the wrapper has to call the original and not itself.
  const own = container.handleClick;
  const wrapped = vi.fn((event) => own(event));
  container.handleClick = wrapped;
  // Draws the container again, so that the tile gets the replaced handler.
  act(() => container.forceUpdate());
  click(tile);
  expect(wrapped).toHaveBeenCalledOnce();
  // The wrapper passed the event on, so the click still arrives as the id of the sprite.
  expect(onSelectSprite).toHaveBeenCalledWith("id of Ant");
  page.unmount();
});
