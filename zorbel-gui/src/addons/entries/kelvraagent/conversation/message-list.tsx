/*
 * Draws the whole conversation in one scrolling column: a row for each user message or turn of the
 * agent, then the latest changes, then what the panel adds. Rows are built from the messages and
 * the live state; estimated heights decide which are drawn at once, and `NearView` handles the
 * others through the shared scroller. `useFollowEnd` watches the scroller and its column, and a
 * new message of the user scrolls to the end.
 */
import downIcon from "lucide-static/icons/arrow-down.svg?raw";
import { type ReactNode, useEffect, useMemo, useRef } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { ChatAttachment, ChatMessage } from "../chat/types.ts";
import { Icon } from "../icon.tsx";
import { heightOf, NearView, ScrollerContext, useFirstInView } from "../long-text/near-view.tsx";
import { msg } from "../texts.ts";
import { listLatestDeeds, summarizeLatestPatches } from "../tool-cards/changes.ts";
import { AssistantMessage, heightOfTurn } from "./assistant-message.tsx";
import { EmptyConversation } from "./empty-conversation.tsx";
import { LatestChanges } from "./latest-changes.tsx";
import styles from "./message-list.module.css";
import { buildMessageRows, isTurn, type MessageRow } from "./rows.ts";
import { useFollowEnd } from "./use-follow-end.ts";
import { UserMessage } from "./user-message.tsx";

export interface MessageListProps {
  messages: readonly ChatMessage[];
  /** A reply to this conversation is coming in. */
  isGenerating: boolean;
  /**
   * Passed on to the user's messages; nothing here uses it.
   */
  vm?: VirtualMachine | null;
  onOpenWorkspaceAttachment: (attachment: ChatAttachment) => void;
  onRestoreToUserMessage: (id: string, message: ChatMessage) => void;
  /** Whether the project of before this message is still known. */
  hasSnapshot: (id: string) => boolean;
  /** What the panel has to say, below the last message. */
  children?: ReactNode;
}

/**
 * `useFirstInView` and `NearView` must estimate alike, so both go through this.
 */
const heightOfRow = (row: MessageRow): number => (isTurn(row) ? heightOfTurn(row) : heightOf(row.content));

/** The conversation: what the user wrote, and what the agent said and did. */
export function MessageList(props: MessageListProps) {
  const { children, hasSnapshot, isGenerating, messages, vm } = props;
  const scroller = useRef<HTMLDivElement>(null);
  const column = useRef<HTMLDivElement>(null);
  // The column is passed too, as it is what grows while the scroller keeps its own size.
  const { isAtEnd, scrollToEnd } = useFollowEnd(scroller, column);
  const latest = useRef(props);
  // Written on every render, so the callbacks in `acts` find the newest props when they are
  // called, although they were made once.
  latest.current = props;
  // They stay the same, so that no row is drawn for their sake.
  const acts = useMemo(
    () => ({
      openAttachment: (attachment: ChatAttachment) => latest.current.onOpenWorkspaceAttachment(attachment),
      revert: (message: ChatMessage) => latest.current.onRestoreToUserMessage(message.id, message),
    }),
    [],
  );
  // The live state counts as well as the messages: the end of a reply may change the rows although
  // the list of messages is the same.
  const rows = useMemo(() => buildMessageRows(messages, isGenerating), [isGenerating, messages]);
  // Rows from this index on are drawn at once and marked as entering.
  const first = useFirstInView(rows, heightOfRow);
  const changes = useMemo(() => summarizeLatestPatches(messages, isGenerating), [isGenerating, messages]);
  // Deeds are listed when the reply has ended; until then the card can appear just for `changes`.
  const deeds = useMemo(() => (isGenerating ? [] : listLatestDeeds(messages)), [isGenerating, messages]);
  // The last row that is no turn is the user's last message, and undefined in an empty
  // conversation. The way back below starts from it.
  const asked = rows.findLast((row) => !isTurn(row)) as ChatMessage | undefined;
  // Whoever has scrolled up and writes from there wants to see the message, and its answer.
  const lastAsked = useRef(asked?.id);
  // It runs after every render, without a list of dependencies, and the ids decide. At first both
  // are equal, so opening a conversation does not scroll from here. When "3" follows "1" it
  // scrolls once, and later pieces of the answer leave the id as it is.
  useEffect(() => {
    if (asked && asked.id !== lastAsked.current) scrollToEnd();
    lastAsked.current = asked?.id;
  });

  return (
    <ScrollerContext value={scroller}>
      <div className={styles.frame}>
        <div className={styles.scroller} ref={scroller}>
          <div className={styles.column} ref={column}>
            {rows.length === 0 && <EmptyConversation />}
            {rows.map((row, i) => {
              // Those that come while somebody scrolls have been there all the time.
              const isEntering = i >= first;
              // The key has to stay the same while a turn grows, or React would build the row anew
              // and lose what the user has unfolded. So a turn takes the id of its source message.
              const { id } = isTurn(row) ? row.sourceMessage : row;
              return (
                <NearView height={() => heightOfRow(row)} isAtOnce={isEntering} key={id}>
                  {isTurn(row) ? (
                    <AssistantMessage
                      isEntering={isEntering}
                      isLive={isGenerating && i === rows.length - 1}
                      turn={row}
                    />
                  ) : (
                    <UserMessage
                      canRevert={hasSnapshot(id)}
                      isEntering={isEntering}
                      message={row}
                      vm={vm}
                      onOpenAttachment={acts.openAttachment}
                      onRevert={acts.revert}
                    />
                  )}
                </NearView>
              );
            })}
            {(changes || deeds.length > 0) && (
              <LatestChanges
                changes={changes}
                deeds={deeds}
                onTakeBack={asked && hasSnapshot(asked.id) ? () => acts.revert(asked) : undefined}
              />
            )}
            {children}
          </div>
        </div>
        {!isAtEnd && (
          <button
            aria-label={msg("messages.to-bottom")}
            className={styles.toEnd}
            title={msg("messages.to-bottom")}
            type="button"
            onClick={scrollToEnd}
          >
            <Icon drawing={downIcon} />
          </button>
        )}
      </div>
    </ScrollerContext>
  );
}
