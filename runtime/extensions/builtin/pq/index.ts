/*
 * Reads the keyboard and the mouse of the runtime at the moment a block asks, and keeps no input
 * of its own. getInfo hands the name, icon, texts and menu to describe, where the keys under texts
 * match the names of the methods below.
 */
import type { BlockArguments } from "../../../engine/plan.ts";
import type { Runtime } from "../../../engine/runtime.ts";
import { toNumber } from "../../../util/cast.ts";
import { describe } from "../describe.ts";

/** What the core blocks leave out of mouse and keyboard. */
export class InputDetails {
  readonly #runtime: Runtime;

  constructor(runtime: Runtime) {
    this.#runtime = runtime;
  }

  getInfo() {
    return describe("pq", {
      name: { id: "pq.blocks.categoryName", defaultMessage: "Pellora Blocks" },
      icon: "M12 3v18M3 12h18M6 6l12 12M18 6L6 18",
      texts: {
        lastKeyPressed: { id: "pq.blocks.lastKeyPressed", defaultMessage: "last key pressed" },
        buttonIsDown: { id: "pq.blocks.buttonIsDown", defaultMessage: "[MOUSE_BUTTON] mouse button down?" },
      },
      menuTexts: {
        mouseButton: {
          "0": { id: "pq.blocks.mouseButton.primary", defaultMessage: "(0) primary" },
          "1": { id: "pq.blocks.mouseButton.middle", defaultMessage: "(1) middle" },
          "2": { id: "pq.blocks.mouseButton.secondary", defaultMessage: "(2) secondary" },
        },
      },
    });
  }

  lastKeyPressed(): string {
    return this.#runtime.ioDevices.keyboard.lastKeyPressed;
  }

  buttonIsDown({ MOUSE_BUTTON }: BlockArguments): boolean {
    // The slot may hold a text, as the values of the menu are, so it is cast first: "2" asks the
    // mouse for button 2.
    return this.#runtime.ioDevices.mouse.getButtonIsDown(toNumber(MOUSE_BUTTON));
  }
}
