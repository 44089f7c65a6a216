/*
 * Wraps controls in one box that carries their shared look and direction.
 */
import type { ReactNode } from "react";
import { classNames } from "#widgets/class-names.ts";
import styles from "./input-group.module.css";

interface Props {
  className?: string;
  /**
   * Changes only the group's class; the children are not told.
   */
  disabled?: boolean;
  rtl?: boolean;
  children: ReactNode;
}

/** Controls that belong together. */
export const InputGroup = ({ className, disabled, rtl, children }: Props) => (
  <div className={classNames(className, styles.inputGroup, disabled && styles.disabled)} dir={rtl ? "rtl" : undefined}>
    {children}
  </div>
);
