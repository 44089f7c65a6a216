import { useEffect, useState } from "react";
import type { ChatAttachment, ChatMessage } from "../chat/types.ts";
import { hold, isHeld } from "./held.ts";
import { lastSessionId, SessionsStore } from "./sessions-store.ts";
import { useStore } from "./store.ts";

const noMessages: ChatMessage[] = [];
let shared: SessionsStore | undefined;

/** The one store of this editor window. */
export const sessionsStore = (): SessionsStore => (shared ??= new SessionsStore());

const lockOf = (sessionId: string): string => `KELVRAAGENT_SESSION_${sessionId}`;

/** A conversation that is open in another editor window is about the project there, so this one begins a new one. */
export async function prepareSessions(): Promise<void> {
  const isTaken = await isHeld(lockOf(lastSessionId()));
  shared ??= new SessionsStore(isTaken ? "" : undefined);
}

/** The conversations, with what the window does to them. */
export function useChatSessions(isNarrow: boolean) {
  const store = sessionsStore();
  const { currentSessionId, isFull, sessions } = useStore(store);
  const [isLeftPanelOpen, setIsLeftPanelOpen] = useState(!isNarrow);
  useEffect(() => {
    if (isNarrow) setIsLeftPanelOpen(false);
  }, [isNarrow]);
  useEffect(() => (currentSessionId ? hold(lockOf(currentSessionId)) : undefined), [currentSessionId]);
  const currentSession = store.find(currentSessionId);
  const findSnapshot = (id: string) => store.snapshotsOf(currentSessionId).find(({ messageId }) => messageId === id);

  return {
    sessions,
    areSessionsFull: isFull,
    currentSessionId,
    currentSession,
    messages: currentSession?.messages ?? noMessages,
    isLeftPanelOpen,
    setIsLeftPanelOpen,
    /** The empty text leaves room for a new conversation, which begins with its first message. */
    handleSelectSession: store.open,
    handleDeleteSession: store.delete,
    updateSessionMessages: store.updateMessages,
    appendSessionSnapshot: store.addSnapshot,
    hasSnapshot: (messageId: string): boolean => Boolean(findSnapshot(messageId)),
    findSnapshot,
    rollbackToMessage: (messageId: string, inputText: string, attachments: ChatAttachment[]) => {
      const result = store.rollBack(messageId);
      return result && { ...result, inputText, attachments };
    },
  };
}
