/*
 * Draws a dialog's header and content inside a DialogWindow and registers the dialog with the
 * page's history. Requests to close come by two ways: the header button, Escape and a click beside
 * the box call onRequestClose directly, while a step back goes through the frame that openFrame
 * keeps. None of them hides anything here; the dialog goes when its owner stops rendering it, and
 * unmounting then takes the frame off the stack.
 */
import { type ReactNode, useEffect, useLayoutEffect, useRef } from "react";
import { FormattedMessage } from "react-intl";
import { useAppearance } from "../appearance.ts";
import { Button } from "../buttons/button.tsx";
import { CloseButton, SIZE_LARGE } from "../buttons/close-button.tsx";
import { classNames } from "../class-names.ts";
import { backIcon, helpIcon } from "../icons/index.ts";
import { Box } from "../layout/box.tsx";
import { DialogWindow } from "./dialog-window.tsx";
import styles from "./modal.module.css";
import { openFrame } from "./open-frames.ts";

interface Props {
  children?: ReactNode;
  className?: string;
  /**
   * A string also becomes the dialog's aria-label; other nodes are only shown as the title.
   */
  contentLabel: ReactNode;
  /**
   * Also replaces the close button with a labelled back button.
   */
  fullScreen?: boolean;
  headerClassName?: string;
  headerImage?: string;
  /** See `DialogWindow`. */
  holdsWork?: boolean;
  /**
   * Names the history entry: "help" becomes "modal-help", which is used again if it is still the
   * current entry when the dialog opens.
   */
  id: string;
  overlayClassName?: string;
  /** Does not move up in low windows, as the others do. */
  steady?: boolean;
  onHelp?: () => void;
  onRequestClose?: () => void;
}

/** The frame of every dialog. Its owner renders it while the dialog is open. */
export function Modal(props: Props) {
  const { children, className, contentLabel, fullScreen, headerClassName, headerImage, id, overlayClassName } = props;
  const { holdsWork, steady, onHelp, onRequestClose } = props;
  const { isRtl } = useAppearance();
  const close = useRef(onRequestClose);
  // Runs after each render, so the frame calls the newest callback without being registered again.
  // With the callback as a dependency below, a lower dialog that is drawn anew would move to the
  // top of the stack and take the next step back.
  useLayoutEffect(() => {
    // With work held, a step back calls nothing and the frame enters the history again. Escape and
    // the header button still ask to close.
    close.current = holdsWork ? undefined : onRequestClose;
  });
  useEffect(() => openFrame(id, () => close.current?.()), [id]);

  return (
    <DialogWindow
      className={classNames(styles.modalContent, fullScreen && styles.fullScreen, steady && styles.steady, className)}
      holdsWork={holdsWork}
      label={typeof contentLabel === "string" ? contentLabel : undefined}
      overlayClassName={classNames(styles.modalOverlay, overlayClassName)}
      onRequestClose={onRequestClose}
    >
      <Box dir={isRtl ? "rtl" : "ltr"}>
        <div className={classNames(styles.header, headerClassName)}>
          {onHelp && (
            <div className={classNames(styles.headerItem, styles.headerItemHelp)}>
              <Button className={styles.helpButton} iconSrc={helpIcon} onClick={onHelp}>
                <FormattedMessage defaultMessage="Help" description="Help button of a dialog" id="gui.modal.help" />
              </Button>
            </div>
          )}
          <div className={classNames(styles.headerItem, styles.headerItemTitle)}>
            {headerImage && <img alt="" className={styles.headerImage} draggable={false} src={headerImage} />}
            {contentLabel}
          </div>
          <div className={classNames(styles.headerItem, styles.headerItemClose)}>
            {fullScreen ? (
              <Button className={styles.backButton} iconSrc={backIcon} onClick={() => onRequestClose?.()}>
                <FormattedMessage
                  defaultMessage="Back"
                  description="Back button of a dialog that fills the window"
                  id="gui.modal.back"
                />
              </Button>
            ) : (
              <CloseButton size={SIZE_LARGE} onClick={() => onRequestClose?.()} />
            )}
          </div>
        </div>
        {children}
      </Box>
    </DialogWindow>
  );
}
