import { useState } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { classNames } from "#widgets/class-names.ts";
import { isBlockAttachment } from "../attachments/kinds.ts";
import { labelWorkspaceAttachment } from "../attachments/label-attachment.ts";
import type { ChatAttachment } from "../chat/types.ts";
import { msg } from "../texts.ts";
import { kindText } from "./kind-text.ts";
import styles from "./message-attachments.module.css";

interface Props {
  attachments: readonly ChatAttachment[];
  onOpenAttachment: (attachment: ChatAttachment) => void;
  vm?: VirtualMachine | null;
}

/** What went along with a message that was sent. */
export function MessageAttachments({ attachments, onOpenAttachment, vm }: Props) {
  const [unfoldedId, setUnfoldedId] = useState<string | null>(null);
  if (!attachments.length) return null;
  return (
    <ul className={styles.messageAttachments}>
      {attachments.map((attachment) => {
        const { id, image, meta, preview } = attachment;
        const isOfBlocks = isBlockAttachment(attachment);
        const isUnfolded = isOfBlocks && id === unfoldedId;
        const label = labelWorkspaceAttachment(attachment, vm);
        return (
          <li
            className={classNames(
              styles.attachment,
              isOfBlocks && styles.blockAttachment,
              meta?.hasFailed && styles.failedAttachment,
            )}
            key={id}
          >
            <div className={styles.row}>
              <button
                className={styles.mainButton}
                title={label}
                type="button"
                onClick={() => onOpenAttachment(attachment)}
              >
                {image ? (
                  <img alt="" className={styles.picture} src={image} />
                ) : (
                  <span className={styles.badge}>{kindText(attachment)}</span>
                )}
                <span className={styles.name}>{label}</span>
              </button>
              {isOfBlocks && preview && (
                <button
                  aria-expanded={isUnfolded}
                  className={styles.expandButton}
                  type="button"
                  onClick={() => setUnfoldedId(isUnfolded ? null : id)}
                >
                  {msg(isUnfolded ? "attachment.collapse" : "attachment.expand")}
                </button>
              )}
            </div>
            {isUnfolded && <pre className={styles.preview}>{preview}</pre>}
          </li>
        );
      })}
    </ul>
  );
}
