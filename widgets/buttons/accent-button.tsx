import type { ButtonHTMLAttributes } from "react";
import { classNames } from "../class-names.ts";
import styles from "./accent-button.module.css";

interface Props extends ButtonHTMLAttributes<HTMLButtonElement> {
  /** For a row of settings. */
  small?: boolean;
}

/** The filled button for what a dialog leads to. */
export function AccentButton({ className, small, ...attributes }: Props) {
  const names = classNames(styles.accentButton, small && styles.small, className);
  return <button type="button" {...attributes} className={names} />;
}
