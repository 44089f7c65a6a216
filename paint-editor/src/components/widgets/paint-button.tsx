import type { ComponentPropsWithRef } from "react";
import { classNames } from "#widgets/class-names.ts";
import styles from "./button.module.css";

export interface PaintButtonProps extends ComponentPropsWithRef<"span"> {
  onClick(event: React.MouseEvent): void;
  disabled?: boolean;
  /** Looks held down: the current choice among several. */
  highlighted?: boolean;
}

/** What every button of the paint editor is made of. */
export function PaintButton({ className, disabled, highlighted, onClick, ...attributes }: PaintButtonProps) {
  return (
    <span
      {...attributes}
      aria-disabled={disabled || undefined}
      className={classNames(
        styles.button,
        className,
        disabled && styles.modDisabled,
        highlighted && styles.highlighted,
      )}
      onClick={disabled ? undefined : onClick}
      role="button"
      tabIndex={disabled ? undefined : 0}
    />
  );
}
