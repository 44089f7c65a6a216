import type { ReactNode } from "react";
import styles from "./label.module.css";

interface Props {
  above?: boolean;
  children?: ReactNode;
  secondary?: boolean;
  text: ReactNode;
}

/** A field with its caption, beside it or above it. */
export function Label({ above, children, secondary, text }: Props) {
  return (
    <label className={above ? styles.inputGroupColumn : styles.inputGroup}>
      <span className={secondary ? styles.inputLabelSecondary : styles.inputLabel}>{text}</span>
      {children}
    </label>
  );
}
