/*
 * Draws the button for sharing a project, with text and style that follow `isShared`; the click is
 * left to the caller.
 */
import { FormattedMessage } from "react-intl";
import { Button } from "#widgets/buttons/button.tsx";
import { classNames } from "#widgets/class-names.ts";
import styles from "./share-button.module.css";

interface Props {
  className?: string;
  /**
   * Left out, it reads as not shared. The button stays clickable in both states.
   */
  isShared?: boolean;
  onClick?: () => void;
}

export function ShareButton({ className, isShared, onClick }: Props) {
  return (
    <Button
      className={classNames(className, styles.shareButton, isShared && styles.shareButtonIsShared)}
      onClick={onClick}
    >
      {isShared ? (
        <FormattedMessage defaultMessage="Shared" description="Everybody sees it" id="gui.menuBar.isShared" />
      ) : (
        <FormattedMessage defaultMessage="Share" description="Shows it to everybody" id="gui.menuBar.share" />
      )}
    </Button>
  );
}
