import { kit } from "../kit.ts";
import { FieldTextInput } from "./field-text-input.ts";

declare module "../kit.ts" {
  interface Kit {
    FieldNumber: typeof FieldNumber;
  }
}

/** A number as it was typed: "007" and "" stay what they are. Only other characters are refused. */
export class FieldNumber extends FieldTextInput {
  /** Set by touch: the editor then comes with a pad of digits. */
  static useTouchInteraction_ = false;

  constructor(value: string | number = "", allowed = /[\d.eE+-]/) {
    super(String(value));
    this.allowed = allowed;
  }

  private readonly allowed: RegExp;

  protected override doClassValidation_(value?: unknown): string | null {
    return value == null ? null : String(value);
  }

  protected override getValueFromEditorText_(text: string): string {
    return [...text].filter((letter) => this.allowed.test(letter)).join("");
  }
}
FieldNumber.prototype.argType_ = ["text", "number"];

/** What may be typed into a number with these bounds. */
export function numberLetters(options: Record<string, unknown>): RegExp {
  const sign = options.min !== undefined && Number(options.min) >= 0 ? "" : "-";
  return options.precision !== undefined ? new RegExp(`[\\d${sign}]`) : new RegExp(`[\\d.eE+${sign}]`);
}

export const makeNumber = (options: Record<string, unknown>) =>
  new kit.FieldNumber(String(options.value ?? ""), numberLetters(options));
