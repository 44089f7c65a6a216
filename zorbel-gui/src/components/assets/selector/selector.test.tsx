// @vitest-environment fresh-jsdom
import { act } from "react";
import { expect, it, vi } from "vitest";
import { tileInfo } from "../../../containers/sprites/sprite-selector-item.tsx";
import { DragConstants } from "../../../lib/drag/drag-constants.ts";
import { assetHooks } from "../../../lib/editor-hooks/assets.ts";
import { setAssetDrag } from "../../../reducers/asset-drag.ts";
import { click, render } from "../../../testing/render.tsx";
import { createTestStore } from "../../../testing/store.ts";
import { shownRows } from "../asset-rows/use-asset-acts.ts";
import { Selector } from "./selector.tsx";

it("numbers costumes, shows where a dragged one would land, and tells by position what is done", () => {
  const handlers = { onItemClick: vi.fn(), onDeleteClick: vi.fn(), onDrop: vi.fn() };
  const store = createTestStore();
  const page = render(
    <Selector
      {...handlers}
      addIcon=""
      items={["up", "rest", "rest"].map((name) => ({ name, dragPayload: name }))}
      kind="costume"
      selectedItemIndex={1}
    />,
    store,
  );
  // Files of other programs may give several costumes one name.
  expect(new Set(shownRows("costume").map(({ key }) => key)).size).toBe(3);
  // The children of the list area are the slots around the tiles. Their text is the number,
  // counted from 1, followed by the name.
  const slots = [...document.querySelector('[class^="selector_list-area_"]')!.children] as HTMLElement[];
  expect(slots.map(({ textContent }) => textContent)).toEqual(["1up", "2rest", "3rest"]);
  // jsdom lays nothing out and would report empty rectangles. The three slots get 0 to 80, 80 to
  // 160 and 160 to 240.
  const place = (top: number, height: number) => () => new DOMRect(0, top, 80, height);
  slots.forEach((slot, i) => {
    slot.getBoundingClientRect = place(i * 80, 80);
  });
  document.querySelector('[class^="selector_wrapper_"]')!.getBoundingClientRect = place(0, 400);

  // The first such button on the page reports 1, the selected costume, so the costume before it
  // has none.
  click(document.querySelector('[aria-label="Delete"]')!);
  click(slots[2]!.firstElementChild!);
  expect([handlers.onDeleteClick.mock.calls, handlers.onItemClick.mock.calls]).toEqual([[[1]], [[2]]]);

  const drag = { dragging: true, dragType: DragConstants.COSTUME, index: 0, place: 0, currentOffset: { x: 10, y: 10 } };
  // The drag starts over the first slot. The next step moves it to 300, below the last slot's end
  // at 240 but still inside the wrapper, so it would land at the end.
  act(() => void store.dispatch(setAssetDrag(drag)));
  act(() => void store.dispatch(setAssetDrag({ currentOffset: { x: 10, y: 300 } })));
  // The elements stay where they are in the document and just their CSS order changes: the dragged
  // first one goes to 2 and the others move up.
  expect(slots.map(({ style }) => style.order)).toEqual(["2", "0", "1"]);
  // The end of the drag clears the index in the same step, yet onDrop still has to tell 0, the
  // index from before.
  act(() => void store.dispatch(setAssetDrag({ dragging: false, currentOffset: null, dragType: null, index: null })));
  expect(handlers.onDrop).toHaveBeenCalledWith(expect.objectContaining({ index: 0, newIndex: 2, dragType: "COSTUME" }));
  page.unmount();
});

it("lets add-ons put rows of their own between costumes, which keep their real positions", () => {
  const handlers = { onItemClick: vi.fn(), onExportClick: vi.fn(), onDrop: vi.fn() };
  // A row that stands for no costume, so its realIndex is null.
  const folder = { key: "folder", id: "folder", realIndex: null, name: "Folder", selected: false };
  // Each add gives back a function that takes the hook out again. The second hook swallows clicks
  // on "rest" by not calling next.
  const removals = [
    // The first costume is in the closed folder.
    assetHooks.listItems.add("folders", ([, ...others], { kind }) => (kind === "costume" ? [folder, ...others] : [])),
    assetHooks.itemClick.add("folders", ({ entry }, next) => (entry.name === "rest" ? undefined : next())),
  ];
  const store = createTestStore();
  const page = render(
    <Selector
      {...handlers}
      addIcon=""
      items={["up", "down", "rest", "run"].map((name) => ({ name, dragPayload: name }))}
      kind="costume"
      selectedItemIndex={1}
    />,
    store,
  );
  const tiles = [...document.querySelectorAll('[class^="selector_list-item_"]')];
  // "Folder" gets no number, and the others keep the numbers they have in the full list.
  expect(tiles.map(({ textContent }) => textContent)).toEqual(["Folder", "2down", "3rest", "4run"]);
  expect(tiles.map((tile) => tileInfo(tile.firstElementChild!)?.index)).toEqual([undefined, 1, 2, 3]);
  for (const tile of tiles) click(tile);
  // Four tiles are clicked but two clicks arrive: the folder has no position to tell, and the hook
  // stopped the one on "rest".
  expect(handlers.onItemClick.mock.calls).toEqual([[1], [3]]);

  const place = (top: number, height: number) => () => new DOMRect(0, top, 80, height);
  for (const [i, tile] of tiles.entries()) tile.parentElement!.getBoundingClientRect = place(i * 80, 80);
  document.querySelector('[class^="selector_wrapper_"]')!.getBoundingClientRect = place(0, 400);
  const drag = {
    dragging: true,
    dragType: DragConstants.COSTUME,
    index: 3,
    place: 3,
    currentOffset: { x: 10, y: 300 },
  };
  act(() => void store.dispatch(setAssetDrag(drag)));
  act(() => void store.dispatch(setAssetDrag({ currentOffset: { x: 10, y: 10 } })));
  act(() => void store.dispatch(setAssetDrag({ dragging: false, currentOffset: null, index: null, place: null })));
  // The pointer ends at 10, over the folder's row. The new index is 1 and not 0, since the costume
  // hidden in the folder keeps position 0.
  expect(handlers.onDrop).toHaveBeenCalledWith(expect.objectContaining({ index: 3, newIndex: 1 }));
  page.unmount();
  // The hooks are shared by the whole module, so without this they would also change lists
  // rendered later.
  for (const remove of removals) remove();
});
