/*
 * Draws an image and a caption in one `div` that acts as a button. Unlike `Button`, it passes no
 * further attributes on.
 */
import type { MouseEventHandler, ReactNode } from "react";
import { classNames } from "../class-names.ts";
import type { ImageSource } from "../icons/icon.ts";
import { ThemedImage } from "../icons/themed-image.tsx";
import styles from "./icon-button.module.css";

interface Props {
  className?: string;
  /**
   * A `div` would still take focus and clicks, so this removes both `tabIndex` and the handler,
   * and `aria-disabled` tells assistive technology.
   */
  disabled?: boolean;
  img: ImageSource;
  title: ReactNode;
  onClick: MouseEventHandler<HTMLDivElement>;
}

/** An icon with its caption below it. */
export function IconButton({ className, disabled, img, title, onClick }: Props) {
  return (
    <div
      aria-disabled={disabled || undefined}
      className={classNames(styles.container, className)}
      role="button"
      tabIndex={disabled ? undefined : 0}
      onClick={disabled ? undefined : onClick}
    >
      <ThemedImage draggable={false} src={img} />
      <div className={styles.title}>{title}</div>
    </div>
  );
}
