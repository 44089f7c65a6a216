// @vitest-environment fresh-jsdom
import "fake-indexeddb/auto";
import { act } from "react";
import { expect, it, vi } from "vitest";
import { LOCAL_HOST, listBackpackItems } from "../../../lib/backpack/store.ts";
import { render } from "../../../testing/render.tsx";
import { LocalDataDebugWindow } from "./local-data-debug-window.tsx";
import { writeRecord } from "./write-record.ts";

/**
 * Sends a key event with Ctrl and Shift held unless `more` says otherwise. "KeyZ" gives the key
 * "Z", and "Digit9" gives ")", as Shift does on a US keyboard, so a handler that compared `key`
 * with "9" would miss it.
 */
const press = (type: "keydown" | "keyup", code: string, more: KeyboardEventInit = {}) => {
  const key = code.startsWith("Key") ? code.slice(3) : ")";
  const init = { code, key, ctrlKey: true, shiftKey: true, bubbles: true, cancelable: true, ...more };
  act(() => void document.body.dispatchEvent(new KeyboardEvent(type, init)));
};

it("answers to 9 only while Z is held, and once", () => {
  const toggle = vi.fn();
  const page = render(<LocalDataDebugWindow visible={false} onToggleDebugWindow={toggle} />);
  press("keydown", "KeyZ");
  press("keyup", "KeyZ");
  press("keydown", "Digit9");
  // Z stays down from here on, so the next two presses fail only for the missing Shift and for
  // being a repeat.
  press("keydown", "KeyZ");
  press("keydown", "Digit9", { shiftKey: false });
  press("keydown", "Digit9", { repeat: true });
  expect(toggle).not.toHaveBeenCalled();
  press("keydown", "Digit9");
  press("keyup", "Digit9");
  // Z has not been pressed anew, so this second 9 must not toggle again.
  press("keydown", "Digit9");
  expect(toggle).toHaveBeenCalledOnce();
  page.unmount();
});

it("writes the first record of a list, and tells the backpack", async () => {
  const refresh = vi.fn();
  window.addEventListener("backpack-refresh", refresh, { once: true });
  await writeRecord('[{"type": "script", "name": "one"}, {"type": "script", "name": "two"}]');
  expect(refresh).toHaveBeenCalledOnce();
  expect(await listBackpackItems({ host: LOCAL_HOST, limit: 20, offset: 0 })).toMatchObject([{ name: "one" }]);
});

// One case for each step that can fail: parsing, picking the record, and storing it. An object is
// no valid IndexedDB key, hence the DataError.
it.each([
  ["[1,", /^JSON parse error: ./],
  ["[]", /^Error: the given list is empty/],
  ['{"id": {}}', /^Writing failed: DataError/],
])("says what is wrong with %s", async (text, message) => {
  await expect(writeRecord(text)).rejects.toThrow(message);
});
