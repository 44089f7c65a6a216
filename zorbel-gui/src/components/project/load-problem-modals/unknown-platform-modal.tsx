/*
 * Shows a dialog that names the foreign platform recorded in a project and holds the user there
 * briefly. The record is read from the editor's state and turned into one line of text by
 * describePlatform, which copes with malformed data. A timer started on mount unlocks closing, and
 * the button and the modal's own close request both pass through the same check before
 * onRequestClose is called.
 */
import { useEffect, useState } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import { Modal } from "#widgets/dialogs/modal.tsx";
import textStyles from "#widgets/dialogs/text-body.module.css";
import { useEditorState } from "../../../lib/store-hooks.ts";
import styles from "./load-problem-modal.module.css";

const messages = defineMessages({
  title: {
    id: "pq.unknownPlatform.title",
    defaultMessage: "Unknown Platform",
    description: "Title of the warning about a project made elsewhere",
  },
});

/** The warning must have been seen before it can be closed. */
const SHORTEST_LOOK = 1000;

/** The platform as people read it. Its record comes from the project file and may hold anything. */
export function describePlatform(platform: unknown): string {
  // Null and undefined become an empty object, since destructuring them would throw. Other
  // primitives, such as a number, simply yield no name or url.
  const { name, url } = (platform ?? {}) as { name?: unknown; url?: unknown };
  // Anything but a non-empty string counts as unknown, so a name of 42 or an object never reaches
  // the text.
  const [knownName, knownUrl] = [name, url].map((value) => (typeof value === "string" && value ? value : null));
  if (knownName && knownUrl) return `${knownName} (${knownUrl})`;
  // With name "Foo" and no url the result is "Foo"; with only a url it is the url; with neither it
  // is "(?)".
  return knownName ?? knownUrl ?? "(?)";
}

/** Warns of a project made for another platform. Its load goes on when the user has answered. */
export function UnknownPlatformModalContainer({ onRequestClose }: { onRequestClose: () => void }) {
  const { platform } = useEditorState((state) => state.zorbelGui.pq.platformMismatchDetails);
  const [canClose, setCanClose] = useState(false);
  // The empty dependency list starts the timer once per mount. The cleanup stops it from firing
  // after the dialog has gone.
  useEffect(() => {
    const timer = setTimeout(() => setCanClose(true), SHORTEST_LOOK);
    return () => clearTimeout(timer);
  }, []);

  const handleClose = () => {
    // The modal can ask to close in ways that the disabled button does not block, so the check is
    // repeated here. Early requests are dropped, not postponed.
    if (canClose) onRequestClose();
  };

  return (
    <Modal
      className={styles.modalContent}
      contentLabel={useIntl().formatMessage(messages.title)}
      id="unknownPlatformModal"
      onRequestClose={handleClose}
    >
      <div className={textStyles.body}>
        <p>
          <FormattedMessage
            defaultMessage="The project was made for a different platform:"
            description="The platform's name follows"
            id="pq.unknownPlatform.1"
          />
        </p>
        <div className={styles.platform}>
          <span dir="auto">{describePlatform(platform)}</span>
        </div>
        <p>
          <FormattedMessage
            defaultMessage="Compatibility with {APP_NAME} is not guaranteed. You can continue at your own risk, but we may not be able to help if you encounter any problems."
            description="What may happen to a project made elsewhere"
            id="pq.unknownPlatform.2"
          />
        </p>
        <AccentButton className={styles.button} disabled={!canClose} onClick={handleClose}>
          <FormattedMessage
            defaultMessage="I understand"
            description="Goes on loading a project made elsewhere"
            id="pq.unknownPlatform.continue"
          />
        </AccentButton>
      </div>
    </Modal>
  );
}
