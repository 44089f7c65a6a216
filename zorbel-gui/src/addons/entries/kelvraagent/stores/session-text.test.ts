/*
 * Checks how a list of chats is fitted into a given number of letters, by lowering the limit step
 * by step over three chats with the same messages. What was shortened shows in the length of the
 * first attachment: 3000 is whole, and 403 is 400 letters and three dots.
 */
import { expect, test } from "vitest";
import type { ChatMessage, ChatSession } from "../chat/types.ts";
import { storedSessions } from "./session-text.ts";

const long = "x".repeat(3000);
const messages: ChatMessage[] = [
  {
    id: "1",
    role: "user",
    content: "Fly!",
    attachments: [{ id: "f", name: "a.txt", kind: "text-file", content: long, image: long }],
  },
  { id: "2", role: "tool", tool_call_id: "c", content: `{"success":true,"content":"${long}"}` },
  { id: "3", role: "assistant", content: "It flies." },
];
/**
 * Newest first, as the function shortens and drops from the end.
 */
const sessions = [3, 2, 1].map((id): ChatSession => ({ id: String(id), title: "Fly!", messages, updatedAt: id }));
const whole = JSON.stringify(sessions);

test("chats are written whole while there is room, then the older ones without what was read, and the oldest not at all", () => {
  const read = (most: number) => {
    const { isWhole, text } = storedSessions(sessions, most);
    expect(text.length).toBeLessThanOrEqual(most);
    const stored = JSON.parse(text) as ChatSession[];
    return { isWhole, lengths: stored.map(({ messages: [asked] }) => asked!.attachments![0]!.content.length), stored };
  };
  expect(JSON.parse(storedSessions(sessions, whole.length).text)).toEqual(sessions);
  // One letter too few is enough to shorten the oldest chat, and the other two stay whole.
  const smaller = read(whole.length - 1);
  expect(smaller).toMatchObject({ isWhole: true, lengths: [3000, 3000, 403] });
  expect(smaller.stored[2]!.messages[0]!.attachments![0]!.image).toBeUndefined();
  expect(smaller.stored[2]!.messages[1]!.content).toBe('{"success":true}');
  expect(smaller.stored[2]!.messages[2]).toEqual(messages[2]);
  // Even three shortened chats are too long for this, so the oldest goes and isWhole turns false.
  expect(read(1600)).toMatchObject({ isWhole: false, lengths: [403, 403] });
});
