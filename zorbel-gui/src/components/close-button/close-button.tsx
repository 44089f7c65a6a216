/*
 * Draws a cross or a back arrow that passes clicks to its owner, with size and colour chosen
 * through CSS classes.
 */
import type { MouseEventHandler } from "react";
import { classNames } from "../class-names.ts";
import { backIcon, closeIcon, closeIconOrange } from "../icons/index.ts";
import styles from "./close-button.module.css";

interface Props {
  buttonType?: "back" | "close";
  className?: string;
  color?: "neutral" | "green" | "orange";
  size?: "small" | "large";
  onClick: MouseEventHandler<HTMLDivElement>;
}

export function CloseButton({ buttonType = "close", className, color = "neutral", size = "large", onClick }: Props) {
  // Orange styles the button itself as well as the cross and its image file. Green reaches just
  // the cross, through a class, and neutral adds no class. The back arrow is the same picture for
  // all three.
  const orange = color === "orange" && styles.orange;
  return (
    <div
      aria-label="Close"
      className={classNames(styles.closeButton, className, styles[size], orange)}
      role="button"
      tabIndex={0}
      onClick={onClick}
    >
      {buttonType === "back" ? (
        <img alt="" className={styles.backIcon} draggable={false} src={backIcon} />
      ) : (
        <img
          alt=""
          className={classNames(styles.closeIcon, color !== "neutral" && styles[color])}
          draggable={false}
          src={color === "orange" ? closeIconOrange : closeIcon}
        />
      )}
    </div>
  );
}
