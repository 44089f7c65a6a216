import type { ChatMessage, ChatSession } from "../chat/types.ts";
import { msg } from "../texts.ts";

const LONGEST_TITLE = 20;

/** The beginning of what the user asked first. */
export function deriveSessionTitle(messages: readonly ChatMessage[]): string {
  const first = messages.find(({ role }) => role === "user");
  const files = first?.attachments?.map(({ name }) => name).join(", ");
  const text = first?.content || files || msg("window.new-chat");
  // Half a character at the end would show as a question mark.
  return text.length > LONGEST_TITLE ? `${text.slice(0, LONGEST_TITLE).replace(/\p{Surrogate}$/u, "")}...` : text;
}

const isMessage = (value: unknown): value is ChatMessage =>
  ["user", "assistant", "tool"].includes((value as Partial<ChatMessage> | null)?.role ?? "");

/** What is stored may be damaged, or of before. Whatever comes out of here can be shown. */
export function readSessions(stored: unknown): ChatSession[] {
  if (!Array.isArray(stored)) return [];
  return (stored as (Partial<ChatSession> | null)[]).flatMap((session) => {
    if (typeof session?.id !== "string" || !Array.isArray(session.messages)) return [];
    const messages = session.messages
      .filter(isMessage)
      .map((message) => (typeof message.content === "string" ? message : { ...message, content: "" }))
      .map((message, i) => (message.id ? message : { ...message, id: `${session.id}-${i}` }));
    const title = typeof session.title === "string" ? session.title : deriveSessionTitle(messages);
    return { ...session, id: session.id, title, messages, updatedAt: Number(session.updatedAt) || 0 };
  });
}

/**
 * Puts together what two windows know: of each session the later state, and none that was deleted since. Without news the
 * list stays the same object.
 */
export function mergeSessions(
  ours: readonly ChatSession[],
  theirs: readonly ChatSession[],
  deletedAt: ReadonlyMap<string, number>,
): readonly ChatSession[] {
  const known = new Map(ours.map((session) => [session.id, session]));
  const isNews = ({ id, updatedAt }: ChatSession) =>
    updatedAt > (deletedAt.get(id) ?? 0) && updatedAt > (known.get(id)?.updatedAt ?? 0);
  const news = theirs.filter(isNews);
  if (!news.length) return ours;
  for (const session of news) known.set(session.id, session);
  return [...known.values()].sort((a, b) => b.updatedAt - a.updatedAt);
}
