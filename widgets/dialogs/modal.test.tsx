// @vitest-environment fresh-jsdom
import { act } from "react";
import { afterEach, expect, it, vi } from "vitest";
import { render } from "../testing/render.tsx";
import { Modal } from "./modal.tsx";

/**
 * Sends only the event: the history itself does not move.
 */
const stepBack = () => act(() => window.dispatchEvent(new PopStateEvent("popstate")));

let page: ReturnType<typeof render>;
afterEach(() => page.unmount());

// Effects of siblings run in order, so the upper frame is registered last and is on top. Its
// callback draws the page without it while the event is still being handled, and the lower dialog
// must not take the same step as its own.
it("closes only the topmost dialog on a step back, also when that dialog leaves at once", () => {
  const closeLower = vi.fn();
  const lower = <Modal contentLabel="Lower" id="lower" key="lower" onRequestClose={closeLower} />;
  const closeUpper = vi.fn(() => page.draw([lower]));
  page = render([lower, <Modal contentLabel="Upper" id="upper" key="upper" onRequestClose={closeUpper} />]);

  stepBack();
  expect([closeUpper.mock.calls.length, closeLower.mock.calls.length]).toEqual([1, 0]);
  stepBack();
  expect([closeUpper.mock.calls.length, closeLower.mock.calls.length]).toEqual([1, 1]);
});

it("can be left by a step back after one that it did not close for", async () => {
  page = render(<Modal contentLabel="Fonts" id="fonts" onRequestClose={() => {}} />);
  // Listening starts before the step because popstate fires later. The listener of the frames was
  // added earlier, so it has run when this one resolves.
  const left = new Promise((resolve) => window.addEventListener("popstate", resolve, { once: true }));
  history.back();
  await left;
  // The callback closes nothing, so the frame is still on top and enters the history again, but in
  // a timeout: hence the wait.
  await vi.waitFor(() => expect(history.state).toBe("modal-fonts"));
});

it("keeps the keys to itself when a field drops the focus", () => {
  const close = vi.fn();
  page = render(
    <Modal contentLabel="Size" id="size" onRequestClose={close}>
      <input />
    </Modal>,
  );
  const field = document.querySelector("input")!;
  // No timer can run between these steps, so it is handleBlur that gives the field its focus back,
  // not takeFocusBack. From the body, Escape would not pass through the dialog.
  act(() => {
    field.focus();
    field.blur();
    document.activeElement!.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
  });
  expect(close).toHaveBeenCalledOnce();
});

it("gives the focus back, also when it has taken the place of a dialog that stood in for it", () => {
  const field = document.body.appendChild(document.createElement("input"));
  field.focus();
  page = render(<Modal contentLabel="Loading" id="library" key="notice" />);
  // The second dialog reads the focus while rendering, when the first box still has it, and so
  // remembers that box and then the field. The box is out of the page when the second one closes,
  // which leaves the field.
  page.draw(<Modal contentLabel="Library" id="library" key="library" />);
  expect(document.activeElement).toBe(document.querySelector('[role="dialog"]'));
  page.draw(null);
  expect(document.activeElement).toBe(field);
  field.remove();
});

// Unlike the field above, a button does not get the focus back: Space or Enter would press it
// again.
it("leaves the next keys to the project when a clicked button has opened it", () => {
  const button = document.body.appendChild(document.createElement("button"));
  button.focus();
  page = render(<Modal contentLabel="Library" id="library" />);
  page.draw(null);
  expect(document.activeElement).toBe(document.body);
  button.remove();
});

it("has the keys again when a field beside its box has closed", async () => {
  const [closeLower, closeUpper] = [vi.fn(), vi.fn()];
  page = render([
    <Modal contentLabel="Lower" id="lower" key="lower" onRequestClose={closeLower} />,
    <Modal contentLabel="Upper" id="upper" key="upper" onRequestClose={closeUpper} />,
  ]);
  // This field is outside the overlay, so handleBlur does not hear it. The focusout listener on
  // the document does, and sets a timeout.
  const field = document.body.appendChild(document.createElement("input"));
  field.focus();
  field.blur();
  field.remove();
  // Timeouts of equal delay run in order, so the upper box has the focus after this one.
  await new Promise((resolve) => setTimeout(resolve));
  document.activeElement!.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
  expect([closeLower.mock.calls.length, closeUpper.mock.calls.length]).toEqual([0, 1]);
});

