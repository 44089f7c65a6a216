import type { ReactNode } from "react";
import styles from "./notice.module.css";

interface Props {
  children: ReactNode;
  tone: "danger" | "good";
}

/** A box in a dialog for what must not be overlooked. */
export function Notice({ children, tone }: Props) {
  return (
    <div className={`${styles.notice} ${styles[tone]}`} role="status">
      {children}
    </div>
  );
}
