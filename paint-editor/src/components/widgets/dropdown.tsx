/*
 * Anchors a popover to a button and leaves the open state to the caller, who changes `isOpen` in
 * answer to both callbacks. The ARIA attributes do more than describe the button:
 * PaintEditorContainer's `handlePress` matches them to leave a press on an open menu's button
 * alone.
 */
import type { ReactNode } from "react";
import { classNames } from "#widgets/class-names.ts";
import { ThemedImage } from "#widgets/icons/themed-image.tsx";
import { editIcons } from "../../icons/edit-icons.ts";
import styles from "./dropdown.module.css";
import { PaintPopover } from "./paint-popover.tsx";

interface Props {
  className?: string;
  children: ReactNode;
  fadeTime: number;
  isOpen: boolean;
  popoverContent: ReactNode;
  /** A click on the button. */
  onToggle(): void;
  /**
   * Handed to the popover as it is; nothing here closes the menu by itself.
   */
  onOuterAction(event: Event): void;
}

/** A button with a menu below it. */
export const Dropdown = ({ className, children, fadeTime, isOpen, popoverContent, onToggle, onOuterAction }: Props) => (
  <PaintPopover body={popoverContent} fadeTime={fadeTime} hasTip={false} isOpen={isOpen} onOuterAction={onOuterAction}>
    <div
      aria-expanded={isOpen}
      aria-haspopup="menu"
      className={classNames(styles.dropdown, className, isOpen && styles.modOpen)}
      onClick={onToggle}
      role="button"
      tabIndex={0}
    >
      {children}
      <ThemedImage
        className={classNames(styles.dropdownIcon, isOpen && styles.modCaretUp)}
        draggable={false}
        src={editIcons.caret}
      />
    </div>
  </PaintPopover>
);