it("takes clicks in and beside its box; one that opens or closes it has no second one for what lies there then", () => {
  const [choose, close, behind] = [vi.fn(), vi.fn(), vi.fn()];
  const dialog = (
    <Modal contentLabel="Import" id="import" onRequestClose={close}>
      <article onClick={choose} />
    </Modal>
  );
  const press = (element: Element, clientX: number) => {
    for (const type of ["pointerdown", "mousedown", "click"])
      element.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX, detail: 1 }));
    return [choose, close, behind].map(({ mock }) => mock.calls.length);
  };
  document.body.addEventListener("click", behind, { once: true });
  page = render(null);
  press(document.body, 10);
  page.draw(dialog);
  const inside = document.querySelector("article")!;
  const beside = document.querySelector('[role="dialog"]')!.parentElement!;
  // The press at 10 came before the dialog was there. Two more at 10 find another topmost dialog
  // and are dropped, so the totals stay at 0, 0, 1.
  expect([press(inside, 10), press(beside, 10)].flat()).toEqual([0, 0, 1, 0, 0, 1]);
  // 50 is 40 pixels from 10, so it starts anew. Its repeat finds the same dialog and no vanished
  // button, and counts too; the press at 90 asks to close.
  expect([press(inside, 50), press(inside, 50), press(beside, 90)].flat()).toEqual([1, 0, 1, 2, 0, 1, 2, 1, 1]);
  page.draw(null);
  document.body.addEventListener("click", behind, { once: true });
  // The press at 90 belonged to the dialog, so another one there is dropped now that it is gone.
  // At 10, 80 pixels away, the body hears it.
  expect([press(document.body, 90), press(document.body, 10)].flat()).toEqual([2, 1, 1, 2, 1, 2]);
});

it("stays open past a click beside it and a step back while it holds work, and asks before the page goes", () => {
  const close = vi.fn();
  // dispatchEvent returns false once a listener has prevented the default, so true here means that
  // the user is asked.
  const asks = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  const results = [true, false].map((holdsWork) => {
    page = render(<Modal contentLabel="Recorder" holdsWork={holdsWork} id="recorder" onRequestClose={close} />);
    const beside = document.querySelector('[role="dialog"]')!.parentElement!;
    for (const type of ["mousedown", "click"]) beside.dispatchEvent(new MouseEvent(type, { bubbles: true }));
    stepBack();
    const result = [asks(), close.mock.calls.length];
    page.unmount();
    return result;
  });
  // The mock counts on through both rounds: 0 while work is held, then 2, one from the click and
  // one from the step back.
  expect(results).toEqual([
    [true, 0],
    [false, 2],
  ]);
  expect(asks()).toBe(false);
  page = render(null);
});

it("spares the next row when a double click has removed one", () => {
  const removed: string[] = [];
  const draw = (rows: string[]) => (
    <Modal contentLabel="People" id="people">
      {rows.map((row) => (
        <button key={row} type="button" onClick={() => removed.push(row)} />
      ))}
    </Modal>
  );
  const press = (clientX: number) => {
    const row = document.querySelector("button[type=button]:not([aria-label])")!;
    for (const type of ["pointerdown", "click"])
      row.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX, detail: 1 }));
  };
  page = render(draw(["Bo", "Cy"]));
  // The stray click listener remembers the last press across tests. 200 is far from the 10 used
  // before, as 300 in the next test is from 250, so neither is taken for a second click.
  press(200);
  page.draw(draw(["Cy"]));
  // Bo's button has left the page while the same dialog is on top, so this press on Cy is dropped.
  // At 250 it counts.
  press(200);
  expect(removed).toEqual(["Bo"]);
  press(250);
  expect(removed).toEqual(["Bo", "Cy"]);
});

it("keeps the second click on a menu's entry from what lies behind the menu", () => {
  const pressed: string[] = [];
  const [behind, entry] = ["button", "menuitem"].map((role) => {
    const element = document.body.appendChild(document.createElement("div"));
    element.role = role;
    element.addEventListener("click", () => pressed.push(role));
    return element;
  });
  const press = (element: Element) => {
    for (const type of ["pointerdown", "click"])
      element.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX: 300, detail: 1 }));
  };
  // No dialog is open at either press, so only the role of the removed entry makes the second one
  // stray.
  press(entry!);
  entry!.remove();
  press(behind!);
  expect(pressed).toEqual(["menuitem"]);
  behind!.remove();
});

it("gives a dialog one history entry, also when it opens twice in a row", () => {
  const dialog = <Modal contentLabel="Help" id="help" />;
  const before = history.length;
  page = render(dialog);
  page.draw(null);
  page.draw(dialog);
  expect(history.state).toBe("modal-help");
  // Closing leaves the entry in the history. The second opening finds its own name in
  // history.state and replaces that entry instead of adding another.
  expect(history.length).toBe(before + 1);
});
