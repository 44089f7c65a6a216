/*
 * Lets the user name an extension by address, by files or by pasted code, and tells or asks
 * whether it runs without the sandbox. The dialog holds no state of its own: each value comes in
 * through the props and each change goes out through a callback, so the owner decides what can be
 * loaded and does the loading. SourceField and SandboxNote get the same props and switch on the
 * type. Files dropped anywhere on the body switch to the file tab by themselves.
 */
import type { ChangeEvent, DragEvent, KeyboardEvent } from "react";
import { defineMessages, FormattedMessage, type MessageDescriptor, useIntl } from "react-intl";
import { trustedExtensionURLPrefixes } from "#distribution/trusted-sites.ts";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { Modal } from "#widgets/dialogs/modal.tsx";
import { Notice } from "#widgets/dialogs/notice.tsx";
import textStyles from "#widgets/dialogs/text-body.module.css";
import { Checkbox } from "#widgets/fields/checkbox.tsx";
import { isTrustedExtensionURL } from "../../../lib/security/unsandboxed.ts";
import { FileInput } from "../file-input/file-input.tsx";
import styles from "./custom-extension-modal.module.css";

const messages = defineMessages({
  title: {
    id: "pq.customExtensionModal.title",
    defaultMessage: "Load Custom Extension",
    description: "Title of the dialog",
  },
  unsandboxed: {
    id: "pq.customExtensionModal.unsandboxed",
    defaultMessage: "Run without sandbox",
    description: "Tick box",
  },
  unsandboxedWarning1: {
    id: "pq.customExtensionModal.unsandboxedWarning1",
    defaultMessage:
      "Loading extensions without the sandbox is dangerous and should not be enabled if you don't know what you're doing.",
    description: "Warning below the tick box",
  },
  unsandboxedWarning2: {
    id: "pq.customExtensionModal.unsandboxedWarning2",
    defaultMessage:
      "Unsandboxed extensions can corrupt your project, delete your settings, phish for passwords, and other bad things. The {APP_NAME} developers are not responsible for any resulting issues.",
    description: "Warning below the tick box",
  },
  trusted: {
    id: "pq.customExtensionModal.trusted",
    defaultMessage: "This extension will be loaded without the sandbox because it is from a trusted source.",
    description: "How the extension from the address will run",
  },
  untrusted: {
    id: "pq.customExtensionModal.untrusted",
    defaultMessage: "Extensions from untrusted URLs will always be loaded with the sandbox for security.",
    description: "How the extension from the address will run",
  },
  load: { id: "pq.customExtensionModal.load", defaultMessage: "Load", description: "Loads the extension" },
});

/**
 * Each value is a key of the table below, whose order is also the order of the tabs. A new kind
 * needs an entry there and a branch in SourceField, which otherwise treats it as an address.
 */
export type CustomExtensionType = "url" | "file" | "text";

/** The ways to name an extension: their tab, and the question above the field. */
const types: Record<CustomExtensionType, { tab: MessageDescriptor; prompt: MessageDescriptor }> = {
  url: {
    tab: { id: "pq.customExtensionModal.url", defaultMessage: "URL", description: "Tab" },
    prompt: {
      id: "pq.customExtensionModal.promptURL",
      defaultMessage: "Enter the extension's URL:",
      description: "Label of the field",
    },
  },
  file: {
    tab: { id: "pq.customExtensionModal.file", defaultMessage: "Files", description: "Tab" },
    prompt: {
      id: "pq.customExtensionModal.promptFile",
      defaultMessage: "Select or drop extension JavaScript files:",
      description: "Label of the field",
    },
  },
  text: {
    tab: { id: "pq.customExtensionModal.text", defaultMessage: "Text", description: "Tab" },
    prompt: {
      id: "pq.customExtensionModal.promptText",
      defaultMessage: "Paste the extension's JavaScript source code:",
      description: "Label of the field",
    },
  },
};

/**
 * Shown as the placeholder of the empty code field. It is never part of the text that gets loaded.
 */
const EXAMPLE = `class Extension {
  // ...
}
Zorbel.extensions.register(new Extension());`;

interface Props {
  /**
   * Decided by the owner. It guards both ways to load, the button and the Enter key in the address
   * field.
   */
  canLoadExtension: boolean;
  /**
   * Null while nothing is chosen. An empty array would count as a choice, both for holdsWork and
   * in the file button.
   */
  files: readonly File[] | null;
  text: string;
  type: CustomExtensionType;
  /**
   * Asked for files and text. For an address the tick box is not shown, and the note goes by the
   * address instead.
   */
  unsandboxed: boolean;
  url: string;
  onChangeFiles: (files: File[]) => void;
  onChangeText: (text: string) => void;
  onChangeType: (type: CustomExtensionType) => void;
  onChangeURL: (url: string) => void;
  onChangeUnsandboxed: (flag: boolean) => void;
  onClose: () => void;
  onLoadExtension: () => void;
}

/**
 * The files, text and address are separate props, so switching tabs here clears none of them. Any
 * one that is filled makes holdsWork true, even if its tab is not the open one.
 */
