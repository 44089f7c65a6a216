/*
 * Shows a dialog of extensions and passes the user's choice on. The list holds what the given
 * machine has built in, and one special entry that has a callback of its own. A click closes the
 * dialog first, then loads the extension, and last reports a category to select; what follows is
 * up to the owner of the callbacks.
 */
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import type { VirtualMachine } from "#runtime/vm.ts";
import styles from "../components/extension-chooser/extension-chooser.module.css";
import { Modal } from "../components/modal/modal.tsx";
import { extensionLibraryContent, type LibraryMessage } from "../lib/libraries/extensions/index.ts";

const messages = defineMessages({
  title: {
    id: "gui.extensionLibrary.chooseAnExtension",
    defaultMessage: "Choose an Extension",
    description: "Title of the extension library",
  },
});

/** Stands in the list though it loads nothing. */
const PROCEDURE_RETURNS = "procedures_enable_return";

interface Props {
  vm: VirtualMachine;
  onCategorySelected: (extensionId: string) => void;
  onEnableProcedureReturns: () => void;
  onRequestClose: () => void;
}

/** Adds the blocks of an extension that comes with the editor. */
export function ExtensionLibrary({ vm, onCategorySelected, onEnableProcedureReturns, onRequestClose }: Props) {
  const { extensionManager } = vm;
  // The special entry is compared by its id first, so the manager is not asked about it.
  const items = extensionLibraryContent.filter(
    ({ extensionId }) => extensionId === PROCEDURE_RETURNS || extensionManager.isBuiltinExtension(extensionId),
  );
  const choose = (extensionId: string) => {
    onRequestClose();
    if (extensionId === PROCEDURE_RETURNS) {
      onEnableProcedureReturns();
      // The category differs from the chosen id here, while an extension is reported under its own
      // id below.
      onCategorySelected("myBlocks");
      return;
    }
    try {
      // When loading throws, the next line is skipped, so no category is selected for blocks that
      // did not arrive. The dialog is closed by then, hence the alert.
      extensionManager.loadExtensionIdSync(extensionId);
      onCategorySelected(extensionId);
    } catch (error) {
      alert((error as Error).message);
    }
  };
  return (
    <Modal
      className={styles.modalContent}
      contentLabel={useIntl().formatMessage(messages.title)}
      id="extensionLibrary"
      onRequestClose={onRequestClose}
    >
      <div className={styles.body}>
        {items.map(({ description, extensionId, iconURL, name }) => (
          <button className={styles.item} key={extensionId} type="button" onClick={() => choose(extensionId)}>
            <img alt="" className={styles.picture} draggable={false} src={iconURL} />
            <span className={styles.description}>
              <span className={styles.name}>
                <LibraryText text={name} />
              </span>
              <LibraryText text={description} />
            </span>
          </button>
        ))}
      </div>
    </Modal>
  );
}

/**
 * A plain string appears as it stands, while a message goes through the translations of the
 * surrounding provider.
 */
function LibraryText({ text }: { text: string | LibraryMessage }) {
  return typeof text === "string" ? text : <FormattedMessage {...text} />;
}
