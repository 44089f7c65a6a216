import closeIcon from "lucide-static/icons/x.svg?raw";
import { useEffect, useRef, useState } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { classNames } from "#widgets/class-names.ts";
import { isBlockAttachment } from "../attachments/kinds.ts";
import { labelWorkspaceAttachment } from "../attachments/label-attachment.ts";
import type { ChatAttachment } from "../chat/types.ts";
import { Icon } from "../icon.tsx";
import { onFirstClick } from "../on-first-click.ts";
import { msg } from "../texts.ts";
import { kindText } from "./kind-text.ts";
import styles from "./pending-attachments.module.css";

interface Props {
  attachments: readonly ChatAttachment[];
  vm?: VirtualMachine | null;
  onOpenBlocks: (attachment: ChatAttachment) => void;
  onPreview: (attachment: ChatAttachment) => void;
  onRemove: (attachment: ChatAttachment) => void;
}

/** What goes along with the next message. */
export function PendingAttachments({ attachments, vm, onOpenBlocks, onPreview, onRemove }: Props) {
  const [unfoldedId, setUnfoldedId] = useState<string | null>(null);
  const row = useRef<HTMLUListElement>(null);
  const count = useRef(attachments.length);
  useEffect(() => {
    // What has just come stands at the end, where it may be out of sight. A file that could not be read counts most.
    const fresh = attachments.slice(count.current);
    const failed = fresh.findIndex(({ meta }) => meta?.hasFailed);
    const place = count.current + (failed < 0 ? fresh.length - 1 : failed);
    if (fresh.length) row.current?.children[place]?.scrollIntoView({ block: "nearest" });
    count.current = attachments.length;
  }, [attachments]);
  if (!attachments.length) return null;
  return (
    <ul className={styles.chips} ref={row}>
      {attachments.map((attachment) => {
        const { id, image, meta, preview } = attachment;
        const isOfBlocks = isBlockAttachment(attachment);
        const isUnfolded = isOfBlocks && id === unfoldedId;
        const label = labelWorkspaceAttachment(attachment, vm);
        return (
          <li
            className={classNames(styles.chip, isOfBlocks && styles.blockChip, !!meta?.hasFailed && styles.failedChip)}
            key={id}
          >
            <div className={styles.row}>
              <button
                className={styles.mainButton}
                title={label}
                type="button"
                onClick={() => (isOfBlocks ? onOpenBlocks : onPreview)(attachment)}
              >
                {image ? (
                  <img alt="" className={styles.picture} src={image} />
                ) : (
                  <span className={styles.badge}>{kindText(attachment)}</span>
                )}
                <span className={styles.name}>{label}</span>
                {!!meta?.hasFailed && <span className={styles.failure}>{preview}</span>}
              </button>
              {isOfBlocks && preview && (
                <button
                  aria-expanded={isUnfolded}
                  className={styles.smallButton}
                  type="button"
                  onClick={() => setUnfoldedId(isUnfolded ? null : id)}
                >
                  {msg(isUnfolded ? "attachment.collapse" : "attachment.expand")}
                </button>
              )}
              <button
                aria-label={msg("attachment.remove")}
                className={styles.smallButton}
                title={msg("attachment.remove")}
                type="button"
                onClick={onFirstClick(() => onRemove(attachment))}
              >
                <Icon className={styles.removeIcon} drawing={closeIcon} />
              </button>
            </div>
            {isUnfolded && <pre className={styles.preview}>{preview}</pre>}
          </li>
        );
      })}
    </ul>
  );
}
