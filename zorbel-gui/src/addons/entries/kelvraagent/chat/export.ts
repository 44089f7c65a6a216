/*
 * Turns a conversation into one plain text and gives it to the clipboard, or to a download if that
 * fails. The text is built message by message, and a tool's result is printed below the call it
 * belongs to instead of as a block of its own. Long values are shortened twice: first inside their
 * structure, then as a whole text. Nothing is stored between calls, and the messages themselves
 * are not changed.
 */
import { defineMessages, type MessageDescriptor } from "react-intl";
import { deliverBlob } from "../../../../lib/download-blob.ts";
import { agentText, localeNow } from "../texts.ts";
import { parsePayload } from "./stream.ts";
import type { ChatMessage } from "./types.ts";

const notes = defineMessages({
  untitled: {
    id: "gui.agent.untitled",
    defaultMessage: "Untitled chat",
    description: "Title of a conversation with the agent that has none",
  },
  empty: {
    id: "gui.agent.exportEmpty",
    defaultMessage: "This chat is empty; there is nothing to export.",
    description: "Instead of an export of a conversation with the agent",
  },
  copied: {
    id: "gui.agent.exportCopied",
    defaultMessage: "Chat copied, {count} characters.",
    description: "After a conversation was copied to the clipboard",
  },
  downloaded: {
    id: "gui.agent.exportDownloaded",
    defaultMessage: "The clipboard is not available; exported as a text file, {count} characters.",
    description: "After a conversation was saved as a file instead",
  },
});

/** A text with its beginning and its end. */
export function compactText(text: string | undefined, limit: number): string {
  // With a limit of 1200 and 2000 characters, the first 744 and the last 456 stay and 800 are
  // reported as omitted. The note comes on top, so the result can exceed the limit. The tail is at
  // least 1 because slice(-0) would return the whole text.
  if (!text || text.length <= limit) return text ?? "";
  const head = Math.max(1, Math.floor(limit * 0.62));
  const tail = Math.max(1, limit - head);
  return `${text.slice(0, head)}\n... <omitted ${text.length - head - tail} chars> ...\n${text.slice(-tail)}`;
}

/**
 * Bounds for the inside of a JSON value; the one for texts also applies to attachments.
 */
const LONGEST_TEXT = 1200;
const MOST_ITEMS = 16;
const MOST_KEYS = 40;
const DEEPEST = 6;

/**
 * Builds a shortened copy. Arrays and objects both add to the depth, but the cut happens at the
 * fields of an object: those at depth 7 keep their keys and lose their values.
 */
export function compactJsonValue(value: unknown, depth = 0): unknown {
  if (typeof value === "string") return compactText(value, LONGEST_TEXT);
  if (Array.isArray(value)) {
    const items = value.slice(0, MOST_ITEMS).map((item) => compactJsonValue(item, depth + 1));
    // Of 20 items 16 stay, followed by a text that reports the other 4.
    return value.length > MOST_ITEMS ? [...items, `... <omitted ${value.length - MOST_ITEMS} items> ...`] : items;
  }
  // The first check is needed for null, whose typeof is "object" too.
  if (!value || typeof value !== "object") return value;
  const entries = Object.entries(value);
  const kept = entries.slice(0, MOST_KEYS).map(([key, inner]): [string, unknown] => {
    return [key, depth > DEEPEST ? "... <max depth> ..." : compactJsonValue(inner, depth + 1)];
  });
  if (entries.length > MOST_KEYS) kept.push(["...", `<omitted ${entries.length - MOST_KEYS} keys>`]);
  return Object.fromEntries(kept);
}

/** What a value holds is shortened first, so that as much as possible of its form is left. */
export function compactToolValue(text: string | undefined, limit = 3200): string {
  // An empty or missing text fails to parse and ends as "". The last cut may fall anywhere in the
  // indented JSON, so the output is meant for reading and need not parse.
  let short = text;
  try {
    short = JSON.stringify(compactJsonValue(JSON.parse(text ?? "")), null, 2);
  } catch {
    // It is a plain text.
  }
  return compactText(short, limit);
}

export type ToolCallStatus = "running" | "success" | "error";

/**
 * Judges by the text of the result alone. A record counts as an error if it has a success field
 * that is false, null or otherwise falsy; one without the field, such as {"files":[]}, is a
 * success.
 */
