/*
 * Shows a message in a dialog with one button to go on and one to cancel. It keeps no state and
 * does not close itself: both answers go to the callbacks, and whoever renders it has to take it
 * away. Closing the dialog in another way counts as cancelling.
 */
import type { MessageDescriptor } from "react-intl";
import { useAppearance } from "#widgets/appearance.ts";
import { DialogWindow } from "#widgets/dialogs/dialog-window.tsx";
import { GitButton } from "./controls.tsx";
import styles from "./git-modal.module.css";
import { messages } from "./messages.ts";

interface Props {
  /**
   * Switches off both buttons, but closing the dialog still calls `onCancel`.
   */
  busy: boolean;
  /** By default something is deleted for good. */
  confirm?: MessageDescriptor;
  /**
   * The first line also names the dialog: "Delete it?\nThis is final." is announced as "Delete
   * it?".
   */
  message: string;
  onCancel: () => void;
  onConfirm: () => void;
}

/** Asks before something happens that the user may not want. */
export function ConfirmBox({ busy, confirm, message, onCancel, onConfirm }: Props) {
  const { isRtl } = useAppearance();
  return (
    <DialogWindow
      className={styles.confirmBox}
      label={message.split("\n")[0]}
      overlayClassName={styles.confirmOverlay}
      onRequestClose={onCancel}
    >
      <p className={styles.confirmMessage} dir={isRtl ? "rtl" : "ltr"}>
        {message}
      </p>
      <div className={styles.endRow} dir={isRtl ? "rtl" : "ltr"}>
        <GitButton disabled={busy} label={messages.cancel} onClick={onCancel} />
        <GitButton
          disabled={busy}
          kind={confirm ? "primary" : "danger"}
          label={confirm ?? messages.confirmDelete}
          onClick={onConfirm}
        />
      </div>
    </DialogWindow>
  );
}
