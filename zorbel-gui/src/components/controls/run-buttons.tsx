/*
 * Draws two images that act as buttons, one to go and one to stop. Neither keeps state: the caller
 * says through active whether it is highlighted, and handles the clicks.
 */
import type { MouseEventHandler } from "react";
import { classNames } from "../class-names.ts";
import greenFlagStyles from "./green-flag.module.css";
import { greenFlagIcon, stopIcon } from "./icons.ts";
import stopAllStyles from "./stop-all.module.css";

interface Props {
  /** Scripts are running. */
  active?: boolean;
  className?: string;
  /**
   * For the flag this also receives contextmenu events, so a handler that cares must look at the
   * event type.
   */
  onClick: MouseEventHandler;
  title?: string;
}

export function GreenFlag({ active = false, className, onClick, title = "Go" }: Props) {
  return (
    <img
      alt={title}
      className={classNames(greenFlagStyles.greenFlag, active && greenFlagStyles.isActive, className)}
      draggable={false}
      role="button"
      src={greenFlagIcon}
      title={title}
      onClick={onClick}
      onContextMenu={onClick}
    />
  );
}

/**
 * Unlike the flag, it leaves a right click to the browser.
 */
export function StopAll({ active = false, className, onClick, title = "Stop" }: Props) {
  return (
    <img
      alt={title}
      className={classNames(stopAllStyles.stopAll, active && stopAllStyles.isActive, className)}
      draggable={false}
      role="button"
      src={stopIcon}
      title={title}
      onClick={onClick}
    />
  );
}
