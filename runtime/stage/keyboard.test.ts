// @vitest-environment fresh-jsdom
import { expect, it, vi } from "vitest";
import type { VirtualMachine } from "../vm.ts";
import { attachKeyboard } from "./keyboard.ts";

it("gives the project the keys pressed on the page, and every release", () => {
  const postIOData = vi.fn();
  const releaseAll = vi.fn();
  const vm = { postIOData, runtime: { ioDevices: { keyboard: { releaseAll } } } } as unknown as VirtualMachine;
  const block = document.body.appendChild(document.createElementNS("http://www.w3.org/2000/svg", "g"));
  const field = document.body.appendChild(document.createElement("input"));
  const detach = attachKeyboard(vm);
  // `dispatchEvent` returns false once a listener has called `preventDefault`, which only works on
  // a cancelable event. So false below means that the page's own reaction, such as scrolling, was
  // held back.
  const send = (target: Element, type: string, key: string, keyCode: number, ctrlKey = false) =>
    target.dispatchEvent(new KeyboardEvent(type, { key, keyCode, ctrlKey, bubbles: true, cancelable: true }));

  expect(send(document.body, "keydown", " ", 32)).toBe(false);
  // "Dead" names no particular key, so the list below expects the key code 220 in its place.
  expect(send(document.body, "keydown", "Dead", 220)).toBe(true);
  expect(send(block, "keydown", "a", 65)).toBe(true);
  // The page may be larger than the window.
  expect(send(block, "keydown", "ArrowDown", 40)).toBe(false);
  // What edits the script is not for the project.
  for (const [key, keyCode] of [
    ["Control", 17],
    ["c", 67],
  ] as const)
    send(block, "keydown", key, keyCode, true);
  expect(send(block, "keydown", "Backspace", 8)).toBe(true);
  const dialog = document.body.appendChild(document.createElement("div"));
  dialog.setAttribute("aria-modal", "true");
  // A copy of the block that let "a" through sends nothing from inside a modal dialog: "b" is
  // missing from the list below.
  expect(send(dialog.appendChild(block.cloneNode() as Element), "keydown", "b", 66)).toBe(true);
  expect(send(field, "keydown", "ArrowUp", 38)).toBe(true);
  // Focus can move into a field while a key is held. The release must still get through, or the
  // project would go on seeing the key as pressed.
  expect(send(field, "keyup", " ", 32)).toBe(true);
  expect(postIOData.mock.calls.map(([, data]) => data)).toEqual([
    { key: " ", keyCode: 32, isDown: true },
    { key: 220, keyCode: 220, isDown: true },
    { key: "a", keyCode: 65, isDown: true },
    { key: "ArrowDown", keyCode: 40, isDown: true },
    { key: " ", keyCode: 32, isDown: false },
  ]);
  // Another window hears of the releases from here on.
  dispatchEvent(new Event("blur"));
  detach();
  send(document.body, "keydown", "a", 65);
  // Five posts are as many as in the list above, so the keydown after detaching added none.
  expect([releaseAll.mock.calls.length, postIOData.mock.calls.length]).toEqual([1, 5]);
});
