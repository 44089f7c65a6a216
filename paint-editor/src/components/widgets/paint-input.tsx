import type { ComponentPropsWithRef } from "react";
import { classNames } from "#widgets/class-names.ts";
import { BufferedInputHOC } from "#widgets/fields/buffered-input-hoc.tsx";
import styles from "./input.module.css";

export interface PaintInputProps extends ComponentPropsWithRef<"input"> {
  small?: boolean;
  /** With `small`: for a number between two bounds. */
  range?: boolean;
}

/** A field of the paint editor. */
export function PaintInput({ className, small, range, ...attributes }: PaintInputProps) {
  const size = small && (range ? styles.inputSmallRange : styles.inputSmall);
  return <input {...attributes} className={classNames(styles.inputForm, size, className)} />;
}

/** Tells its value when it is left. */
export const BufferedPaintInput = BufferedInputHOC(PaintInput);
