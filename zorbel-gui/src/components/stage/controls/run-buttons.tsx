/*
 * Provides the green flag and the stop button as images that act as buttons. Each adds its own
 * style and icon, and both leave clicks and focus to one shared component.
 */
import type { ImgHTMLAttributes, MouseEvent, MouseEventHandler } from "react";
import { classNames } from "#widgets/class-names.ts";
import greenFlagStyles from "./green-flag.module.css";
import { greenFlagIcon, stopIcon } from "./icons.ts";
import stopAllStyles from "./stop-all.module.css";

interface Props {
  /** Scripts are running. */
  active?: boolean;
  className?: string;
  onClick: MouseEventHandler;
  title?: string;
}

/**
 * The right click goes to the same handler, which has to tell the two apart by `event.type`.
 */
export function GreenFlag({ active = false, className, onClick, title = "Go" }: Props) {
  return (
    <RunButton
      className={classNames(greenFlagStyles.greenFlag, active && greenFlagStyles.isActive, className)}
      src={greenFlagIcon}
      title={title}
      onClick={onClick}
      onContextMenu={onClick}
    />
  );
}

export function StopAll({ active = false, className, onClick, title = "Stop" }: Props) {
  return (
    <RunButton
      className={classNames(stopAllStyles.stopAll, active && stopAllStyles.isActive, className)}
      src={stopIcon}
      title={title}
      onClick={onClick}
    />
  );
}

/**
 * Takes `onClick` out of the attributes to wrap it; the others, `onContextMenu` among them, reach
 * the image as they are. So a right click does not pass through the blur below.
 */
function RunButton({ onClick, ...attributes }: ImgHTMLAttributes<HTMLImageElement>) {
  const handleClick = (event: MouseEvent<HTMLImageElement>) => {
    onClick?.(event);
    // Also when it was pressed by key: the next keys are meant for the project.
    event.currentTarget.blur();
  };
  // `alt` stands after the spread attributes and so always repeats the title.
  return (
    <img {...attributes} alt={attributes.title} draggable={false} role="button" tabIndex={0} onClick={handleClick} />
  );
}
