import type { ReactNode } from "react";
import { classNames } from "../class-names.ts";
import styles from "./fitting.module.css";

interface Props {
  children: ReactNode;
  className?: string;
  /** Shown in place of the children where these have no room. */
  instead: ReactNode;
  title?: string;
}

/** One line that is shown whole or not at all. */
export function Fitting({ children, className, instead, title }: Props) {
  return (
    <div className={classNames(styles.fitting, className)} title={title}>
      <div className={styles.whole}>
        {children}
        <div aria-hidden className={styles.instead}>
          {instead}
        </div>
      </div>
    </div>
  );
}
