import { readTypedNumber } from "#runtime/util/digits.ts";
import { kit } from "../kit.ts";
import { FieldTextInput } from "./field-text-input.ts";
import { html, openPopup } from "./popup.ts";

declare module "../kit.ts" {
  interface Kit {
    FieldNumber: typeof FieldNumber;
  }
}

const PAD = ["1", "2", "3", "4", "5", "6", "7", "8", "9", ".", "0", "-", " "];

/**
 * A number as it was typed: "007" and "" stay what they are. Only other characters are refused, and where whole numbers go,
 * a fraction can be typed but does not count: 36.5 is 36 there.
 */
export class FieldNumber extends FieldTextInput {
  /** Set by touch: the editor then comes with a pad of digits instead of the system's keyboard. */
  static useTouchInteraction_ = false;

  private readonly allowed: RegExp;

  constructor(value: string | number = "", allowed = /[\d.eE+-]/) {
    super(String(value));
    this.allowed = allowed;
  }

  protected override getValueFromEditorText_(text: string): string {
    const typed = readTypedNumber(text, document.documentElement.lang);
    const counting = this.allowed.test(".") ? typed : typed.replace(/\..*/s, "");
    return [...counting].filter((letter) => this.allowed.test(letter)).join("");
  }

  protected override widgetCreate_(): HTMLInputElement {
    const input = super.widgetCreate_() as HTMLInputElement;
    input.addEventListener("beforeinput", (event) => {
      const typed = readTypedNumber(event.data ?? "", document.documentElement.lang);
      if (typed && !typed.includes(".") && !this.getValueFromEditorText_(typed)) event.preventDefault();
    });
    return input;
  }

  override showEditor_(event?: Event): void {
    if (event instanceof PointerEvent) kit.FieldNumber.useTouchInteraction_ = event.pointerType === "touch";
    super.showEditor_(event);
    if (!this.htmlInput_) return;
    if (kit.FieldNumber.useTouchInteraction_) {
      this.htmlInput_.inputMode = "none";
      openPopup(this, this.makePad());
    } else this.showHelper_();
  }

  /** A dial or a keyboard beside the typed number. */
  protected showHelper_(): void {}

  private makePad(): HTMLElement {
    const buttons = PAD.map((key) => {
      const button = html("button", "blocklyNumPadButton", key === " " ? "" : key);
      if (key === " ") button.classList.add("blocklyNumPadErase");
      button.disabled = key !== " " && !this.allowed.test(key);
      // The press must not take the focus from the text.
      button.addEventListener("pointerdown", (event) => {
        event.preventDefault();
        this.typeKey(key);
      });
      return button;
    });
    return html("div", "blocklyNumPad", ...buttons);
  }

  private typeKey(key: string): void {
    const input = this.htmlInput_;
    if (!input) return;
    const [start, end] = [input.selectionStart ?? 0, input.selectionEnd ?? 0];
    if (key === " ") input.setRangeText("", start === end ? Math.max(0, start - 1) : start, end, "end");
    else input.setRangeText(key, start, end, "end");
    input.dispatchEvent(new Event("input", { bubbles: true }));
  }
}
FieldNumber.prototype.argType_ = ["text", "number"];

/** What may be typed into a number with these bounds. */
export function numberLetters(options: Record<string, unknown>): RegExp {
  const sign = options.min !== undefined && Number(options.min) >= 0 ? "" : "-";
  return options.precision !== undefined ? new RegExp(`[\\d${sign}]`) : new RegExp(`[\\d.eE+${sign}]`);
}
