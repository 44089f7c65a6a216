/*
 * Draws a cross or a back arrow in a `div` that acts as a button and passes its click on to
 * `onClick`. The pictures have an empty `alt`, so the translated `aria-label` alone names the
 * button, whichever picture it shows.
 */
import type { MouseEventHandler } from "react";
import { useIntl } from "react-intl";
import { classNames } from "../class-names.ts";
import { backIcon, closeIcon, closeIconOrange } from "../icons/index.ts";
import styles from "./close-button.module.css";
import { buttonLabels } from "./labels.ts";

export const COLOR_NEUTRAL = "neutral";
export const COLOR_GREEN = "green";
export const COLOR_ORANGE = "orange";
/**
 * Both sizes are also keys into `styles`: a value that is changed here without its class in the
 * CSS module loses its styling.
 */
export const SIZE_SMALL = "small";
export const SIZE_LARGE = "large";

interface Props {
  buttonType?: "back" | "close";
  className?: string;
  color?: typeof COLOR_NEUTRAL | typeof COLOR_GREEN | typeof COLOR_ORANGE;
  size?: typeof SIZE_SMALL | typeof SIZE_LARGE;
  onClick: MouseEventHandler<HTMLDivElement>;
}

export function CloseButton({
  buttonType = "close",
  className,
  color = COLOR_NEUTRAL,
  size = SIZE_LARGE,
  onClick,
}: Props) {
  // Its half transparent grey suits every green, so a green one looks like a neutral one.
  const orange = color === COLOR_ORANGE && styles.orange;
  // For "orange" the cross changes twice, by its class and by its picture, and the `div` gets the
  // class too. The back arrow keeps its one picture in every colour.
  return (
    <div
      aria-label={useIntl().formatMessage(buttonLabels.close)}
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
          className={classNames(styles.closeIcon, orange)}
          draggable={false}
          src={color === COLOR_ORANGE ? closeIconOrange : closeIcon}
        />
      )}
    </div>
  );
}
