/*
 * Draws an input with the shared styles; `small` is taken out of the attributes and becomes a
 * class, so it does not reach the element.
 */
import type { ComponentPropsWithRef } from "react";
import { classNames } from "../class-names.ts";
import styles from "./input.module.css";

export interface InputProps extends ComponentPropsWithRef<"input"> {
  small?: boolean;
}

export function Input({ className, small, ...attributes }: InputProps) {
  return <input {...attributes} className={classNames(styles.inputForm, small && styles.inputSmall, className)} />;
}
