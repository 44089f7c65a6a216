/*
 * Shows a pattern of lights as a small picture on the block and as a grid of buttons in a popup.
 * The value string is the only record of the pattern: painting replaces one character in it, and
 * both pictures are then drawn from it. A press decides whether the stroke lights or darkens, and
 * the buttons the pointer enters while held follow that choice.
 */
import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { kit } from "../kit.ts";
import { PressStep } from "../one-step.ts";
import { html, openPopup, svg } from "./popup.ts";

declare module "../kit.ts" {
  interface Kit {
    FieldMatrix: typeof FieldMatrix;
  }
}

const SIDE = 5;
const LIGHTS = SIDE * SIDE;
/** Width of a light and the step to the next, in the small picture on the block. */
const LIGHT = 2.6;
const STEP = 3.6;

/** 25 lights in 5 rows, stored as "0" and "1" from the top left. */
export class FieldMatrix extends Blockly.Field {
  override SERIALIZABLE = true;
  private lights: SVGElement[] = [];

  constructor(value = "0".repeat(LIGHTS)) {
    super(Blockly.Field.SKIP_SETUP);
    this.value_ = value;
  }

  protected override doClassValidation_(value?: unknown): string | null {
    return value == null ? null : String(value);
  }

  private isOn(index: number): boolean {
    // A character beyond the end of a short value counts as dark.
    return String(this.getValue())[index] === "1";
  }

  protected override initView(): void {
    this.clickTarget_ = (this.getSourceBlock() as BlockSvg).getSvgRoot();
    this.lights = Array.from({ length: LIGHTS }, (_, i) =>
      svg("rect", {
        x: (i % SIDE) * STEP,
        y: Math.floor(i / SIDE) * STEP,
        width: LIGHT,
        height: LIGHT,
        rx: 0.6,
        class: "blocklyMatrixLight",
      }),
    );
    this.fieldGroup_?.append(...this.lights);
  }

  protected override render_(): void {
    // Four steps and one last light, 4 * 3.6 + 2.6, make the picture 17 wide and high.
    const side = (SIDE - 1) * STEP + LIGHT;
    this.size_ = new Blockly.utils.Size(side, side);
    for (const [i, light] of this.lights.entries()) light.classList.toggle("blocklyMatrixOn", this.isOn(i));
  }

  protected override getText_(): string {
    return String(this.getValue());
  }

  protected override showEditor_(): void {
    // Shared by all buttons, so that a stroke goes on with what its first light began, whatever
    // state the next ones are in.
    let painting: "0" | "1" = "1";
    const step = new PressStep();
    const buttons = Array.from({ length: LIGHTS }, (_, i) => {
      const button = html("button", "blocklyMatrixButton");
      const paint = () => {
        // Filling up a short value keeps each light at its own index: painting light 3 of "1"
        // gives "1001" and then zeros.
        const value = String(this.getValue()).padEnd(LIGHTS, "0");
        this.setValue(value.slice(0, i) + painting + value.slice(i + 1));
        show();
      };
      button.addEventListener("pointerdown", (event) => {
        event.preventDefault();
        // A touch is bound to the element it began on; without the release, the other buttons
        // would get no `pointerenter` during the stroke.
        button.releasePointerCapture(event.pointerId);
        // Must be settled before `paint` runs, which reads it.
        painting = this.isOn(i) ? "0" : "1";
        step.begin();
        step.change(paint);
      });
      // `buttons` is 0 while nothing is pressed, so mere hovering paints nothing.
      button.addEventListener("pointerenter", (event) => event.buttons && step.change(paint));
      return button;
    });
    const show = () => {
      for (const [i, button] of buttons.entries()) button.classList.toggle("blocklyMatrixOn", this.isOn(i));
    };
    const all = (light: "0" | "1", className: string) => {
      const button = html("button", `blocklyMatrixAll ${className}`);
      button.addEventListener("click", () => {
        this.setValue(light.repeat(LIGHTS));
        show();
      });
      return button;
    };
    show();
    const tools = html("div", "blocklyMatrixTools", all("0", "blocklyMatrixClear"), all("1", "blocklyMatrixFill"));
    openPopup(this, html("div", "blocklyMatrix", html("div", "blocklyMatrixGrid", ...buttons), tools));
  }
}

/**
 * An undefined value is passed on as such, so that the constructor's default of 25 dark lights
 * applies.
 */
export const makeMatrix = (value: unknown) => new kit.FieldMatrix(value === undefined ? undefined : String(value));
