/*
 * Lets the username be edited in a draft that reaches the store only on OK. The browser checks the
 * draft against a pattern at each change, and the result decides whether OK and the Enter key
 * work. A refusal by the cloud server starts the dialog as invalid and adds a notice with a link
 * to reset. Both OK and reset store a name, clear the mark of refusal and close the dialog, while
 * cancelling only closes it.
 */
import { type ChangeEvent, type KeyboardEvent, useState } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { Modal } from "#widgets/dialogs/modal.tsx";
import promptStyles from "#widgets/dialogs/prompt.module.css";
import { PromptButtons } from "#widgets/dialogs/prompt-buttons.tsx";
import { isDesktop } from "../../../lib/is-desktop.ts";
import { useEditorState, useEditorStore } from "../../../lib/store-hooks.ts";
import { closeUsernameModal } from "../../../reducers/modals.ts";
import { setUsername, setUsernameInvalid } from "../../../reducers/pq.ts";
import styles from "./username-modal.module.css";

const messages = defineMessages({
  title: { id: "pq.usernameModal.title", defaultMessage: "Change Username", description: "Title of the dialog" },
});

/** Letters, digits, underscore and hyphen; none at all is allowed too. */
const PATTERN = "[A-Za-z0-9_\\-]*";
/** The same for people. The browser adds it to what it says of other names. */
const PATTERN_HINT = "A-Z a-z 0-9 _ -";
/**
 * Given to the field as maxLength, so the browser stops further typing instead of reporting an
 * error.
 */
const LONGEST_NAME = 20;

/** In a browser a number keeps the names of different people apart. */
function newUsername(): string {
  // The number runs from 0 to 10000, both included, and is padded to four digits: 42 gives
  // "player0042", while 10000 gives five digits, "player10000". These names fit the pattern and
  // the greatest length, so a reset needs no check.
  return isDesktop() ? "player" : `player${String(Math.round(Math.random() * 10000)).padStart(4, "0")}`;
}

/** Changes the name that running projects, cloud variables and other people see. */
export function UsernameModalContainer() {
  const { dispatch } = useEditorStore();
  const { username, usernameInvalid } = useEditorState((state) => state.zorbelGui.pq);
  // Takes the stored name as its starting value only. A later change in the store does not
  // overwrite what is being typed.
  const [value, setValue] = useState(username);
  // A name that the cloud server has refused must be changed first.
  const [valueValid, setValueValid] = useState(!usernameInvalid);

  const handleCancel = () => dispatch(closeUsernameModal());
  // Stores a name and clears the mark of refusal with it. The mark belongs to the old name; left
  // standing, it would have the next opening of the dialog demand a change again.
  const choose = (name: string) => {
    dispatch(setUsername(name));
    dispatch(setUsernameInvalid(false));
  };
  // Checks nothing itself. Its callers have to make sure that the draft is valid: the button by
  // being disabled, the Enter key by its own condition.
  const handleOk = () => {
    choose(value);
    handleCancel();
  };
  // Ignores the draft and its validity, so it works even while OK is disabled. In a browser it
  // draws a new number each time instead of returning to an earlier name.
  const handleReset = () => {
    handleCancel();
    choose(newUsername());
  };
  const handleChange = ({ target }: ChangeEvent<HTMLInputElement>) => {
    setValue(target.value);
    // Tests the field against the pattern and, if it fails, also makes the browser show its
    // message, with the title as a hint. After a refusal, the first edit that fits is what frees
    // OK.
    setValueValid(target.reportValidity());
  };
  const handleKeyDown = (event: KeyboardEvent) => {
    // While an input method is composing, Enter confirms the composed text and must not close the
    // dialog. The validity is tested here because a disabled button does not hold back the key.
    if (event.key === "Enter" && !event.nativeEvent.isComposing && valueValid) handleOk();
  };

  return (
    <Modal
      className={styles.modalContent}
      contentLabel={useIntl().formatMessage(messages.title)}
      id="usernameModal"
      onRequestClose={handleCancel}
    >
      <div className={classNames(styles.body, promptStyles.body)}>
        {usernameInvalid && <MustChangeNotice onReset={handleReset} />}
        {isDesktop() && (
          <p id="new-username">
            <FormattedMessage
              defaultMessage="New username:"
              description="Label of the field"
              id="pq.usernameModal.new"
            />
          </p>
        )}
        <input
          aria-labelledby="new-username"
          autoFocus
          className={promptStyles.variableNameTextInput}
          maxLength={LONGEST_NAME}
          pattern={PATTERN}
          spellCheck={false}
          title={PATTERN_HINT}
          value={value}
          onChange={handleChange}
          onFocus={(event) => event.target.select()}
          onKeyDown={handleKeyDown}
        />
        {!isDesktop() && <BrowserHelp />}
        <PromptButtons isOkDisabled={!valueValid} onCancel={handleCancel} onOk={handleOk}>
          <button type="button" onClick={handleReset}>
            <FormattedMessage
              defaultMessage="Reset"
              description="Goes back to the first username"
              id="pq.usernameModal.reset"
            />
          </button>
        </PromptButtons>
      </div>
    </Modal>
  );
}

/**
 * Shown as long as the store marks the name as refused, so typing a valid draft does not remove
 * it. Its link runs the same reset as the button at the bottom.
 */
function MustChangeNotice({ onReset }: { onReset: () => void }) {
  return (
    <p className={styles.mustChange}>
      <FormattedMessage
        defaultMessage="Sorry, the cloud variable server thinks your username may be unsafe. Please change it to something else or {resetIt}."
        description="The server has refused the name"
        id="pq.usernameModal.mustChange"
        values={{
          resetIt: (
            <button className={styles.resetIt} type="button" onClick={onReset}>
              <FormattedMessage
                defaultMessage="reset it (recommended)"
                description="Link inside the notice"
                id="pq.usernameModal.mustChange.resetIt"
              />
            </button>
          ),
        }}
      />
    </p>
  );
}

/**
 * Shown only outside the desktop app, since its first paragraph is about the browser's storage.
 */
function BrowserHelp() {
  return (
    <>
      <p>
        <FormattedMessage
          defaultMessage="This value will be stored in your browser's storage. It may be logged when you interact with projects that contain cloud variables."
          description="What happens to the name"
          id="pq.usernameModal.help"
        />
      </p>
      <p>
        <FormattedMessage
          defaultMessage="Values that do not correspond to a valid Zorbel account will typically be rejected by the cloud variable server. We recommend leaving it as-is or changing it to your Zorbel username."
          description="Which names work"
          id="pq.usernameModal.help2"
        />
      </p>
    </>
  );
}
