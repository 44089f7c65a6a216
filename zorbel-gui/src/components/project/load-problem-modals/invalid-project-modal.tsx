/*
 * Tells people why a project did not load and leads them to the restore points. The error is taken
 * from the store and turned into a report text, shown in a read-only field for copying. A known
 * message also gets a translated sentence above it. If the report contains "validationError" and
 * the product has an address for reports, a link to that address is added.
 */
import { defineMessages, FormattedMessage, type MessageDescriptor, useIntl } from "react-intl";
import { addresses } from "#distribution/product.ts";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { Modal } from "#widgets/dialogs/modal.tsx";
import textStyles from "#widgets/dialogs/text-body.module.css";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { closeInvalidProjectModal, openRestorePointModal } from "../../../reducers/modals.ts";
import styles from "./load-problem-modal.module.css";

/**
 * The title needs a descriptor of its own because `contentLabel` gets a plain string; the other
 * texts are rendered as elements.
 */
const messages = defineMessages({
  title: {
    id: "pq.invalidProject.title",
    defaultMessage: "Error",
    description: "Title of the dialog about a project that did not load",
  },
});

/**
 * Shared by the entries below through the shorthand property.
 */
const description = "Why a project did not load";
/** What the runtime says of files that people open by mistake, or that a broken disk has left. */
const reasons: readonly MessageDescriptor[] = [
  { id: "pq.invalidProject.empty", defaultMessage: "This file is empty.", description },
  { id: "pq.invalidProject.damaged", defaultMessage: "This file is damaged.", description },
  { id: "pq.invalidProject.noProject", defaultMessage: "This file holds no project.", description },
  {
    id: "pq.invalidProject.oldest",
    defaultMessage:
      "This file is in the oldest project format (.zb), which cannot be opened here. Save it in a newer format first, with the program that made it.",
    description,
  },
];

/** The error with all that a report about it should hold. */
export function formatProjectError(error: unknown): string {
  // An error can be anything that was thrown. Null and undefined are replaced by an empty object,
  // since they cannot be destructured; a string simply has no stack or cause. So "text" gives
  // "text", an empty line, "---", another empty line, then the address and the browser.
  const { cause, stack } = (error ?? {}) as Partial<Error>;
  return [
    String(error),
    ...(stack ? ["", "Stack:", stack] : []),
    ...(cause ? ["", `Cause: ${cause}`] : []),
    "",
    "---",
    "",
    `URL: ${location.href}`,
    `User-Agent: ${navigator.userAgent}`,
  ].join("\n");
}

/** Shows why a project did not load, and the way to the restore points. */
export function InvalidProjectModal() {
  const { dispatch } = useEditorStore();
  const error = useEditorState((state) => state.zorbelGui.pq.projectError);
  // Serves both as the field's content and as the text searched for "validationError", so the word
  // is found in the message, stack or cause alike.
  const errorText = formatProjectError(error);
  // Matched by the exact English wording, whatever language is shown. Rewording a `defaultMessage`
  // without the error it stands for breaks the match, and then just the raw report appears. Null
  // and plain strings have no message and match nothing.
  const reason = reasons.find(({ defaultMessage }) => defaultMessage === (error as Error | null)?.message);
  return (
    <Modal
      className={styles.modalContent}
      contentLabel={useIntl().formatMessage(messages.title)}
      id="invalidProjectModal"
      onRequestClose={() => dispatch(closeInvalidProjectModal())}
    >
      <div className={textStyles.body}>
        <p id="project-error">
          <FormattedMessage
            defaultMessage="Could not load project:"
            description="The error follows"
            id="pq.invalidProject.error"
          />{" "}
          {reason && (
            <strong>
              <FormattedMessage {...reason} />
            </strong>
          )}
        </p>
        <textarea
          aria-labelledby="project-error"
          autoComplete="off"
          className={classNames(textStyles.field, textStyles.code, styles.error)}
          dir="ltr"
          readOnly
          spellCheck={false}
          value={errorText}
        />
        {addresses.problemReport && errorText.includes("validationError") && (
          <p>
            <FormattedMessage
              defaultMessage="This error often means that a small part of the project has been corrupted, but that it is otherwise valid. This can be easy to fix, so please {reportIt}."
              description="Asks for a report"
              id="pq.invalidProject.validationError"
              values={{
                reportIt: (
                  <a href={addresses.problemReport} rel="noreferrer" target="_blank">
                    <FormattedMessage
                      defaultMessage="report it"
                      description="Link to the form for reports"
                      id="pq.invalidProject.reportIt"
                    />
                  </a>
                ),
              }}
            />
          </p>
        )}
        <p>
          <FormattedMessage
            defaultMessage="You may be able to recover an older version of the project from automatic restore points or other backups."
            description="What to do about a project that did not load"
            id="pq.invalidProject.options"
          />
        </p>
        <AccentButton
          className={styles.button}
          onClick={() => {
            // The same action as closing by hand, sent first so that this dialog does not stay
            // open along with the next one.
            dispatch(closeInvalidProjectModal());
            dispatch(openRestorePointModal());
          }}
        >
          <FormattedMessage
            defaultMessage="View Restore Points"
            description="Opens the restore point dialog"
            id="pq.invalidProject.restorePoints"
          />
        </AccentButton>
      </div>
    </Modal>
  );
}
