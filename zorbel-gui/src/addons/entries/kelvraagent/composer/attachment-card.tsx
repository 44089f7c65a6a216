/*
 * Draws one attachment as a list item: a main button with a picture or a kind badge before the
 * name, then a fold button for blocks that have a preview, then the caller's own buttons. It keeps
 * no state. The caller says through isUnfolded whether the text is showing and learns of clicks
 * through onFold and onOpen. Since the root is a list item, the caller has to put a list around
 * it.
 */
import type { ReactNode } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { classNames } from "#widgets/class-names.ts";
import { isBlockAttachment } from "../attachments/kinds.ts";
import { labelWorkspaceAttachment } from "../attachments/label-attachment.ts";
import type { ChatAttachment } from "../chat/types.ts";
import { msg } from "../texts.ts";
import { kindText } from "./kind-text.ts";

interface Props {
  attachment: ChatAttachment;
  /**
   * Without effect on a file, whose text does not appear in the card.
   */
  isUnfolded: boolean;
  /** What was sent and what is still to go look different. */
  styles: Readonly<Record<string, string>>;
  vm?: VirtualMachine | null;
  /**
   * Gets the state that is wanted next, not the present one: a click on an unfolded card passes
   * false.
   */
  onFold: (isUnfolded: boolean) => void;
  onOpen: (attachment: ChatAttachment) => void;
  /** Stands behind the name, in the same button. */
  note?: ReactNode;
  /** Buttons behind the others. */
  children?: ReactNode;
}

/** A file or some blocks by name; the text of blocks can be unfolded. */
export function AttachmentCard({ attachment, children, isUnfolded, note, styles, vm, onFold, onOpen }: Props) {
  // A picture takes the place of the kind badge. Its alt text is empty because the name follows in
  // the same button.
  const { image, meta, preview } = attachment;
  const isOfBlocks = isBlockAttachment(attachment);
  const label = labelWorkspaceAttachment(attachment, vm);
  return (
    <li className={classNames(styles.card, isOfBlocks && styles.blockCard, !!meta?.hasFailed && styles.failedCard)}>
      <div className={styles.row}>
        <button className={styles.mainButton} title={label} type="button" onClick={() => onOpen(attachment)}>
          {image ? (
            <img alt="" className={styles.picture} src={image} />
          ) : (
            <span className={styles.badge}>{kindText(attachment)}</span>
          )}
          <span className={styles.name}>{label}</span>
          {note}
        </button>
        {isOfBlocks && preview && (
          <button
            aria-expanded={isUnfolded}
            className={styles.foldButton}
            type="button"
            onClick={() => onFold(!isUnfolded)}
          >
            {msg(isUnfolded ? "attachment.collapse" : "attachment.expand")}
          </button>
        )}
        {children}
      </div>
      {isOfBlocks && isUnfolded && <pre className={styles.preview}>{preview}</pre>}
    </li>
  );
}
