// @vitest-environment fresh-jsdom
import { expect, it, vi } from "vitest";
import { watchCrashChord } from "./crash-chord.ts";

const all = { metaKey: true, shiftKey: true, altKey: true };

it("answers to Z and 0 held with all modifiers only", () => {
  const handleChord = vi.fn();
  const stop = watchCrashChord(handleChord);
  const down = (key: string, modifiers = {}) =>
    document.dispatchEvent(new KeyboardEvent("keydown", { key, ...modifiers }));
  const up = (key: string) => document.dispatchEvent(new KeyboardEvent("keyup", { key }));

  // Two shortcuts whose letters never come up, since Cmd is down.
  down("Meta", { metaKey: true });
  down("z", { metaKey: true });
  down("0", { metaKey: true });
  up("Meta");
  down("Alt", all);
  // The window goes away with both keys down.
  down("z");
  down("0");
  window.dispatchEvent(new Event("blur"));
  down("Alt", all);
  down("0", all);
  up("0");
  down("Z", all);
  expect(handleChord).not.toHaveBeenCalled();

  down("0", all);
  expect(handleChord).toHaveBeenCalledOnce();
  stop();
});
