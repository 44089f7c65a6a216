/*
 * Turns a tool's message, icon and state into a PaintButton, and holds no state itself.
 */
import { type MessageDescriptor, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { PaintButton } from "../widgets/paint-button.tsx";
import styles from "./tool-select-base.module.css";

interface Props {
  imgDescriptor: MessageDescriptor;
  imgSrc: string;
  isSelected: boolean;
  /** The letter that chooses the tool. */
  keybinding?: string;
  /**
   * Runs on the click, once the press is released, because it is handed on as `onClick`.
   */
  onMouseDown(): void;
}

/** The button of a tool. */
export function ToolSelectBase({ imgDescriptor, imgSrc, isSelected, keybinding, onMouseDown }: Props) {
  // Used for the tooltip and the image's `alt`; with the key "b", only the tooltip becomes "Brush
  // (B)".
  const label = useIntl().formatMessage(imgDescriptor);
  return (
    <PaintButton
      aria-pressed={isSelected}
      className={classNames(styles.modToolSelect, isSelected && styles.isSelected)}
      onClick={onMouseDown}
      title={keybinding ? `${label} (${keybinding.toUpperCase()})` : label}
    >
      <img alt={label} className={styles.toolSelectIcon} draggable={false} src={imgSrc} />
    </PaintButton>
  );
}
