/*
 * Shows a dialog in which an extension is looked up by its id, then described, and loaded in a
 * chosen version. All data comes from the caller, and typing, looking up, choosing and confirming
 * go back to it through callbacks. The lookup has to come first, because confirming stays disabled
 * until the metadata holds a version with an asset address. While loading, the field, the lookup
 * and both buttons at the bottom are disabled. The details and the confirm button find the version
 * through the same function, so they agree on which one is meant.
 */
import { type KeyboardEvent, useEffect, useRef } from "react";
import { defineMessages, FormattedMessage, useIntl } from "react-intl";
import { addresses } from "#distribution/product.ts";
import { AccentButton } from "#widgets/buttons/accent-button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { Modal } from "#widgets/dialogs/modal.tsx";
import { Notice } from "#widgets/dialogs/notice.tsx";
import { PromptButtons } from "#widgets/dialogs/prompt-buttons.tsx";
import textStyles from "#widgets/dialogs/text-body.module.css";
import { Spinner } from "#widgets/progress/spinner.tsx";
import { fixedText } from "../../../lib/fixed-text.ts";
import { toText, type VantleExtensionMetadata } from "../../../lib/libraries/extensions/vantle.ts";
import styles from "./vantle-extension-modal.module.css";

const messages = defineMessages({
  title: { id: "pq.vantleExtensionModal.title", defaultMessage: "加载Vantle扩展", description: "Title of the dialog" },
  prompt: {
    id: "pq.vantleExtensionModal.prompt",
    defaultMessage: "输入Vantle扩展ID：",
    description: "Label of the field",
  },
  lookup: { id: "pq.vantleExtensionModal.lookup", defaultMessage: "查询", description: "Finds the extension" },
  version: { id: "pq.vantleExtensionModal.version", defaultMessage: "版本：", description: "Before the versions" },
  latest: { id: "pq.vantleExtensionModal.latest", defaultMessage: "最新", description: "Marks the latest version" },
  cancel: { id: "pq.vantleExtensionModal.cancel", defaultMessage: "取消", description: "Closes the dialog" },
  confirm: { id: "pq.vantleExtensionModal.confirm", defaultMessage: "确认", description: "Loads the extension" },
});

interface Props {
  /**
   * Null stands for no error; an empty string would still draw an empty notice.
   */
  error: string | null;
  extensionId: string;
  loading: boolean;
  /**
   * Null as long as there is nothing to describe, which hides the details and keeps confirming
   * disabled.
   */
  metadata: VantleExtensionMetadata | null;
  /**
   * A position in the versions of the metadata, whose first entry is taken as the latest. If
   * nothing stands at this position, selectedVersion falls back to the first: 3 with two versions
   * gives entry 0.
   */
  selectedVersionIndex: number;
  onChangeExtensionId: (id: string) => void;
  onChangeVersion: (index: number) => void;
  onClose: () => void;
  onConfirm: () => void;
  onLookup: () => void;
}

