/*
 * Checks how buildMessageRows groups a flat list of messages into rows. Small builders make the
 * messages, and outline reduces the rows to ids and short strings, so that an expected value shows
 * order and grouping at a glance.
 */
import { expect, test } from "vitest";
import type { ChatMessage, ToolCall } from "../chat/types.ts";
import { buildMessageRows, isTurn } from "./rows.ts";

const call = (id: string): ToolCall => ({ id, type: "function", function: { name: "listFiles", arguments: "" } });
const user = (id: string): ChatMessage => ({ id, role: "user", content: "Hi" });
const said = (id: string, content: string, ...calls: string[]): ChatMessage => {
  return { id, role: "assistant", content, tool_calls: calls.length ? calls.map(call) : undefined };
};
/**
 * The reply to call "a" gets the id "a!", which tells results from calls in the outlines.
 */
const answer = (to: string): ChatMessage => ({ id: `${to}!`, role: "tool", content: "[]", tool_call_id: to });

/** Users' messages by their ids, replies as what is in them. */
const outline = (messages: ChatMessage[], isGenerating = false) =>
  buildMessageRows(messages, isGenerating).map((row) => {
    if (!isTurn(row)) return row.id;
    return row.segments.map((segment) =>
      segment.type === "tools"
        ? [...segment.toolCalls, ...segment.toolResults].map(({ id }) => id).join(" ")
        : `${segment.type}: ${segment.content}`,
    );
  });

// In the first case message 3 has no text, so its call joins the card that message 2 began. Calls
// are listed before results, hence "a b c a! b! c!". In the last case "x" is swallowed by the
// empty turn before it, and "y" starts no turn, since only an assistant message does.
test.each<[string, ChatMessage[], unknown]>([
  [
    "steps without a word between them share a card",
    [user("1"), said("2", " Look ", "a", "b"), answer("a"), answer("b"), said("3", "", "c"), answer("c"), user("4")],
    ["1", ["text: Look", "a b c a! b! c!"], "4"],
  ],
  [
    "a word between them makes two",
    [said("1", "", "a"), answer("a"), said("2", "And", "b"), answer("b"), said("3", "Done")],
    [["a a!", "text: And", "b b!", "text: Done"]],
  ],
  [
    "thoughts too",
    [said("1", "", "a"), answer("a"), { ...said("2", "", "b"), reasoning: "Hm\n" }],
    [["a a!", "reasoning: Hm", "b"]],
  ],
  ["nothing to show is no row", [said("1", ""), answer("x"), user("2"), answer("y")], ["2"]],
])("%s", (_name, messages, expected) => expect(outline(messages)).toEqual(expected));

test("a reply that is awaited thinks, and no other does", () => {
  const messages = [user("1"), said("2", ""), user("3"), said("4", "")];
  // Only message 4 ends the list, so it alone gets an empty thought; message 2 has no segments and
  // its row is dropped.
  expect(outline(messages, true)).toEqual(["1", "3", ["reasoning: "]]);
  expect(outline(messages)).toEqual(["1", "3"]);
});
