/*
 * Draws an empty styled box; `className` adds the caller's own class.
 */
import { classNames } from "../class-names.ts";
import styles from "./divider.module.css";

export function Divider({ className }: { className?: string }) {
  return <div className={classNames(styles.divider, className)} />;
}
