import { GamepadLib } from "../../stage/gamepad/gamepad-lib.ts";
import { hintsOfProject } from "../../stage/gamepad/project-hints.ts";
import type { Scaffolding } from "../scaffolding.ts";

/** How long the cursor stays after its last move, in milliseconds. */
const CURSOR_TIME = 8000;

function makeCursor(scaffolding: Scaffolding) {
  const cursor = document.createElement("div");
  cursor.style.cssText =
    "position:absolute;left:-3px;top:-3px;width:2px;height:2px;border:2px solid black;background:white;visibility:hidden";
  scaffolding.addOverlay(cursor);
  let timer = 0;
  const hide = () => {
    cursor.style.visibility = "hidden";
  };
  document.addEventListener("mousemove", hide);
  return {
    show(x: number, y: number) {
      const { stageHeight, stageWidth } = scaffolding.runtime;
      cursor.style.transform = `translate(${stageWidth / 2 + x}px, ${stageHeight / 2 - y}px)`;
      cursor.style.visibility = "visible";
      clearTimeout(timer);
      timer = window.setTimeout(hide, CURSOR_TIME);
    },
    setPressed(isPressed: boolean) {
      cursor.style.filter = isPressed ? "invert(1)" : "";
    },
  };
}

/** Lets the player use controllers in place of the keyboard and the mouse. */
export function connectGamepads(scaffolding: Scaffolding): void {
  const { renderer, runtime, vm } = scaffolding;
  const lib = new GamepadLib();
  const cursor = makeCursor(scaffolding);
  const { virtualCursor } = lib;
  lib.getUserHints = () => hintsOfProject(vm);
  runtime.on("PROJECT_LOADED", () => lib.resetControls());
  const setBounds = () => {
    const { stageHeight, stageWidth } = runtime;
    const [maxX, maxY] = [stageWidth / 2, stageHeight / 2];
    Object.assign(virtualCursor, { minX: -maxX, maxX, minY: -maxY, maxY });
  };
  setBounds();
  runtime.on("STAGE_SIZE_CHANGED", setBounds);

  const isRunning = () => runtime._steppingInterval !== null;
  const postKey = (key: string, isDown: boolean) => isRunning() && vm.postIOData("keyboard", { key, isDown });
  const postMouse = (more: { isDown?: boolean; button?: number } = {}) => {
    cursor.show(virtualCursor.x, virtualCursor.y);
    if (!isRunning()) return;
    const { height, width } = renderer.canvas.getBoundingClientRect();
    const x = (virtualCursor.x / runtime.stageWidth + 0.5) * width;
    const y = (0.5 - virtualCursor.y / runtime.stageHeight) * height;
    vm.postIOData("mouse", { x, y, canvasWidth: width, canvasHeight: height, ...more });
  };
  const listen = <Detail>(type: string, act: (detail: Detail) => void) =>
    lib.addEventListener(type, (event) => act((event as CustomEvent<Detail>).detail));
  listen("keydown", (key: string) => postKey(key, true));
  listen("keyup", (key: string) => postKey(key, false));
  listen("mousemove", () => postMouse());
  listen("mousedown", (button: number) => {
    postMouse({ isDown: true, button });
    cursor.setPressed(true);
  });
  listen("mouseup", (button: number) => {
    postMouse({ isDown: false, button });
    cursor.setPressed(false);
  });
}
