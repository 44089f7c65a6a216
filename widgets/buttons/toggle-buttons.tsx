/*
 * Draws one `button` element for each entry of a list and keeps no state of its own. A click only
 * calls the entry's `handleClick`; what looks pressed changes when the caller passes new
 * `isSelected` values. Several entries may be selected at once.
 */
import { classNames } from "../class-names.ts";
import type { ImageSource } from "../icons/icon.ts";
import { ThemedImage } from "../icons/themed-image.tsx";
import styles from "./toggle-buttons.module.css";

export interface ToggleButton {
  handleClick: () => void;
  icon: ImageSource;
  iconClassName?: string;
  isSelected?: boolean;
  /**
   * Serves as label, tooltip and React key, so it must be unique within the row.
   */
  title: string;
}

interface Props {
  buttons: ToggleButton[];
  className?: string;
  /**
   * Holds for the whole row; an entry cannot be disabled alone.
   */
  disabled?: boolean;
}

/** One joined row of image buttons, each pressed or not. */
export function ToggleButtons({ buttons, className, disabled = false }: Props) {
  return (
    <div className={classNames(styles.row, disabled && styles.disabled, className)}>
      {buttons.map(({ handleClick, icon, iconClassName, isSelected = false, title }) => (
        <button
          aria-label={title}
          aria-pressed={isSelected}
          className={styles.button}
          disabled={disabled}
          key={title}
          title={title}
          type="button"
          onClick={handleClick}
        >
          <ThemedImage aria-hidden className={iconClassName} draggable={false} muted={!isSelected} src={icon} />
        </button>
      ))}
    </div>
  );
}
