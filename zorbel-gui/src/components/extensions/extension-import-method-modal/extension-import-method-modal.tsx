/*
 * Asks whether extensions are imported normally or as text, and shows how the import goes. The
 * dialog does no importing itself: its buttons call back to the owner, which reports through
 * loading, progressIndex and error. The same dialog serves one extension or a batch, with a
 * different question for each.
 */
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { Modal } from "#widgets/dialogs/modal.tsx";
import { Notice } from "#widgets/dialogs/notice.tsx";
import textStyles from "#widgets/dialogs/text-body.module.css";
import { Spinner } from "#widgets/progress/spinner.tsx";
import styles from "./extension-import-method-modal.module.css";

const messages = defineMessages({
  title: {
    id: "pq.extensionImportModal.title",
    defaultMessage: "Choose Import Method",
    description: "Title of the dialog",
  },
  normalImport: {
    id: "pq.extensionImportModal.normalImport",
    defaultMessage: "Normal Import",
    description: "Loads the extension from its address",
  },
  textImport: {
    id: "pq.extensionImportModal.textImport",
    defaultMessage: "Import as Text",
    description: "Puts the extension's code into the project",
  },
  cancel: { id: "pq.extensionImportModal.cancel", defaultMessage: "Cancel", description: "Closes the dialog" },
});

interface Props {
  /**
   * Chooses the question that names the count. It is independent of itemCount, so a batch may hold
   * a single extension.
   */
  batchMode: boolean;
  /**
   * Shown as it is, without translation. Null hides the notice, whereas an empty string would show
   * an empty one.
   */
  error: string | null;
  itemCount: number;
  /**
   * Disables the three buttons, so no second import can be started from them. It does not say
   * which import runs, which is why both import buttons turn into spinners.
   */
  loading: boolean;
  /**
   * Counted from 1, with 0 for a batch that has not reported yet. Of five extensions, 0 and 1 both
   * read "1 / 5", and 3 reads "3 / 5". The line appears only while a batch of two or more is
   * loading.
   */
  progressIndex: number;
  onClose: () => void;
  onNormalImport: () => void;
  onTextImport: () => void;
}

/** Asks how an extension, or a batch of them, comes into the project. */
export function ExtensionImportMethodModal(props: Props) {
  const { batchMode, error, itemCount, loading, progressIndex, onClose, onNormalImport, onTextImport } = props;
  // Used twice, as the label of the dialog and as the visible heading, so both read the same.
  const title = useIntl().formatMessage(messages.title);
  return (
    <Modal className={styles.modalContent} contentLabel={title} id="extensionImportModal" onRequestClose={onClose}>
      <div className={classNames(textStyles.body, styles.body)}>
        <h2>{title}</h2>
        <p>
          {batchMode ? (
            <FormattedMessage
              defaultMessage="How would you like to import these {count} extensions?"
              description="Question above the buttons"
              id="pq.extensionImportModal.batchDescription"
              values={{ count: itemCount }}
            />
          ) : (
            <FormattedMessage
              defaultMessage="How would you like to import this extension?"
              description="Question above the buttons"
              id="pq.extensionImportModal.description"
            />
          )}
        </p>
        {loading && batchMode && itemCount > 1 && (
          <p role="status">
            <FormattedMessage
              defaultMessage="Importing {current} / {total}"
              description="Progress of a batch"
              id="pq.extensionImportModal.progress"
              values={{ current: progressIndex || 1, total: itemCount }}
            />
          </p>
        )}
        {error !== null && <Notice tone="danger">{error}</Notice>}
        <div className={styles.buttons}>
          <AccentButton className={styles.normal} disabled={loading} onClick={onNormalImport}>
            {loading ? <Spinner small /> : <FormattedMessage {...messages.normalImport} />}
          </AccentButton>
          <AccentButton disabled={loading} onClick={onTextImport}>
            {loading ? <Spinner small /> : <FormattedMessage {...messages.textImport} />}
          </AccentButton>
          <AccentButton className={styles.cancel} disabled={loading} onClick={onClose}>
            <FormattedMessage {...messages.cancel} />
          </AccentButton>
        </div>
      </div>
    </Modal>
  );
}
