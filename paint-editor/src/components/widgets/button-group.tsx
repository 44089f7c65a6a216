import type { ReactNode } from "react";
import { classNames } from "#widgets/class-names.ts";
import styles from "./button-group.module.css";

/** Buttons that stand side by side. */
export const ButtonGroup = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div className={classNames(className, styles.buttonGroup)}>{children}</div>
);
