import type { Compared } from "../held-variable.ts";
import type { Operation } from "../intermediate.ts";

/** The code of a block's inputs, cast to what the block needs. Each is to be used once, and in order. */
export interface InputCode {
  /** Never NaN; -0 may stay. */
  number(index: number): string;
  /** Neither NaN nor -0. */
  divisor(index: number): string;
  text(index: number): string;
  boolean(index: number): string;
  /** The value itself. */
  exact(index: number): string;
  /** The value, or the number that it reads as: for all who treat "5" and 5 alike. */
  any(index: number): string;
  /** Whether `any` gives a number of these kinds. */
  isNumber(index: number, kinds?: number): boolean;
  /** The input for a comparison with numbers, where that is possible. */
  compared(index: number): Compared | null;
  /**
   * The block stands in a loop that keeps the script busy. There, code of its own is worth its length: each call that
   * might be made costs the loop time, even if it never is.
   */
  readonly isBusy: boolean;
  /** For code that needs a value more than once: how to write it first, and how from then on. */
  keep(code: string): [first: string, again: string];
  /** The array of the block's list. */
  readonly items: string;
  readonly operation: Operation;
}

/** How one block becomes code. */
export interface Translation {
  /** Names of its slots, in order of evaluation. */
  slots: readonly string[];
  /** What it gives; commands give nothing. */
  type: number | ((operation: Operation) => number);
  code(inputs: InputCode): string;
  /** Gives the same for the same inputs and does nothing else, so constants can be worked out beforehand. */
  isPure?: boolean;
  /** Goes through a list or text that may be long. */
  isSlow?: boolean;
  /** Others hear of it, and may read or write variables. */
  acts?: boolean;
}

export type Translations = Readonly<Record<string, Translation>>;