export function toolCallStatus(result: Pick<ChatMessage, "content"> | undefined): ToolCallStatus {
  // The entry stands there, empty, while its tool still runs.
  if (!result?.content) return "running";
  // Very long answers are cut, and then they are no JSON any more.
  if (/^(Error:|{"success":false\b)/.test(result.content)) return "error";
  const record = parsePayload<{ success?: unknown }>(result.content);
  return record && "success" in record && !record.success ? "error" : "success";
}

/**
 * The first line gets no blanks, since it follows a label.
 */
const indented = (text: string, blanks: string): string => text.replaceAll("\n", `\n${blanks}`);

/**
 * Searches behind the message with the call, so a result from an earlier turn with the same id is
 * not taken.
 */
const resultOf = (all: readonly ChatMessage[], place: number, id: string): ChatMessage | undefined =>
  all.slice(place + 1).find((message) => message.role === "tool" && message.tool_call_id === id);

/**
 * number counts the printed blocks, while place is the index in the full list, from which results
 * are searched. With a question, a reply with one call, its result and a last reply, the numbers
 * are 1, 2, 3 and the places 0, 1, 3.
 */
export function buildConversationExport(
  message: ChatMessage,
  number: number,
  all: readonly ChatMessage[],
  place: number,
): string {
  const {
    attachments = [],
    content,
    name,
    reasoning = "",
    role,
    tool_call_id: callId,
    tool_calls: calls = [],
  } = message;
  // Such a result can't be printed below a call, so its content comes as tool_result at the end,
  // and not a second time as ordinary text.
  const isResultOfNoCall = role === "tool" && !callId;
  const lines = [`[${number}] ${role}${name ? ` (${name})` : ""}`];
  if (content?.trim() && !isResultOfNoCall) lines.push(compactText(content.trim(), 6000));
  if (reasoning.trim()) lines.push(`reasoning: <${reasoning.trim().length} chars omitted>`);
  if (attachments.length) lines.push("attachments:");
  for (const [i, { content: full, kind, meta, mimeType, name: file, preview }] of attachments.entries()) {
    const details = meta ? ` meta=${JSON.stringify(compactJsonValue(meta))}` : "";
    const text = preview || full;
    const shown = text ? `\n  content: ${indented(compactText(text, LONGEST_TEXT), "  ")}` : "";
    lines.push(`- attachment ${i + 1}: ${file} (${kind}, ${mimeType})${details}${shown}`);
  }
  if (calls.length) lines.push("tool_calls:");
  for (const [i, call] of calls.entries()) {
    const result = resultOf(all, place, call.id);
    lines.push(`  - tool ${i + 1}: ${call.function.name} [${toolCallStatus(result)}]`);
    lines.push(`    args: ${indented(compactToolValue(call.function.arguments || "{}"), "    ")}`);
    const text = result?.content ? indented(compactToolValue(result.content), "    ") : "<running/no result>";
    lines.push(`    result: ${text}`);
  }
  if (isResultOfNoCall) lines.push(`tool_result: ${compactToolValue(content)}`);
  return lines.join("\n");
}

interface Session {
  id?: string;
  title?: string;
  messages: readonly ChatMessage[];
}

/** It begins as the first message does, which may have several lines. */
const titleOf = ({ title = "" }: Session): string => title.replace(/\s+/g, " ").trim();

/** The whole conversation as one text that people can read and send on. */
export function conversationText(session: Session): string {
  const { id, messages } = session;
  // Holds the ids of messages, not of calls. A call without a result adds undefined, which equals
  // no message's id. A result whose call is not in the list stays unclaimed and gets its own
  // block.
  const claimed = new Set(
    messages.flatMap(({ tool_calls: calls = [] }, place) =>
      calls.map((call) => resultOf(messages, place, call.id)?.id),
    ),
  );
  const printed = messages.flatMap((message, place) => (claimed.has(message.id) ? [] : { message, place }));
  // The count of messages includes the results printed below their calls, so it can be higher than
  // the last block's number.
  const head = [
    "# KelvraAgent Conversation Export",
    `title: ${titleOf(session) || agentText(notes.untitled)}`,
    `sessionId: ${id || "unsaved"}`,
    `exportedAt: ${new Date().toLocaleString(localeNow())}`,
    `messages: ${messages.length}`,
    "note: tool args/results are compacted; long fields keep head/tail with omitted length.",
  ];
  const blocks = printed.map(({ message, place }, i) => buildConversationExport(message, i + 1, messages, place));
  return `${head.join("\n")}\n\n${blocks.join("\n\n---\n\n")}`.trim();
}

/** Copies the conversation, or saves it where the clipboard refuses. */
export async function exportConversation(session: Session): Promise<void> {
  const tell = (message: MessageDescriptor, count = 0) =>
    alert(agentText(message, { count: count.toLocaleString(localeNow()) }));
  if (!session.messages.length) return tell(notes.empty);
  const text = conversationText(session);
  // Also catches a missing navigator.clipboard, as in pages without a secure context.
  try {
    await navigator.clipboard.writeText(text);
    tell(notes.copied, text.length);
  } catch (error) {
    console.warn("[KelvraAgent] Failed to copy conversation export, falling back to download", error);
    // Characters that file names can't hold become "_". The cut at 48 units may split a pair; with
    // the u flag the pattern matches just such a lone half, so a whole emoji at the end stays. If
    // nothing is left, the fixed name is used.
    const name =
      titleOf(session)
        .replace(/[\\/:*?"<>|]+/g, "_")
        .slice(0, 48)
        .replace(/\p{Surrogate}$/u, "") || "kelvraagent-session";
    const file = new Blob([text], { type: "text/plain;charset=utf-8" });
    // No place may be chosen for it. When it cannot be written, the user has been told already.
    const outcome = await deliverBlob(`${name}.txt`, file).catch(() => null);
    // Any other outcome, including the null of a failure, ends without a message from here.
    if (outcome === "saved") tell(notes.downloaded, text.length);
  }
}
