import type { ReactNode } from "react";
import { FormattedMessage, type MessageDescriptor } from "react-intl";
import styles from "./prompt.module.css";

const messages = {
  cancel: { id: "gui.prompt.cancel", defaultMessage: "Cancel", description: "Closes a question" },
  ok: { id: "gui.prompt.ok", defaultMessage: "OK", description: "Confirms a question" },
} satisfies Record<string, MessageDescriptor>;

interface Props {
  cancelText?: MessageDescriptor;
  /** Further buttons, before the usual ones. */
  children?: ReactNode;
  isCancelDisabled?: boolean;
  isOkDisabled?: boolean;
  okText?: MessageDescriptor;
  /** Without it there is nothing to give up. */
  onCancel?: () => void;
  onOk: () => void;
}

/** The last row of a dialog that is confirmed or given up. */
export function PromptButtons(props: Props) {
  const { cancelText = messages.cancel, children, isCancelDisabled, isOkDisabled } = props;
  const { okText = messages.ok, onCancel, onOk } = props;
  return (
    <div className={styles.buttonRow}>
      {children}
      {onCancel && (
        <button disabled={isCancelDisabled} type="button" onClick={onCancel}>
          <FormattedMessage {...cancelText} />
        </button>
      )}
      <button className={styles.okButton} disabled={isOkDisabled} type="button" onClick={onOk}>
        <FormattedMessage {...okText} />
      </button>
    </div>
  );
}
