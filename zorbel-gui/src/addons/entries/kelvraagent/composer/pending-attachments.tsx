/*
 * Shows the files that will go along with the next message as a row of cards, or nothing while
 * there are none. The parent owns the list: removing, opening and previewing go back to it through
 * callbacks, and this component keeps just which card is unfolded and how many cards it saw last.
 * After each change of the list an effect compares the new length with that count and scrolls a
 * newcomer into view.
 */
import closeIcon from "lucide-static/icons/x.svg?raw";
import { useEffect, useRef, useState } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { isBlockAttachment } from "../attachments/kinds.ts";
import type { ChatAttachment } from "../chat/types.ts";
import { Icon } from "../icon.tsx";
import { onFirstClick } from "../on-first-click.ts";
import { msg } from "../texts.ts";
import { AttachmentCard } from "./attachment-card.tsx";
import styles from "./pending-attachments.module.css";

interface Props {
  attachments: readonly ChatAttachment[];
  vm?: VirtualMachine | null;
  onOpenBlocks: (attachment: ChatAttachment) => void;
  onPreview: (attachment: ChatAttachment) => void;
  onRemove: (attachment: ChatAttachment) => void;
}

/**
 * The card looks up its classes by these names. The spread comes first, so that the five names
 * below it win over equal ones in the module.
 */
const cardStyles = {
  ...styles,
  card: styles.chip,
  blockCard: styles.blockChip,
  failedCard: styles.failedChip,
  foldButton: styles.smallButton,
};

/** What goes along with the next message. */
export function PendingAttachments({ attachments, vm, onOpenBlocks, onPreview, onRemove }: Props) {
  // One id for the whole row, so unfolding a card folds the one before.
  const [unfoldedId, setUnfoldedId] = useState<string | null>(null);
  const row = useRef<HTMLUListElement>(null);
  // It starts at the current length, so files already there when the row first appears cause no
  // scrolling.
  const count = useRef(attachments.length);
  useEffect(() => {
    // What has just come stands at the end, where it may be out of sight. A file that could not be read counts most.
    const fresh = attachments.slice(count.current);
    const failed = fresh.findIndex(({ meta }) => meta?.hasFailed);
    // The index in `fresh` becomes one in the whole list. With 2 cards before and 3 new ones, a
    // failure in the second new one gives 2 + 1 = 3; without a failure it is 2 + 2 = 4, the last.
    const place = count.current + (failed < 0 ? fresh.length - 1 : failed);
    // After a removal `fresh` is empty and nothing moves. The lookup by index needs one list
    // element for each attachment, in the same order.
    if (fresh.length) row.current?.children[place]?.scrollIntoView({ block: "nearest" });
    count.current = attachments.length;
  }, [attachments]);
  // This has to stay below the hooks, which React must meet in the same order on every render.
  if (!attachments.length) return null;
  return (
    <ul className={styles.chips} ref={row}>
      {attachments.map((attachment) => (
        <AttachmentCard
          attachment={attachment}
          isUnfolded={attachment.id === unfoldedId}
          key={attachment.id}
          note={!!attachment.meta?.hasFailed && <span className={styles.failure}>{attachment.preview}</span>}
          styles={cardStyles}
          vm={vm}
          onFold={(isUnfolded) => setUnfoldedId(isUnfolded ? attachment.id : null)}
          onOpen={isBlockAttachment(attachment) ? onOpenBlocks : onPreview}
        >
          <button
            aria-label={msg("attachment.remove")}
            className={styles.smallButton}
            title={msg("attachment.remove")}
            type="button"
            onClick={onFirstClick(() => onRemove(attachment))}
          >
            <Icon className={styles.removeIcon} drawing={closeIcon} />
          </button>
        </AttachmentCard>
      ))}
    </ul>
  );
}
