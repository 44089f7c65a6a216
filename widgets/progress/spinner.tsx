/*
 * Draws one empty box whose look comes from classes: `level` picks one by name, and the size flags
 * add theirs.
 */
import { classNames } from "../class-names.ts";
import styles from "./spinner.module.css";

interface Props {
  className?: string;
  level?: string;
  large?: boolean;
  small?: boolean;
}

export function Spinner({ className, level = "info", large, small }: Props) {
  return (
    <div
      className={classNames(styles.spinner, styles[level], small && styles.small, large && styles.large, className)}
    />
  );
}
