/*
 * Shows a spinner while a part loads, or a message with buttons once loading has failed. It keeps
 * no state: the loaded area and dialog derive `hasFailed` from the error of `useLoaded` and hand
 * in its `retry`. Retrying clears that error, so they take the notice away until the new attempt
 * proves slow or fails too.
 */
import { FormattedMessage, type MessageDescriptor } from "react-intl";
import { PromptButtons } from "../dialogs/prompt-buttons.tsx";
import { Spinner } from "../progress/spinner.tsx";
import styles from "./on-demand.module.css";

/**
 * `satisfies` checks the descriptors yet keeps `close` and `retry` as known keys.
 */
const messages = {
  close: { id: "pq.onDemand.close", defaultMessage: "Close", description: "Closes a dialog that did not load" },
  retry: { id: "pq.onDemand.retry", defaultMessage: "Try Again", description: "Loads a part of the editor again" },
} satisfies Record<string, MessageDescriptor>;

interface Props {
  hasFailed: boolean;
  /** Areas have none: the user goes elsewhere. */
  onClose?: () => void;
  onRetry: () => void;
}

/** Stands where a part of the editor will be, or says that it could not be loaded. */
export function LoadNotice({ hasFailed, onClose, onRetry }: Props) {
  return (
    <div className={styles.notice} role="status">
      {hasFailed ? (
        <>
          <p>
            <FormattedMessage
              defaultMessage="This part of the editor could not be loaded. Your project is not affected."
              description="A dialog or tab did not load"
              id="pq.onDemand.failed"
            />
          </p>
          <PromptButtons cancelText={messages.close} okText={messages.retry} onCancel={onClose} onOk={onRetry} />
        </>
      ) : (
        <Spinner level="primary" large />
      )}
    </div>
  );
}
