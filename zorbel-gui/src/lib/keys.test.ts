// @vitest-environment fresh-jsdom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { answerKey } from "./keys.ts";

/**
 * Returns what dispatchEvent returns, which is false once a handler has called preventDefault.
 * That needs `cancelable`, and `bubbles` lets the press reach the listener on the document.
 */
const press = (key: string, modifiers: KeyboardEventInit = {}, target: EventTarget = document.body) =>
  target.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...modifiers }));
/**
 * It doesn't bubble, yet the window still hears it, because its keyup listener works in the
 * capture phase.
 */
const release = (key: string) => document.dispatchEvent(new KeyboardEvent("keyup", { key }));

const act = vi.fn();
let stops: (() => void)[] = [];
const answer = (...[name, answered = act]: [Parameters<typeof answerKey>[0], typeof act?]) =>
  stops.push(answerKey(name, answered));
beforeEach(() => act.mockReset());
afterEach(() => {
  for (const stop of stops) stop();
  stops = [];
  // The set of held keys belongs to the module and outlives a test, so a blur empties it.
  window.dispatchEvent(new Event("blur"));
});

it("gives a key to the first one that has something to do with it", () => {
  const busy = vi.fn();
  const idle = vi.fn(() => false);
  // Registered against the order of the table, which alone decides: closeMenu, leaveFullScreen,
  // deselectSound. `idle` passes the key on by returning false, while `busy` returns undefined,
  // which counts as an answer.
  answer("deselectSound");
  answer("leaveFullScreen", busy);
  answer("closeMenu", idle);
  // False: the page's own work with the key is prevented.
  expect(press("Escape")).toBe(false);
  expect([idle, busy, act].map(({ mock }) => mock.calls.length)).toEqual([1, 1, 0]);
  // Takes out and calls the stop of leaveFullScreen, so the next Escape gets past `idle` to `act`.
  stops.splice(1, 1)[0]!();
  press("Escape");
  expect([idle, busy, act].map(({ mock }) => mock.calls.length)).toEqual([2, 1, 1]);
  expect(press("Tab")).toBe(true);
});

it("hears some keys before fields that keep theirs, and they don't hear them", () => {
  const field = document.body.appendChild(document.createElement("input"));
  const heard = vi.fn((event: Event) => event.stopPropagation());
  field.addEventListener("keydown", heard);
  answer("closeMenu");
  press("Escape", {}, field);
  expect([heard.mock.calls.length, act.mock.calls.length]).toEqual([1, 0]);
  // This one is heard in the capture phase at the window, before the field, and the press then
  // stops there. So `heard` stays at 1.
  answer("stopColorPicking");
  press("Escape", {}, field);
  expect([heard.mock.calls.length, act.mock.calls.length]).toEqual([1, 1]);
});

// The last column is the number of calls. Mod must be down exactly when the shortcut names it, so
// a bare z and Ctrl+/ both fail, whereas a Shift that isn't named is ignored.
it.each([
  ["undoSound", "z", { metaKey: true }, 1],
  ["undoSound", "Z", { ctrlKey: true, shiftKey: true }, 1],
  ["undoSound", "z", {}, 0],
  ["undoSound", "ئ", { ctrlKey: true, keyCode: 90 }, 1],
  ["chat", "/", { shiftKey: true, code: "Digit7" }, 1],
  ["chat", "/", { ctrlKey: true }, 0],
  ["leaveFullScreen", "Escape", { isComposing: true }, 0],
] as const)("%s by %j with %j", (name, key, modifiers, times) => {
  answer(name);
  press(key, modifiers);
  expect(act).toHaveBeenCalledTimes(times);
});

it("answers to keys held together with all their modifiers only", () => {
  const all = { metaKey: true, shiftKey: true, altKey: true };
  answer("crash");
  // Two shortcuts whose letters never come up, since Cmd is down.
  press("Meta", { metaKey: true });
  press("z", { metaKey: true });
  press("0", { metaKey: true });
  // Releasing a modifier forgets all held keys, or the Alt press below would find z and 0 still
  // down.
  release("Meta");
  press("Alt", all);
  // The window goes away with both keys down.
  press("z");
  press("0");
  window.dispatchEvent(new Event("blur"));
  press("Alt", all);
  press("0", all);
  // Now z and 0 are each pressed with all modifiers, but never both at once.
  release("0");
  press("Z", all);
  expect(act).not.toHaveBeenCalled();
  // With Shift, the key of a digit gives another character.
  press(")", { ...all, code: "Digit0" });
  // Z is still held from before, and the code Digit0 supplies the 0. Answering clears the held
  // keys, so both must be pressed anew below.
  expect(act).toHaveBeenCalledOnce();
  // The modifiers may come last.
  press("z");
  press("0");
  press("Alt", all);
  expect(act).toHaveBeenCalledTimes(2);
});
