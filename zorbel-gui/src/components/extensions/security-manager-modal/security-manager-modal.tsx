/*
 * Puts the body for one kind of prompt into a dialog with a button to deny and one to allow. It
 * holds no state: the caller passes the kind with its data and learns the answer through one of
 * two callbacks. Closing the dialog counts as a denial. Buttons are off unless the caller turns
 * them on, so a caller has to pass that flag at some point to get an answer.
 */
import type { ComponentType } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import { Modal } from "#widgets/dialogs/modal.tsx";
import textStyles from "#widgets/dialogs/text-body.module.css";
import type { SecurityPromptData, SecurityPromptType } from "../../../lib/security/prompts.ts";
import { promptBodies } from "./prompt-bodies.tsx";
import styles from "./security-manager-modal.module.css";

const messages = defineMessages({
  title: { id: "pq.securityManager.title", defaultMessage: "Extension Security", description: "Title of the dialog" },
  deny: { id: "pq.securityManager.deny", defaultMessage: "Deny", description: "Refuses what an extension wants" },
  allow: { id: "pq.securityManager.allow", defaultMessage: "Allow", description: "Allows what an extension wants" },
});

interface Props {
  data: SecurityPromptData[SecurityPromptType];
  /** Until then neither the buttons nor closing answer. */
  enableButtons?: boolean;
  type: SecurityPromptType;
  onAllowed: () => void;
  onDenied: () => void;
}

/** Asks whether an extension may do what it wants. */
export function SecurityManagerModal({ data, enableButtons = false, type, onAllowed, onDenied }: Props) {
  // The compiler can't see that kind and data belong together, hence the cast. The caller must
  // pass matching ones: Download without a name would only fail while rendering.
  const Body = promptBodies[type] as ComponentType<object>;
  return (
    <Modal
      className={styles.modalContent}
      contentLabel={useIntl().formatMessage(messages.title)}
      id="securitymanagermodal"
      overlayClassName={styles.modalOverlay}
      onRequestClose={() => enableButtons && onDenied()}
    >
      <div className={textStyles.body}>
        <Body {...data} />
        <div className={styles.buttons}>
          <AccentButton className={styles.deny} disabled={!enableButtons} onClick={onDenied}>
            <FormattedMessage {...messages.deny} />
          </AccentButton>
          <AccentButton className={styles.allow} disabled={!enableButtons} onClick={onAllowed}>
            <FormattedMessage {...messages.allow} />
          </AccentButton>
        </div>
      </div>
    </Modal>
  );
}
