import type { ButtonHTMLAttributes, ChangeEventHandler, ReactNode } from "react";
import { classNames } from "../class-names.ts";
import styles from "./accent-button.module.css";

interface Look {
  /** For a button within a row of settings. */
  isSmall?: boolean;
}

const look = ({ isSmall }: Look, className?: string) =>
  classNames(styles.accentButton, isSmall && styles.small, className);

/** The button, in the accent colour, for what a dialog leads to. */
export function AccentButton({ className, isSmall, ...attributes }: ButtonHTMLAttributes<HTMLButtonElement> & Look) {
  return <button type="button" {...attributes} className={look({ isSmall }, className)} />;
}

interface FileProps extends Look {
  accept: string;
  children: ReactNode;
  onChange: ChangeEventHandler<HTMLInputElement>;
}

/** Looks like an `AccentButton` and asks for a file. */
export function AccentFileButton({ accept, children, isSmall, onChange }: FileProps) {
  return (
    <label className={look({ isSmall })}>
      {children}
      <input accept={accept} className={styles.fileInput} type="file" onChange={onChange} />
    </label>
  );
}
