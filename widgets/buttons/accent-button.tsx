import type { ButtonHTMLAttributes, ChangeEventHandler, ReactNode } from "react";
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

interface FileProps {
  accept: string;
  children: ReactNode;
  small?: boolean;
  onChange: ChangeEventHandler<HTMLInputElement>;
}

/** Looks like an `AccentButton` and asks for a file. */
export function AccentFileButton({ accept, children, small, onChange }: FileProps) {
  return (
    <label className={classNames(styles.accentButton, small && styles.small)}>
      {children}
      <input accept={accept} className={styles.fileInput} type="file" onChange={onChange} />
    </label>
  );
}
