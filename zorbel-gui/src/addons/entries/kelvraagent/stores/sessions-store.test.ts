// @vitest-environment fresh-jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ChatMessage } from "../chat/types.ts";
import { SessionsStore } from "./sessions-store.ts";

const KEY = "AI_ASSISTANT_SESSIONS";
/**
 * The id equals the content, so a test can name a message by its text.
 */
const asked = (content: string): ChatMessage[] => [{ id: content, role: "user", content }];
const stored = () => JSON.parse(localStorage.getItem(KEY)!) as { id: string; title: string; messages: unknown[] }[];
const titles = () => stored().map(({ title }) => title);

beforeEach(() => {
  localStorage.clear();
  // The clock stands at 1000 until a test moves it, which makes times comparable with those in
  // handwritten records.
  vi.useFakeTimers({ now: 1000 });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("a list that another window has written over this one's gets back what it lacks", () => {
  const store = new SessionsStore();
  // Without an id this begins a conversation and returns its id; with that id, as below, it
  // replaces the messages.
  const id = store.updateMessages(asked("Mine, and it is longer than a title"));
  store.updateMessages([...asked("Mine"), ...asked("More")], id);
  // Lets the delayed write happen, as the storage is looked at next.
  vi.advanceTimersByTime(1000);
  expect(titles()).toEqual(["Mine"]);
  // As if both had written in the same moment.
  localStorage.setItem(KEY, JSON.stringify([{ id: "7", title: "Theirs", messages: asked("Theirs"), updatedAt: 1500 }]));
  // Browsers send this event to the other windows and not to the one that wrote, so the test sends
  // it itself.
  window.dispatchEvent(new StorageEvent("storage", { key: KEY }));
  vi.advanceTimersByTime(1000);
  // This window's chat changed at 1000 and the other at 1500, and the later one comes first.
  expect(titles()).toEqual(["Theirs", "Mine"]);
  expect(store.state.currentSessionId).toBe(id);

  store.delete("7");
  vi.advanceTimersByTime(1000);
  // A new store knows just what was written, so the deletion has reached the storage.
  expect(new SessionsStore().state.sessions.map(({ title }) => title)).toEqual(["Mine"]);
});

test("a damaged list gives what can be shown", () => {
  // The null is dropped before ids are given, so the message after it becomes "2-0". Its null
  // content turns into an empty text.
  const messages = [
    null,
    { role: "assistant", content: null, tool_calls: [] },
    { id: "b", role: "user", content: "B" },
  ];
  localStorage.setItem(KEY, JSON.stringify([null, 5, { id: "1" }, { id: "2", messages }]));
  expect(new SessionsStore().state.sessions).toMatchObject([
    { id: "2", title: "B", messages: [{ id: "2-0", content: "" }, { id: "b" }] },
  ]);
});

test("a full storage costs no conversation as long as the window is open", () => {
  const store = new SessionsStore();
  // Every write fails from here on, and the chat has to remain in memory.
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  store.updateMessages(asked("Hello"));
  vi.advanceTimersByTime(1000);
  expect(store.state).toMatchObject({ isFull: true, sessions: [{ title: "Hello" }] });
});

test("going back cuts the conversation before the message, and gives the project of that moment", () => {
  const store = new SessionsStore();
  const [first, second] = [asked("First")[0]!, asked("Second")[0]!];
  const id = store.updateMessages([first]);
  for (const { id: messageId } of [first, second]) {
    // The message's id serves as the project too, which shows below whose snapshot came back.
    store.addSnapshot({ messageId, projectJson: messageId, attachments: [], inputText: "", createdAt: 0 }, id);
  }
  store.updateMessages([first, second], id);
  expect(store.rollBack("Second")).toMatchObject({ snapshot: { projectJson: "Second" } });
  expect(store.find(id)?.messages).toEqual([first]);
  // The snapshot of the removed message is gone with it, and the earlier one is kept.
  expect(store.snapshotsOf(id).map(({ messageId }) => messageId)).toEqual(["First"]);
  store.rollBack("First");
  // Going back to the first message empties the conversation but does not delete it, and its title
  // starts over.
  expect(store.find(id)).toMatchObject({ messages: [], title: "New chat" });
  expect(store.rollBack("First")).toBeNull();
});

test("a title ends with a whole character", () => {
  const store = new SessionsStore();
  // The cat takes two code units, the 20th and 21st. A cut after 20 leaves half of it, which is
  // removed, so the text's own three dots meet the three that are added.
  const id = store.updateMessages(asked("Nineteen letters...🐈 and more"));
  expect(store.find(id)!.title).toBe("Nineteen letters......");
});
