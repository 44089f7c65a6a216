import type { ReactNode } from "react";
import styles from "./label.module.css";

interface Props {
  text: string;
  secondary?: boolean;
  children: ReactNode;
}

/** A control with its caption. A click on the caption reaches the control. */
export const Label = ({ text, secondary, children }: Props) => (
  <label className={styles.inputGroup} title={text}>
    <span className={secondary ? styles.inputLabelSecondary : styles.inputLabel}>{text}</span>
    {children}
  </label>
);
