import { clamp } from "../../util/numbers.ts";
import type { Scaffolding } from "../scaffolding.ts";

/** A click on the stage holds the pointer there until the player presses Escape or the project stops. */
export function lockPointer({ renderer, runtime, vm }: Scaffolding): void {
  const { canvas } = renderer;
  const isLocked = () => document.pointerLockElement === canvas;
  let x = 0;
  let y = 0;
  canvas.addEventListener("mousedown", ({ clientX, clientY }) => {
    if (isLocked() || runtime._steppingInterval === null) return;
    const { left, top } = canvas.getBoundingClientRect();
    [x, y] = [clientX - left, clientY - top];
    // Refused when the player has left it a moment ago; the next click asks again.
    void Promise.resolve(canvas.requestPointerLock()).catch(() => {});
  });
  runtime.on("PROJECT_RUN_STOP", () => isLocked() && document.exitPointerLock());
  // The page's own listeners would report the place where the pointer was caught.
  const follow = (event: MouseEvent) => {
    if (!isLocked()) return;
    event.stopImmediatePropagation();
    const { height, width } = canvas.getBoundingClientRect();
    x = clamp(x + event.movementX, 0, width);
    y = clamp(y + event.movementY, 0, height);
    const press = event.type === "mousemove" ? {} : { isDown: event.type === "mousedown", button: event.button };
    vm.postIOData("mouse", { x, y, canvasWidth: width, canvasHeight: height, ...press });
  };
  for (const type of ["mousemove", "mousedown", "mouseup"] as const) addEventListener(type, follow, { capture: true });
}
