/*
 * Lists the attachments of a sent message as cards and remembers which one is unfolded. Opening
 * one is left to the caller, while folding is handled here.
 */
import { useState } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { ChatAttachment } from "../chat/types.ts";
import { AttachmentCard } from "./attachment-card.tsx";
import styles from "./message-attachments.module.css";

interface Props {
  attachments: readonly ChatAttachment[];
  onOpenAttachment: (attachment: ChatAttachment) => void;
  vm?: VirtualMachine | null;
}

/**
 * The card looks classes up by its own names, so this module's are mapped to them. They stand
 * after the spread in order to win over equal names.
 */
const cardStyles = {
  ...styles,
  card: styles.attachment,
  blockCard: styles.blockAttachment,
  failedCard: styles.failedAttachment,
  foldButton: styles.expandButton,
};

/** What went along with a message that was sent. */
export function MessageAttachments({ attachments, onOpenAttachment, vm }: Props) {
  // A single id, so unfolding one card folds the one before it.
  const [unfoldedId, setUnfoldedId] = useState<string | null>(null);
  // Stands after the hook, since React needs the same hooks to be called at each render, even when
  // the list is empty.
  if (!attachments.length) return null;
  return (
    <ul className={styles.messageAttachments}>
      {attachments.map((attachment) => (
        <AttachmentCard
          attachment={attachment}
          isUnfolded={attachment.id === unfoldedId}
          key={attachment.id}
          styles={cardStyles}
          vm={vm}
          onFold={(isUnfolded) => setUnfoldedId(isUnfolded ? attachment.id : null)}
          onOpen={onOpenAttachment}
        />
      ))}
    </ul>
  );
}
