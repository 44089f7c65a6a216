import { classNames } from "#widgets/class-names.ts";
import type { ImageSource } from "#widgets/icons/icon.ts";
import { ThemedImage } from "#widgets/icons/themed-image.tsx";
import styles from "./labeled-icon-button.module.css";
import { PaintButton, type PaintButtonProps } from "./paint-button.tsx";

interface Props extends PaintButtonProps {
  title: string;
  imgSrc: ImageSource;
  imgAlt?: string;
  /** Leaves the caption to the tooltip: in some languages it is too long. */
  hideLabel?: boolean;
  gray?: boolean;
}

/** An icon with its caption below it. */
export const LabeledIconButton = ({ className, gray, hideLabel, imgAlt, imgSrc, title, ...attributes }: Props) => (
  <PaintButton
    {...attributes}
    className={classNames(styles.modEditField, className)}
    // Also where a caption is meant to be: add-ons may leave the icon alone.
    title={title}
  >
    <ThemedImage
      alt={imgAlt}
      className={classNames(styles.editFieldIcon, gray && styles.gray)}
      draggable={false}
      src={imgSrc}
    />
    {!hideLabel && <span className={styles.editFieldTitle}>{title}</span>}
  </PaintButton>
);
