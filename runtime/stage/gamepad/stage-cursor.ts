import { element } from "../../util/element.ts";

/** How long the cursor stays after its last move, in milliseconds. */
const CURSOR_TIME = 8000;
/** On the body while a controller has the stage, so that the page can hide the pointer there. */
const HIDE_POINTER = "za-gamepad-hide-cursor";

export const cursorStyles = `
.za-gamepad-cursor { position: absolute; top: 0; left: 0; box-sizing: border-box; width: 6px; height: 6px; border: 2px solid black; background: white; pointer-events: none; }
.za-gamepad-cursor[hidden] { display: none; }
.za-gamepad-cursor-down { filter: invert(1); }
`;

/** Shows where controllers point. Its element lies over the stage and is measured in its units, from the top left. */
export class StageCursor {
  readonly element = element("div", "za-gamepad-cursor");
  private timer = 0;

  constructor() {
    this.element.hidden = true;
  }

  show(x: number, y: number): void {
    this.place(x, y);
    this.element.hidden = false;
    document.body.classList.add(HIDE_POINTER);
    document.addEventListener("mousemove", this.hide);
    clearTimeout(this.timer);
    this.timer = window.setTimeout(() => {
      this.element.hidden = true;
    }, CURSOR_TIME);
  }

  place(x: number, y: number): void {
    this.element.style.transform = `translate(${x - 3}px, ${y - 3}px)`;
  }

  setPressed(isPressed: boolean): void {
    this.element.classList.toggle("za-gamepad-cursor-down", isPressed);
  }

  /** Gives the stage back to the mouse. */
  readonly hide = (): void => {
    this.element.hidden = true;
    clearTimeout(this.timer);
    document.body.classList.remove(HIDE_POINTER);
    document.removeEventListener("mousemove", this.hide);
  };
}
