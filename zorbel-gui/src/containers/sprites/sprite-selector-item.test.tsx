// @vitest-environment fresh-jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { setPictureFonts } from "../../lib/costume-url.ts";
import { click, render } from "../../testing/render.tsx";
import { createTestStore } from "../../testing/store.ts";
import { ConnectedSpriteSelectorItem } from "./sprite-selector-item.tsx";

test("a tile shows its costume with the fonts that the project has now", () => {
  const text = '<svg xmlns="http://www.w3.org/2000/svg"><text font-family="Mine">a</text></svg>';
  // The same asset object serves the whole test. The tile encodes its picture anew when the asset
  // or the fonts differ from the last ones, so a change of address below can come from the fonts
  // alone.
  const asset = { assetId: "a", dataFormat: "svg", decodeText: () => text, encodeDataURI: () => "" };
  const page = render(
    <ConnectedSpriteSelectorItem asset={asset} dragType="COSTUME" id={0} index={0} name="a" onClick={() => {}} />,
  );
  // Looked up at each call, as the address changes with every drawing, and decoded because the SVG
  // is percent-encoded in it.
  const address = () => decodeURIComponent(document.querySelector("img")!.src);
  expect(address()).not.toContain("@font-face");
  const font = { system: false, name: "Mine", family: "Mine", data: Uint8Array.of(1), format: "ttf" };
  // Inside act, so that the tile has been drawn again before the next check.
  act(() => setPictureFonts([font]));
  expect(address()).toContain('@font-face{font-family:"Mine"');
  act(() => setPictureFonts([]));
  expect(address()).not.toContain("@font-face");
  page.unmount();
});

test("a drag ends nowhere when its tile goes, as with a costume that somebody else deletes", () => {
  const store = createTestStore();
  const page = render(
    <ConnectedSpriteSelectorItem dragType="COSTUME" id={0} index={0} name="a" onClick={() => {}} />,
    store,
  );
  const move = (type: string, x: number) => new MouseEvent(type, { bubbles: true, clientX: x, clientY: 0 });
  act(() => void document.querySelector("[data-za-context-menu-id]")!.dispatchEvent(move("mousedown", 0)));
  // The move goes to the window, where a drag is followed once it has begun on the tile. Its 20
  // pixels are enough to make a drag of the press.
  act(() => void window.dispatchEvent(move("mousemove", 20)));
  const places: unknown[] = [];
  // Subscribed after the first move, so that the offset of that move is not among the places
  // recorded.
  store.subscribe(() => places.push(store.getState().zorbelGui.assetDrag.currentOffset));
  expect(store.getState().zorbelGui.assetDrag.dragging).toBe(true);
  page.unmount();
  expect(store.getState().zorbelGui.assetDrag.dragging).toBe(false);
  // Unmounting clears the offset first and then ends the drag in further steps. A set folds their
  // equal values into one, and a single offset other than null would show up as a second member.
  expect(new Set(places)).toEqual(new Set([null]));
});

test("what is dropped under a resting pointer has the place that others have given it meanwhile", () => {
  const store = createTestStore();
  // The tile reads this through findPlace, so a new value reaches it without another drawing.
  let index = 3;
  const page = render(
    <ConnectedSpriteSelectorItem
      dragType="COSTUME"
      findPlace={() => index}
      id={0}
      index={0}
      name="a"
      onClick={() => {}}
    />,
    store,
  );
  const send = (type: string, x: number) =>
    act(() => {
      const event = new MouseEvent(type, { bubbles: true, clientX: x });
      document.querySelector("[data-za-context-menu-id]")!.dispatchEvent(event);
    });
  send("mousedown", 0);
  send("mousemove", 20);
  // The list is sorted while the pointer rests: no move follows that could report the new place.
  index = 2;
  let last = store.getState().zorbelGui.assetDrag;
  store.subscribe(() => {
    const { assetDrag } = store.getState().zorbelGui;
    // The end of a drag resets the place to null, so the last state that was still dragging is
    // kept. It starts with place 3 from the move; the release sends place 2 before it ends the
    // drag.
    if (assetDrag.dragging) last = assetDrag;
  });
  send("mouseup", 20);
  expect(last).toMatchObject({ place: 2, dragType: "COSTUME" });
  page.unmount();
});

test("a drag that comes back to the delete button deletes nothing", async () => {
  const onDelete = vi.fn();
  const tile = { dragType: "COSTUME", id: 0, index: 0, name: "a", selected: true } as const;
  const page = render(<ConnectedSpriteSelectorItem {...tile} onClick={() => {}} onDeleteButtonClick={onDelete} />);
  const button = document.querySelector('[aria-label="Delete"]')!;
  const send = (type: string, x: number) =>
    act(() => void button.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX: x })));
  send("mousedown", 0);
  send("mousemove", 20);
  send("mouseup", 0);
  // Comes right after the release, before the timer that allows clicks again has run, as a
  // browser's own click would.
  click(button);
  expect(onDelete).not.toHaveBeenCalled();
  // Timers of equal delay run in the order they were set, so the tile's timer has run by the time
  // this one resolves.
  await new Promise((resolve) => setTimeout(resolve));
  click(button);
  expect(onDelete).toHaveBeenCalledOnce();
  page.unmount();
});
