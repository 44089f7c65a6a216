/*
 * Answers two questions for blocks that start scripts: whether a key is down, and whether a row of
 * keys has just been completed. The first asks the keyboard directly and keeps nothing. The second
 * needs a history of keys, which is brought up to date only when whenCodePressed is called, before
 * it compares. Both translate the names in blocks with keyName, so that they match those of the
 * keyboard.
 */
import type { BlockArguments } from "../../../engine/plan.ts";
import type { Runtime } from "../../../engine/runtime.ts";
import { describe } from "../describe.ts";

/** Older projects name the arrows by a word in capitals. */
const shortNames: Readonly<Record<string, string>> = {
  SPACE: "space",
  LEFT: "left arrow",
  RIGHT: "right arrow",
  UP: "up arrow",
  DOWN: "down arrow",
};

/**
 * "LEFT" and "left" become "left arrow", and "left arrow" stays as it is, since only the short
 * words are in the table. Other keys are just put in lower case: "A" becomes "a".
 */
const keyName = (value: unknown): string => shortNames[String(value).toUpperCase()] ?? String(value).toLowerCase();

/**
 * Bounds the history, and with it the length of a sequence that can still match; the longest in
 * the menu has eight keys.
 */
const longestSequence = 32;

/** Starts scripts by keys that anything conductive can press, alone or one after another. */
export class KeyStarts {
  readonly #runtime: Runtime;
  readonly #pressed: string[] = [];
  #wasDown = "";
  /** Frame in which the last key went down; a sequence counts as complete only then. */
  #changedAt = -1;

  constructor(runtime: Runtime) {
    this.#runtime = runtime;
  }

  getInfo() {
    return describe("makeymakey", {
      name: "Makey Makey",
      icon: "M4 6h16v12H4zM8 10h.01M12 10h.01M16 10h.01M8 14h8",
      texts: {
        whenMakeyKeyPressed: { id: "makeymakey.whenKeyPressed", defaultMessage: "when [KEY] key pressed" },
        whenCodePressed: {
          id: "makeymakey.whenKeysPressedInOrder",
          defaultMessage: "when [SEQUENCE] pressed in order",
        },
      },
      menuTexts: {
        KEY: {
          space: { id: "makeymakey.space", defaultMessage: "space" },
          "up arrow": { id: "makeymakey.up", defaultMessage: "up arrow" },
          "down arrow": { id: "makeymakey.down", defaultMessage: "down arrow" },
          "left arrow": { id: "makeymakey.left", defaultMessage: "left arrow" },
          "right arrow": { id: "makeymakey.right", defaultMessage: "right arrow" },
        },
        SEQUENCE: {
          "LEFT UP RIGHT": { id: "makeymakey.sequence.leftUpRight", defaultMessage: "LEFT UP RIGHT" },
          "RIGHT UP LEFT": { id: "makeymakey.sequence.rightUpLeft", defaultMessage: "RIGHT UP LEFT" },
          "LEFT RIGHT": { id: "makeymakey.sequence.leftRight", defaultMessage: "LEFT RIGHT" },
          "RIGHT LEFT": { id: "makeymakey.sequence.rightLeft", defaultMessage: "RIGHT LEFT" },
          "UP DOWN": { id: "makeymakey.sequence.upDown", defaultMessage: "UP DOWN" },
          "DOWN UP": { id: "makeymakey.sequence.downUp", defaultMessage: "DOWN UP" },
          "UP RIGHT DOWN LEFT": { id: "makeymakey.sequence.upRightDownLeft", defaultMessage: "UP RIGHT DOWN LEFT" },
          "UP LEFT DOWN RIGHT": { id: "makeymakey.sequence.upLeftDownRight", defaultMessage: "UP LEFT DOWN RIGHT" },
          "UP UP DOWN DOWN LEFT RIGHT LEFT RIGHT": {
            id: "makeymakey.sequence.upUpDownDownLeftRightLeftRight",
            defaultMessage: "UP UP DOWN DOWN LEFT RIGHT LEFT RIGHT",
          },
        },
      },
    });
  }

  /** Without a key, any key will do. */
  whenMakeyKeyPressed({ KEY }: BlockArguments): boolean {
    const key = KEY === undefined || KEY === "" ? "any" : keyName(KEY);
    return this.#runtime.ioDevices.keyboard.getKeyIsDown(key);
  }

  /** Notes which key went down since the last frame. */
  #followKeys(): void {
    const { keyboard } = this.#runtime.ioDevices;
    const last = keyboard.lastKeyPressed;
    const down = last !== "" && keyboard.getKeyIsDown(last) ? last : "";
    // A key held down counts once. Letting go sets this back to "", so the same key can count
    // again, as "UP UP" needs.
    if (down === this.#wasDown) return;
    this.#wasDown = down;
    if (down === "") return;
    this.#pressed.push(down);
    // With 33 keys the oldest one goes. With fewer than 32 the count is negative, and splice
    // removes nothing.
    this.#pressed.splice(0, this.#pressed.length - longestSequence);
    this.#changedAt = this.#runtime.currentMSecs;
  }

  whenCodePressed({ SEQUENCE }: BlockArguments): boolean {
    this.#followKeys();
    // Later calls in the same frame find no new key, but the time still matches, so one key can
    // complete the sequences of several blocks.
    if (this.#changedAt !== this.#runtime.currentMSecs) return false;
    const wanted = String(SEQUENCE).trim().split(/\s+/).map(keyName);
    // Only the latest keys matter: "LEFT UP" matches after down, left, up.
    return wanted.length > 0 && this.#pressed.slice(-wanted.length).join() === wanted.join();
  }
}
