/*
 * Draws a `span` that acts as a button, with an optional themed image before its content. A `span`
 * knows no disabled state, so `disabled` becomes a missing tab stop, `aria-disabled` and a dropped
 * click handler. Enter and Space reach it through `pressByKey`, while `watchButtons` is active.
 */
import type { HTMLAttributes } from "react";
import { classNames } from "../class-names.ts";
import type { ImageSource } from "../icons/icon.ts";
import { ThemedImage } from "../icons/themed-image.tsx";
import styles from "./button.module.css";

interface Props extends HTMLAttributes<HTMLSpanElement> {
  disabled?: boolean;
  iconClassName?: string;
  iconSrc?: ImageSource;
  iconHeight?: number;
  iconWidth?: number;
}

/** The outlined button of menu bar, stage header and dialog headers. */
export function Button(props: Props) {
  // The remaining `attributes` are spread after `role` and `tabIndex`, so a caller can replace
  // these two, but before `aria-disabled` and `className`, which a caller cannot override.
  const { children, className, disabled, iconClassName, iconSrc, iconHeight, iconWidth, onClick, ...attributes } =
    props;
  return (
    <span
      role="button"
      tabIndex={disabled ? undefined : 0}
      {...attributes}
      aria-disabled={disabled || undefined}
      className={classNames(styles.outlinedButton, className)}
      onClick={disabled ? undefined : onClick}
    >
      {iconSrc && (
        <ThemedImage
          className={classNames(iconClassName, styles.icon)}
          draggable={false}
          height={iconHeight}
          src={iconSrc}
          width={iconWidth}
        />
      )}
      <div className={styles.content}>{children}</div>
    </span>
  );
}
