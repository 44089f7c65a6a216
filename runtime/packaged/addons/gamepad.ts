import { GamepadInput } from "../../stage/gamepad/gamepad-input.ts";
import { cursorStyles } from "../../stage/gamepad/stage-cursor.ts";
import { element } from "../../util/element.ts";
import type { Scaffolding } from "../scaffolding.ts";

/** Lets the player use controllers in place of the keyboard and the mouse. */
export function connectGamepads(scaffolding: Scaffolding): void {
  const { cursor } = new GamepadInput(scaffolding.vm, scaffolding.renderer.canvas);
  const hidePointer = ".za-gamepad-hide-cursor .sc-canvas { cursor: none; }";
  document.head.append(element("style", "", cursorStyles, hidePointer));
  scaffolding.addOverlay(cursor.element);
}
