import resetIcon from "lucide-static/icons/rotate-ccw.svg";
import type { ChangeEvent, ComponentProps, ReactNode } from "react";
import styles from "./plain-button.module.css";
import { text } from "./texts.ts";

export function PlainButton(props: ComponentProps<"button">) {
  return <button type="button" {...props} className={styles.button} />;
}

interface FileProps {
  accept: string;
  children: ReactNode;
  disabled?: boolean;
  onChoose: (file: File) => void;
}

/** Looks like a `PlainButton` and asks for a file. */
export function PlainFileButton({ accept, children, disabled, onChoose }: FileProps) {
  const handleChange = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const [file] = target.files ?? [];
    // The same file may be chosen again.
    target.value = "";
    if (file) onChoose(file);
  };
  return (
    <label className={styles.button} data-disabled={disabled || undefined}>
      {children}
      <input accept={accept} disabled={disabled} type="file" onChange={handleChange} />
    </label>
  );
}

/** Gives defaults back. `of` is the id of the element that tells whose. */
export function ResetButton({ of, onClick }: { of?: string; onClick: () => void }) {
  return (
    <button
      aria-describedby={of}
      aria-label={text("reset")}
      className={styles.reset}
      title={text("reset")}
      type="button"
      onClick={onClick}
    >
      <img alt="" src={resetIcon} />
    </button>
  );
}
