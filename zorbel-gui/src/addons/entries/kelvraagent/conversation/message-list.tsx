import type { ReactNode } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { ChatAttachment, ChatMessage } from "../chat/types.ts";
import styles from "./message-list.module.css";

export interface MessageListProps {
  messages: readonly ChatMessage[];
  /** A reply to this conversation is coming in. */
  isGenerating: boolean;
  vm?: VirtualMachine | null;
  onOpenWorkspaceAttachment: (attachment: ChatAttachment) => void;
  onRestoreToUserMessage: (id: string, message: ChatMessage) => void;
  /** Whether the project of before this message is still known. */
  hasSnapshot: (id: string) => boolean;
  /** What the panel has to say, below the last message. */
  children?: ReactNode;
}

/** The conversation: what the user wrote, and what the agent said and did. */
export function MessageList({ children, messages }: MessageListProps) {
  return (
    <div className={styles.scroller}>
      {messages.map(({ content, id, role }) => role !== "tool" && <p key={id}>{content}</p>)}
      {children}
    </div>
  );
}