/** Finds one extension of Vantle by its id, and lets the user choose a version. */
export function VantleExtensionModal(props: Props) {
  const { error, extensionId, loading, metadata, onClose, onLookup } = props;
  const title = useIntl().formatMessage(messages.title);
  // Guards the button and the Enter key alike, so no second lookup starts during the first. The
  // blanks are cut for this test only; the caller holds the id as it was typed.
  const canLookUp = !loading && extensionId.trim() !== "";
  const field = useRef<HTMLInputElement>(null);
  // It loses the focus while an extension is looked up.
  useEffect(() => {
    // Runs after the first rendering too, so the field has the focus when the dialog opens.
    // Effects run after the page is updated, so when loading ends the field is already enabled and
    // can take the focus.
    if (!loading) field.current?.focus();
  }, [loading]);
  const handleKeyDown = (event: KeyboardEvent) => {
    // While text is composed with an input method, Enter accepts the suggested characters and must
    // not start a lookup with a half-written id.
    if (event.key !== "Enter" || event.nativeEvent.isComposing || !canLookUp) return;
    event.preventDefault();
    onLookup();
  };
  return (
    <Modal className={styles.modalContent} contentLabel={title} id="vantleExtensionModal" onRequestClose={onClose}>
      <div className={classNames(textStyles.body, styles.body)}>
        <h2>{title}</h2>
        {addresses.vantle && (
          <p>
            <FormattedMessage
              defaultMessage="从Vantle加载扩展，可从 {address} 获取。"
              description="Where the extensions are listed"
              id="pq.vantleExtensionModal.description"
              values={{ address: `${addresses.vantle.site}extensions` }}
            />
          </p>
        )}
        <p id="vantle-extension-id">
          <FormattedMessage {...messages.prompt} />
        </p>
        <div className={styles.lookup}>
          <input
            aria-labelledby="vantle-extension-id"
            className={textStyles.field}
            disabled={loading}
            placeholder={fixedText("输入扩展ID")}
            ref={field}
            value={extensionId}
            onChange={({ target }) => props.onChangeExtensionId(target.value)}
            onKeyDown={handleKeyDown}
          />
          <AccentButton disabled={!canLookUp} onClick={onLookup}>
            {loading ? <Spinner small /> : <FormattedMessage {...messages.lookup} />}
          </AccentButton>
        </div>
        {error !== null && <Notice tone="danger">{error}</Notice>}
        {metadata && <ExtensionInfo {...props} metadata={metadata} />}
        <PromptButtons
          cancelText={messages.cancel}
          isCancelDisabled={loading}
          isOkDisabled={loading || !selectedVersion(props)?.assetUri}
          okText={messages.confirm}
          onCancel={onClose}
          onOk={props.onConfirm}
        />
      </div>
    </Modal>
  );
}

/** The chosen version, else the latest. */
export const selectedVersion = ({ metadata, selectedVersionIndex }: Pick<Props, "metadata" | "selectedVersionIndex">) =>
  metadata?.versions[selectedVersionIndex] ?? metadata?.versions[0];

/**
 * Gets metadata that can't be null, which the dialog ensures by rendering this only when there is
 * some. The texts have fallbacks for gaps: the name gives way to the id, the publisher's nickname
 * to the publisher's id and then to "Unknown", and a second version without a text appears as
 * "#2". The select reports its value as a string, so it is turned into a number, with 0 for
 * anything that isn't one.
 */
function ExtensionInfo(props: Props & { metadata: VantleExtensionMetadata }) {
  const { metadata, selectedVersionIndex, onChangeVersion } = props;
  const { cover, description, eid, name, publisher, publisherId, versions } = metadata;
  const latest = useIntl().formatMessage(messages.latest);
  // Empty when the chosen version has no address, and then the line for it is left out.
  const asset = toText(selectedVersion(props)?.assetUri);
  return (
    <div className={styles.info}>
      <header>
        {cover && <img alt="" className={styles.cover} draggable={false} src={cover} />}
        <div>
          <b>{toText(name) || toText(eid)}</b>
          <div className={styles.publisher}>
            <FormattedMessage
              defaultMessage="发布者：{publisher}"
              description="Who offers the extension"
              id="pq.vantleExtensionModal.publisher"
              values={{ publisher: toText(publisher?.nickname) || toText(publisherId) || "Unknown" }}
            />
          </div>
        </div>
      </header>
      {toText(description) && <p>{toText(description)}</p>}
      <label>
        <FormattedMessage {...messages.version} />{" "}
        <select value={selectedVersionIndex} onChange={({ target }) => onChangeVersion(Number(target.value) || 0)}>
          {versions.map((each, index) => (
            <option key={index} value={index}>
              {toText(each?.version) || `#${index + 1}`}
              {index === 0 && ` (${latest})`}
            </option>
          ))}
        </select>
      </label>
      {asset && (
        <div className={styles.asset}>
          <FormattedMessage
            defaultMessage="资源：{asset}"
            description="Address of the extension's script"
            id="pq.vantleExtensionModal.asset"
            values={{ asset }}
          />
        </div>
      )}
    </div>
  );
}
