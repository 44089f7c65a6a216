/*
 * Draws a delete picture in two nested `div` elements. The outer one carries the role, the label
 * and the click, so a press beside the inner, visible part counts too if it still hits the outer
 * one.
 */
import type { MouseEventHandler } from "react";
import { useIntl } from "react-intl";
import { classNames } from "../class-names.ts";
import { deleteIcon } from "../icons/index.ts";
import styles from "./delete-button.module.css";
import { buttonLabels } from "./labels.ts";

interface Props {
  className?: string;
  /**
   * 0 puts the button into the tab order; -1 takes it out, and clicks still work.
   */
  tabIndex?: number;
  onClick: MouseEventHandler<HTMLDivElement>;
}

/** The small round button at the corner of a selected tile. */
export function DeleteButton({ className, tabIndex = 0, onClick }: Props) {
  return (
    <div
      aria-label={useIntl().formatMessage(buttonLabels.delete)}
      className={classNames(styles.deleteButton, className)}
      role="button"
      tabIndex={tabIndex}
      onClick={onClick}
    >
      <div className={styles.deleteButtonVisible}>
        <img alt="" className={styles.deleteIcon} draggable={false} src={deleteIcon} />
      </div>
    </div>
  );
}
