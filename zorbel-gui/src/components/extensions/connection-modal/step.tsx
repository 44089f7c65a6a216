/*
 * Lays out one page of the connection dialog: the activity on top, and below it texts, progress
 * dots and a row of buttons. Step places what its caller hands in, and StepText, StepButton and
 * HelpStep are the pieces callers fill it with. Nothing here keeps state, so which page shows and
 * what a click does is up to the caller.
 */
import type { ReactNode } from "react";
import { FormattedMessage, type MessageDescriptor } from "react-intl";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import styles from "./connection-modal.module.css";

interface DotsProps {
  /** Which of the steps this is, from 0. */
  counter?: number;
  error?: boolean;
  success?: boolean;
}

/**
 * Valid counters run from 0 to 2. A counter of 3, or none, leaves the three dots inactive.
 */
const TOTAL = 3;

/** How far the connection has come. */
function StepDots({ counter, error, success }: DotsProps) {
  // An error wins over success here and in look below, so the holder and its dots agree when both
  // flags are set.
  const holder = error ? styles.dotsHolderError : success && styles.dotsHolderSuccess;
  // Error and success colour the three dots alike and ignore the counter. Otherwise a counter of 1
  // gives inactive, active, inactive.
  const look = (index: number) => {
    if (error) return styles.errorDot;
    if (success) return styles.successDot;
    return index === counter ? styles.activeStepDot : styles.inactiveStepDot;
  };
  return (
    <div className={styles.dotsRow}>
      <div className={classNames(styles.dotsHolder, holder)}>
        {Array.from({ length: TOTAL }, (_, index) => (
          <div className={classNames(styles.dot, look(index))} key={index} />
        ))}
      </div>
    </div>
  );
}

interface StepProps {
  /** What happens, in a picture or a list. */
  activity: ReactNode;
  /** The last row. */
  buttons?: ReactNode;
  /** Texts between both. */
  children?: ReactNode;
  /**
   * Leaving this out drops the row of dots, while an empty object still draws three inactive ones.
   */
  dots?: DotsProps;
  hasCornerButtons?: boolean;
}

/** A page of the dialog. */
export function Step({ activity, buttons, children, dots, hasCornerButtons }: StepProps) {
  // The children get no wrapper, so each must bring its own spacing, as StepText does. The dots
  // and buttons are wrapped here, and a false value for buttons, which callers get from a
  // condition, leaves out the whole row.
  return (
    <div className={styles.body}>
      <div className={styles.activityArea}>{activity}</div>
      <div className={styles.bottomArea}>
        {children}
        {dots && (
          <div className={styles.bottomAreaItem}>
            <StepDots {...dots} />
          </div>
        )}
        {buttons && (
          <div
            className={classNames(styles.bottomAreaItem, styles.buttonRow, hasCornerButtons && styles.cornerButtons)}
          >
            {buttons}
          </div>
        )}
      </div>
    </div>
  );
}

/** A text between the activity and the buttons. */
export const StepText = ({ children }: { children: ReactNode }) => (
  <div className={classNames(styles.bottomAreaItem, styles.balanced)} role="status">
    {children}
  </div>
);

interface ButtonProps {
  className?: string;
  disabled?: boolean;
  icon?: string;
  /** Before the text, not behind it. */
  isIconFirst?: boolean;
  /** Points against the direction of reading. */
  isBackIcon?: boolean;
  text: MessageDescriptor;
  onClick?: () => void;
}

export function StepButton({ className, disabled, icon, isBackIcon, isIconFirst, text, onClick }: ButtonProps) {
  // The alt text is empty because the button's text already names it. The image is built once and
  // placed on one side of the text by isIconFirst, which also picks the margin class.
  const image = icon && (
    <img
      alt=""
      className={classNames(
        isIconFirst ? styles.buttonIconLeft : styles.buttonIconRight,
        isBackIcon && styles.buttonIconBack,
      )}
      draggable={false}
      src={icon}
    />
  );
  return (
    <AccentButton
      className={classNames(styles.connectionButton, className)}
      disabled={disabled}
      small
      onClick={onClick}
    >
      {isIconFirst && image}
      <FormattedMessage {...text} />
      {!isIconFirst && image}
    </AccentButton>
  );
}

interface HelpStepProps {
  children: ReactNode;
  image: ReactNode;
  /** Missing on one that stands alone. */
  number?: number;
}

/** An instruction. */
export const HelpStep = ({ children, image, number }: HelpStepProps) => (
  <div className={styles.zorbelLinkHelpStep}>
    {number !== undefined && <div className={styles.helpStepNumber}>{number}</div>}
    {image}
    <div>{children}</div>
  </div>
);
