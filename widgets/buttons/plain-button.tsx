import type { ButtonHTMLAttributes, ChangeEvent, ReactNode } from "react";
import { classNames } from "../class-names.ts";
import styles from "./plain-button.module.css";

/** For everything that a dialog offers beside what it leads to. */
export function PlainButton({ className, ...attributes }: ButtonHTMLAttributes<HTMLButtonElement>) {
  return <button type="button" {...attributes} className={classNames(styles.plainButton, className)} />;
}

interface FileProps {
  accept: string;
  children: ReactNode;
  className?: string;
  disabled?: boolean;
  /** What it is called for those who do not see it. */
  label?: string;
  onChoose: (file: File) => void;
}

/** Looks like a `PlainButton` and asks for a file. */
export function PlainFileButton({ accept, children, className, disabled, label, onChoose }: FileProps) {
  const handleChange = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const [file] = target.files ?? [];
    // The same file may be chosen again.
    target.value = "";
    if (file) onChoose(file);
  };
  return (
    <label className={classNames(styles.plainButton, className)} data-disabled={disabled || undefined}>
      {children}
      <input
        accept={accept}
        aria-label={label}
        className={styles.fileInput}
        disabled={disabled}
        type="file"
        onChange={handleChange}
      />
    </label>
  );
}
