import { InputType, isAlways, isSometimes, PLAIN_NUMBER } from "./input-type.ts";

const NUMBER_OR_ITS_TEXT = InputType.NUMBER | InputType.NUMBER_TEXT;

/** Whether the name of a variable always holds a number, when a loop writes values of this type to it. */
const isHeldAsNumber = (written: number): boolean => isAlways(written, NUMBER_OR_ITS_TEXT);

/** How a loop holds a variable at a time; the written states come last. */
const States = {
  /** Not written yet, and a number or its text. */
  AS_BEFORE: 0,
  /** Something else: only where others see the variable it stands as it is. */
  OTHER: 1,
  VALUE: 2,
  /** Texts such as "5" are held as the number, so that the language need not look at each value. */
  TEXT_AS_NUMBER: 3,
} as const;

interface Uses {
  /** Where others see the variable. */
  place: string;
  /** It is read before it is written. */
  isReadFirst: boolean;
  /** Types of what the loop writes; none when it only reads. */
  written: number | undefined;
  /** Types of what the blocks before the loop set it to. */
  prepared: number | undefined;
}

/** A value that can be compared as a number. */
export interface Compared {
  code: string;
  /** It is never NaN. */
  isPlain: boolean;
  /** When it is no number after all; empty when it always is one. */
  unless: string;
  /** What it is then. */
  otherwise: string;
}

/**
 * A variable that a loop keeps in names of its own, since nobody else can see it meanwhile. Where only numbers are
 * written, the name always holds a number, and calculations need no casts.
 */
export class HeldVariable {
  private readonly isNumeric: boolean;
  private readonly isReadFirst: boolean;
  private readonly mayBeOther: boolean;
  private readonly isWritten: boolean;
  private readonly written: number;
  /** What holds the value from before the loop. */
  private readonly place: string;
  /** Asked for as a number, and as a text. */
  private isNamed = false;
  private isText = false;

  constructor(
    private readonly name: string,
    private readonly state: string,
    private readonly uses: Uses,
  ) {
    const { place, isReadFirst, written, prepared } = uses;
    this.isReadFirst = isReadFirst;
    this.isWritten = written !== undefined || prepared !== undefined;
    this.written = (written ?? 0) | (prepared ?? 0);
    this.isNumeric = isHeldAsNumber(written ?? 0);
    this.mayBeOther = isReadFirst || !isAlways(this.written, PLAIN_NUMBER | InputType.NUMBER_TEXT);
    this.place = this.isWritten ? place : `${name}_`;
  }

  /** Stands before the loop, and is asked for once the loop is written. */
  declaration(): string[] {
    const { name, state, place, uses } = this;
    // Its old value is of no interest, and a number does not disturb the numbers to come.
    if (!this.isReadFirst) return [`let ${name} = 0, ${state} = ${States.AS_BEFORE};`];
    const lines = this.isWritten ? [] : [`const ${place} = ${uses.place};`];
    if (this.isText) lines.push(`const ${name}text = text(${place});`);
    if (!this.isWritten && !this.isNamed) return lines;
    if (!this.isNumeric) {
      return [...lines, `let ${name} = isNumberText(${place}) ? +${place} : ${place}, ${state} = ${States.AS_BEFORE};`];
    }
    return [...lines, `let ${name}, ${state}; ${this.readPlace()}`];
  }

  private readPlace(): string {
    const { name, state, place } = this;
    return `${name} = +${place} || 0; ${state} = readsAsNumber(${place}) ? ${States.AS_BEFORE} : ${States.OTHER};`;
  }

  /** After the loop, and before it is left from inside. */
  writeBack(): string[] {
    const { name, state, place } = this;
    return this.isWritten ? [`if (${state} > 1) ${place} = ${state} > 2 ? "" + ${name} : ${name};`] : [];
  }

  /** Sets it to a value of this type. */
  set(code: string, type: number): string {
    const { name, state, place } = this;
    if (this.isNumeric && !isHeldAsNumber(type)) return `${place} = ${code}; ${this.readPlace()}`;
    const isText = isSometimes(type, InputType.NUMBER_TEXT) && isAlways(type, NUMBER_OR_ITS_TEXT);
    const lines = isText
      ? [`${name} = ${code};`, `${state} = typeof ${name} === "string" ? 3 : 2;`, `${name} = +${name};`]
      : [`${name} = ${code};`, `${state} = ${States.VALUE};`];
    if (this.isNumeric && isSometimes(type, InputType.NAN)) {
      // It counts as 0, and asking here, where it hardly ever happens, spares all calculations to ask.
      lines.push(`if (${name} !== ${name}) { ${place} = ${name}; ${name} = 0; ${state} = ${States.OTHER}; }`);
    }
    return lines.join(" ");
  }

  setToNumberText(code: string): string {
    return `${this.name} = ${code}; ${this.state} = ${States.TEXT_AS_NUMBER};`;
  }

  /** The value itself. */
  exact(type: number): string {
    const { name, state, place } = this;
    if (!this.isWritten) return place;
    if (isAlways(type, PLAIN_NUMBER) || (!this.mayBeOther && isAlways(type, InputType.NUMBER))) return name;
    const written = isSometimes(type, InputType.NUMBER_TEXT) ? `(${state} > 2 ? "" + ${name} : ${name})` : name;
    return this.mayBeOther ? `(${state} > 1 ? ${written} : ${place})` : written;
  }

  /** For those who treat "5" and 5 alike. */
  any(type: number): string {
    this.isNamed = true;
    const { name, state, place } = this;
    return this.isSafe(type) ? name : `(${state} === ${States.OTHER} ? ${place} : ${name})`;
  }

  /** Whether the name stands for the value in each state. */
  private isSafe(type: number): boolean {
    return !this.isNumeric || !this.mayBeOther || isAlways(type, PLAIN_NUMBER | InputType.NUMBER_TEXT);
  }

  text(type: number): string {
    const { name, written } = this;
    if (!this.isWritten) {
      this.isText = true;
      return `${name}text`;
    }
    if (!this.isNumeric && !this.isReadFirst && isAlways(written, InputType.TEXT)) return name;
    return this.isNumeric && this.isSafe(type) ? `("" + ${name})` : `text(${this.any(type)})`;
  }

  /** The value as a number; nothing when the name may hold other things. */
  number(): string | null {
    if (!this.isNumeric) return null;
    this.isNamed = true;
    return this.name;
  }

  /** The name, where it can be compared as a number, and when it cannot. */
  compared(type: number): Compared | null {
    if (!this.isNumeric) return null;
    this.isNamed = true;
    const unless = this.isSafe(type) ? "" : `${this.state} === ${States.OTHER}`;
    return { code: this.name, isPlain: true, unless, otherwise: this.place };
  }
}