export function CustomExtensionModal(props: Props) {
  const { canLoadExtension, type, onChangeFiles, onChangeType, onClose, onLoadExtension } = props;
  const handleDragOver = (event: DragEvent) => {
    // The types are checked because a browser does not reveal the files themselves until the drop.
    // Dragged text is left alone, so it can still be dropped into a field.
    if (!event.dataTransfer.types.includes("Files")) return;
    // Without this the browser does not accept a drop here, and handleDrop would not be called for
    // files.
    event.preventDefault();
    event.dataTransfer.dropEffect = "copy";
  };
  const handleDrop = (event: DragEvent) => {
    const dropped = [...event.dataTransfer.files];
    // A drop without files, such as a piece of text, keeps the browser's own behaviour.
    if (dropped.length === 0) return;
    // Keeps the browser from opening the dropped file in place of the editor.
    event.preventDefault();
    // Files can be dropped while another tab is open, so the type has to change along with them.
    // Otherwise the new files would not be seen.
    onChangeType("file");
    onChangeFiles(dropped);
  };
  return (
    <Modal
      className={styles.modalContent}
      contentLabel={useIntl().formatMessage(messages.title)}
      holdsWork={Boolean(props.files || props.text || props.url)}
      id="customExtensionModal"
      onRequestClose={onClose}
    >
      <div className={textStyles.body} onDragOver={handleDragOver} onDrop={handleDrop}>
        <div className={styles.tabs} role="tablist">
          {Object.entries(types).map(([name, { tab }]) => (
            <button
              aria-selected={name === type}
              className={styles.tab}
              key={name}
              role="tab"
              type="button"
              onClick={() => onChangeType(name as CustomExtensionType)}
            >
              <FormattedMessage {...tab} />
            </button>
          ))}
        </div>
        <div id="extension-source">
          <FormattedMessage {...types[type].prompt} />
        </div>
        <SourceField {...props} />
        <SandboxNote {...props} />
        <AccentButton className={styles.load} disabled={!canLoadExtension} onClick={onLoadExtension}>
          <FormattedMessage {...messages.load} />
        </AccentButton>
      </div>
    </Modal>
  );
}

/**
 * Shows the one input that fits the type. Files are handled by FileInput, while text and address
 * are controlled fields whose value returns through the props after each change.
 */
function SourceField(props: Props) {
  const { canLoadExtension, files, text, type, url, onChangeFiles, onChangeText, onChangeURL, onLoadExtension } = props;
  // Bound to the address field alone, since Enter in the code field has to start a new line.
  const handleKeyDown = (event: KeyboardEvent) => {
    // While an input method is composing, Enter confirms the characters and must not load
    // anything. The last test is needed because a key press does not pass through the disabled
    // button.
    if (event.key !== "Enter" || event.nativeEvent.isComposing || !canLoadExtension) return;
    event.preventDefault();
    onLoadExtension();
  };
  if (type === "file") return <FileInput accept=".js" files={files} multiple onChange={onChangeFiles} />;
  // Shared by both text fields. The label is the question that CustomExtensionModal renders under
  // this id, so the two must change together. Switching between text and address mounts a
  // different element, so autoFocus takes effect again. Code and addresses read left to right in
  // any language.
  const field = { "aria-labelledby": "extension-source", autoFocus: true, dir: "ltr", spellCheck: false };
  if (type === "text") {
    return (
      <textarea
        {...field}
        className={classNames(textStyles.field, textStyles.code, styles.code)}
        placeholder={EXAMPLE}
        value={text}
        onChange={({ target }) => onChangeText(target.value)}
      />
    );
  }
  return (
    <input
      {...field}
      className={textStyles.field}
      placeholder={`${trustedExtensionURLPrefixes[0] ?? "https://"}...`}
      type="text"
      value={url}
      onChange={({ target }) => onChangeURL(target.value)}
      onKeyDown={handleKeyDown}
    />
  );
}

/** Addresses are trusted or not. What the user brings himself runs as he likes. */
function SandboxNote({ type, unsandboxed, url, onChangeUnsandboxed }: Props) {
  // Checked again on each render, so the note follows the address as it is typed. The unsandboxed
  // flag plays no part in this branch, even if it was ticked on another tab.
  if (type === "url") {
    return isTrustedExtensionURL(url) ? (
      <Notice tone="good">
        <FormattedMessage {...messages.trusted} />
      </Notice>
    ) : (
      <p>
        <FormattedMessage {...messages.untrusted} />
      </p>
    );
  }
  // Passes on the new state of the box. The tick and the warning change once the owner hands the
  // flag back.
  const handleChange = ({ target }: ChangeEvent<HTMLInputElement>) => onChangeUnsandboxed(target.checked);
  return (
    <>
      <label className={styles.choice}>
        <Checkbox checked={unsandboxed} onChange={handleChange} />
        <FormattedMessage {...messages.unsandboxed} />
      </label>
      {unsandboxed && (
        <Notice tone="danger">
          <p>
            <FormattedMessage {...messages.unsandboxedWarning1} />
          </p>
          <p>
            <FormattedMessage {...messages.unsandboxedWarning2} />
          </p>
        </Notice>
      )}
    </>
  );
}
