/*
 * Draws one message of the user: its actions, then a bubble with the text and the attachments,
 * each left out when empty. It holds no state; reverting and opening attachments go to the
 * handlers of the parent.
 */
import revertIcon from "lucide-static/icons/undo-2.svg?raw";
import { memo } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { classNames } from "#widgets/class-names.ts";
import type { ChatAttachment, ChatMessage } from "../chat/types.ts";
import { MessageAttachments } from "../composer/message-attachments.tsx";
import { PlainText } from "../long-text/plain-text.tsx";
import { msg } from "../texts.ts";
import { Action, Actions } from "./actions.tsx";
import styles from "./message-row.module.css";

interface Props {
  message: ChatMessage;
  canRevert: boolean;
  isEntering: boolean;
  /**
   * Called with the whole message, not its id. Since memo compares props by identity, a handler
   * made anew on each render of the parent would make this row render again too.
   */
  onRevert: (message: ChatMessage) => void;
  onOpenAttachment: (attachment: ChatAttachment) => void;
  vm?: VirtualMachine | null;
}

/** What the user wrote. */
export const UserMessage = memo(({ canRevert, isEntering, message, onOpenAttachment, onRevert, vm }: Props) => {
  // Missing attachments become an empty list, so the length can be read below without a check.
  const { attachments = [], content } = message;
  return (
    <div className={classNames(styles.user, isEntering && styles.entering)}>
      <Actions copied={content}>
        {canRevert && (
          <Action drawing={revertIcon} label={msg("messages.revert-here")} onClick={() => onRevert(message)} />
        )}
      </Actions>
      <div className={styles.bubble}>
        {content && (
          <div className={styles.text} dir="auto">
            <PlainText text={content} />
          </div>
        )}
        {attachments.length > 0 && (
          <MessageAttachments attachments={attachments} vm={vm} onOpenAttachment={onOpenAttachment} />
        )}
      </div>
    </div>
  );
});
// The arrow function inside memo has no name of its own for React's tools to show.
UserMessage.displayName = "UserMessage";
