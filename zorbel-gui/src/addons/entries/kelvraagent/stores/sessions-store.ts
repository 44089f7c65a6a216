import type { ChatMessage, ChatSession, SessionSnapshot } from "../chat/types.ts";
import { onNews, tellOtherWindows } from "./other-windows.ts";
import { deriveSessionTitle, mergeSessions, readSessions } from "./session-list.ts";
import { storedSessions } from "./session-text.ts";
import { Store } from "./store.ts";
import { readStored, writeStored } from "./stored.ts";

const SESSIONS_KEY = "AI_ASSISTANT_SESSIONS";
const CURRENT_KEY = "AI_ASSISTANT_CURRENT_SESSION_ID";

/** How long a change may wait for the next writing. */
const INTERVAL = 1000;
/** The local storage holds some five million letters, and the editor's settings need room too. */
const MOST_LETTERS = 4_500_000;

interface SessionsState {
  sessions: readonly ChatSession[];
  /** Each editor window has its own open session; the empty text means that there is none. */
  currentSessionId: string;
  /** Not all sessions will be there after a restart. */
  isFull: boolean;
}

export const lastSessionId = (): string => readStored(CURRENT_KEY, "");

/** The conversations, which all editor windows share, and the states of the project to which each can go back. */
export class SessionsStore extends Store<SessionsState> {
  private readonly snapshots = new Map<string, SessionSnapshot[]>();
  /** Other windows may still hold what was deleted here, and this one what they have deleted. */
  private readonly deletedAt = new Map<string, number>();
  private timer: ReturnType<typeof setTimeout> | undefined;
  /** What this window last read or wrote. */
  private storedText: string | null = null;
  /** The sessions that this window has changed. */
  private readonly own = new Set<string>();
  /** This window knows something that is not written yet. */
  private hasNews = false;

  /** Opens the session that was open last, unless another one is given. */
  constructor(currentSessionId = lastSessionId()) {
    super({ sessions: [], currentSessionId: "", isFull: false });
    this.takeOver();
    if (this.find(currentSessionId)) this.set({ currentSessionId });
    globalThis.addEventListener?.("storage", ({ key }) => {
      if (key !== SESSIONS_KEY) return;
      this.takeOver();
      if (this.hasNews) this.writeSoon();
    });
    // What is written after it can come too late when the application ends with the page.
    globalThis.addEventListener?.("beforeunload", () => this.write());
    globalThis.addEventListener?.("pagehide", () => this.write());
    onNews((news) => {
      if ("deletedSession" in news) this.forget(news.deletedSession, news.at);
    });
  }

  find(id: string): ChatSession | undefined {
    return this.state.sessions.find((session) => session.id === id);
  }

  /** Reads what other windows have written since. */
  private takeOver(): void {
    let text: string | null = null;
    try {
      text = localStorage.getItem(SESSIONS_KEY);
    } catch {}
    if (text === this.storedText) return;
    this.storedText = text;
    const theirs = readSessions(readStored<unknown>(SESSIONS_KEY, []));
    const { sessions } = this.state;
    // The order of a fresh list is the stored one.
    const merged = sessions.length ? mergeSessions(sessions, theirs, this.deletedAt) : theirs;
    if (merged !== sessions) this.set({ sessions: merged });
    // Both windows may have written in the same moment, and then only one of them is read here.
    const times = new Map(theirs.map(({ id, updatedAt }) => [id, updatedAt]));
    const isMissing = ({ id, updatedAt }: ChatSession) => this.own.has(id) && updatedAt > (times.get(id) ?? 0);
    if (merged.some(isMissing)) this.hasNews = true;
  }

  private writeSoon(): void {
    this.timer ??= setTimeout(() => this.write(), INTERVAL);
  }

  private write(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    if (!this.hasNews) return;
    this.takeOver();
    const { isWhole, text } = storedSessions(this.state.sessions, MOST_LETTERS);
    let isFull = !isWhole;
    try {
      localStorage.setItem(SESSIONS_KEY, text);
      this.storedText = text;
      this.hasNews = false;
    } catch {
      isFull = true;
    }
    if (isFull !== this.state.isFull) this.set({ isFull });
  }

  private change(sessions: readonly ChatSession[]): void {
    this.set({ sessions });
    this.hasNews = true;
    this.writeSoon();
  }

  readonly open = (currentSessionId: string): void => {
    this.set({ currentSessionId });
    writeStored(CURRENT_KEY, currentSessionId);
  };

  readonly updateMessages = (messages: ChatMessage[], sessionId?: string): string => {
    const id = sessionId || this.state.currentSessionId || this.newId();
    if (!sessionId && !this.state.currentSessionId) this.open(id);
    this.own.add(id);
    const { sessions } = this.state;
    const session = { ...this.find(id), id, title: deriveSessionTitle(messages), messages, updatedAt: Date.now() };
    this.change([session, ...sessions.filter((other) => other.id !== id)]);
    return id;
  };

  private newId(): string {
    let time = Date.now();
    while (this.find(String(time))) time++;
    return String(time);
  }

  readonly delete = (id: string): void => {
    const at = Date.now();
    this.forget(id, at);
    tellOtherWindows({ deletedSession: id, at });
  };

  private forget(id: string, at: number): void {
    const session = this.find(id);
    this.deletedAt.set(id, at);
    if (session && session.updatedAt > at) return;
    this.snapshots.delete(id);
    if (this.state.currentSessionId === id) this.open("");
    this.change(this.state.sessions.filter((other) => other.id !== id));
  }

  readonly addSnapshot = (snapshot: SessionSnapshot, sessionId = this.state.currentSessionId): void => {
    if (!sessionId) return;
    const others = this.snapshotsOf(sessionId).filter(({ messageId }) => messageId !== snapshot.messageId);
    this.snapshots.set(sessionId, [...others, snapshot]);
  };

  snapshotsOf(sessionId: string): readonly SessionSnapshot[] {
    return this.snapshots.get(sessionId) ?? [];
  }

  /** Cuts the open session back to what stood before a message, and gives the project's state of that moment. */
  readonly rollBack = (messageId: string): { snapshot?: SessionSnapshot } | null => {
    const id = this.state.currentSessionId;
    const session = this.find(id);
    const place = session?.messages.findIndex((message) => message.id === messageId) ?? -1;
    if (!session || place < 0) return null;
    const snapshots = this.snapshotsOf(id);
    const snapshot = snapshots.find((one) => one.messageId === messageId);
    const messages = session.messages.slice(0, place);
    this.own.add(id);
    const changed = { ...session, messages, title: deriveSessionTitle(messages), updatedAt: Date.now() };
    this.snapshots.set(
      id,
      snapshots.filter((one) => messages.some((message) => message.id === one.messageId)),
    );
    this.change(this.state.sessions.map((other) => (other === session ? changed : other)));
    return { snapshot };
  };
}
