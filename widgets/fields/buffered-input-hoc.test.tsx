// @vitest-environment fresh-jsdom
import { act } from "react";
import { afterEach, expect, it, vi } from "vitest";
import { render, type } from "../testing/render.tsx";
import { BufferedInput, submitOpenFields } from "./index.ts";

/**
 * Each test assigns this, so the unmounting after it also takes the field out of the set that
 * `submitOpenFields` goes through.
 */
let page: ReturnType<typeof render>;
afterEach(() => page.unmount());

const leaveByScript = (field: HTMLInputElement) => field.dispatchEvent(new Event("blur", { bubbles: true }));
const pressEnter = (field: HTMLInputElement) => {
  // `blur()` fires only on a focused field. With focus, Enter commits twice, and the second commit
  // must find nothing left to submit.
  field.focus();
  field.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true }));
};

// The type of `value` decides what is submitted: `Number("")` is 0, "ten" gives NaN and is
// dropped, and beside "Pip" the 7 stays a string.
it.each([
  { value: 10, typed: "25", leave: pressEnter, submitted: [[25]] },
  { value: 10, typed: "", leave: leaveByScript, submitted: [[0]] },
  { value: 10, typed: "ten", leave: leaveByScript, submitted: [] },
  { value: "Pip", typed: "7", leave: pressEnter, submitted: [["7"]] },
])("a field showing $value submits $submitted after '$typed'", ({ value, typed, leave, submitted }) => {
  const onSubmit = vi.fn();
  page = render(<BufferedInput<string | number> value={value} onSubmit={onSubmit} />);
  const field = document.querySelector("input")!;
  type(field, typed);
  // Drawing again with the old value must not wipe out what is being typed.
  page.draw(<BufferedInput<string | number> value={value} onSubmit={onSubmit} />);
  expect(field.value).toBe(typed);
  act(() => leave(field));
  expect(onSubmit.mock.calls).toEqual(submitted);
  // `value` never changes here, so the field falls back from "25" to "10" once it is left.
  expect(field.value).toBe(String(value));
});

it("submits what is being typed to whoever asks, once, and leaves it in the field", () => {
  const onSubmit = vi.fn();
  page = render(<BufferedInput value={10} onSubmit={onSubmit} />);
  const field = document.querySelector("input")!;
  const ask = () => act(submitOpenFields);
  // Nothing has been typed yet, so this adds no call.
  ask();
  type(field, "");
  ask();
  expect(field.value).toBe("");
  type(field, "2");
  ask();
  // "2" is already marked as submitted, so neither this nor the blur below sends it again.
  ask();
  act(() => leaveByScript(field));
  expect(onSubmit.mock.calls).toEqual([[0], [2]]);
});
