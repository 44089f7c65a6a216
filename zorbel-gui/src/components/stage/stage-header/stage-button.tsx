/*
 * Wraps the shared button and a themed picture into the look of the stage header. The caller
 * supplies picture, text and click handler, and holds the pressed state itself.
 */
import type { MouseEventHandler } from "react";
import { Button } from "#widgets/buttons/button.tsx";
import { classNames } from "#widgets/class-names.ts";
import type { ImageSource } from "#widgets/icons/index.ts";
import { ThemedImage } from "#widgets/icons/themed-image.tsx";
import styles from "./stage-header.module.css";

interface Props {
  /** Says what the picture means. */
  alt: string;
  className?: string;
  icon: ImageSource;
  onClick: MouseEventHandler;
  /** Only for buttons that stay pressed. */
  pressed?: boolean;
  /**
   * Falls back to `alt` when left out.
   */
  title?: string;
}

/** A square button beside the run controls. */
export function StageButton({ alt, className, icon, onClick, pressed, title = alt }: Props) {
  // `pressed` has three cases: true adds the toggled style, false mutes the picture, and undefined
  // does neither, so ordinary buttons must leave it out rather than pass false.
  return (
    <Button
      aria-pressed={pressed}
      className={classNames(styles.stageButton, pressed && styles.stageButtonToggled, className)}
      title={title}
      onClick={onClick}
    >
      <ThemedImage
        alt={alt}
        className={styles.stageButtonIcon}
        draggable={false}
        muted={pressed === false}
        src={icon}
      />
    </Button>
  );
}
