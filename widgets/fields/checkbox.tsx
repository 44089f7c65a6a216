/*
 * Draws a checkbox input; `type` comes after the passed attributes, so that none of them can
 * replace it.
 */
import type { ComponentPropsWithRef } from "react";
import { classNames } from "../class-names.ts";
import styles from "./checkbox.module.css";

export function Checkbox({ className, ...attributes }: ComponentPropsWithRef<"input">) {
  return <input {...attributes} className={classNames(className, styles.checkbox)} type="checkbox" />;
}
