import type { ChatMessage, ToolCall } from "../chat/types.ts";

/** A part of a reply. Its id stays the same while the conversation around it changes. */
export type TurnSegment =
  | { type: "reasoning"; id: string; content: string; isComplete: boolean; startedAt?: number; endedAt?: number }
  | { type: "text"; id: string; content: string; isFailure: boolean }
  | { type: "tools"; id: string; toolCalls: ToolCall[]; toolResults: ChatMessage[] };

/** All that the agent said and did between two messages of the user. */
export interface AssistantTurn {
  sourceMessage: ChatMessage;
  segments: TurnSegment[];
  /** What it was made of. */
  sources: readonly ChatMessage[];
}

export type MessageRow = ChatMessage | AssistantTurn;

export const isTurn = (row: MessageRow): row is AssistantTurn => "segments" in row;

function buildTurn(sources: readonly ChatMessage[], isLive: boolean): AssistantTurn {
  const segments: TurnSegment[] = [];
  for (const [i, message] of sources.entries()) {
    if (message.role !== "assistant") continue;
    const { id, reasoningEndedAt: endedAt, reasoningStartedAt: startedAt, tool_calls: calls = [] } = message;
    const content = message.content?.trim() ?? "";
    const reasoning = message.reasoning?.trim() ?? "";
    // Before anything has arrived, an empty thought shows that the model was asked.
    const isAwaited = isLive && i === sources.length - 1 && !content && !calls.length;
    if (reasoning || isAwaited) {
      const isComplete = Boolean(content || calls.length);
      segments.push({ type: "reasoning", id: `reasoning-${id}`, content: reasoning, isComplete, startedAt, endedAt });
    }
    if (content) segments.push({ type: "text", id: `text-${id}`, content, isFailure: Boolean(message.failure) });
    if (!calls.length) continue;
    const end = sources.findIndex(({ role }, next) => next > i && role !== "tool");
    const results = sources.slice(i + 1, end < 0 ? sources.length : end);
    const last = segments.at(-1);
    if (last?.type === "tools") {
      last.toolCalls.push(...calls);
      last.toolResults.push(...results);
    } else segments.push({ type: "tools", id: `tools-${id}`, toolCalls: [...calls], toolResults: results });
  }
  return { sourceMessage: sources[0]!, segments, sources };
}

/** A conversation as it is shown: the user's messages, and one row for each reply with all its steps. */
export function buildMessageRows(messages: readonly ChatMessage[], isGenerating: boolean): MessageRow[] {
  const rows: MessageRow[] = [];
  for (let i = 0; i < messages.length; i++) {
    const message = messages[i]!;
    if (message.role === "user") rows.push(message);
    if (message.role !== "assistant") continue;
    const start = i;
    while (i + 1 < messages.length && messages[i + 1]!.role !== "user") i++;
    const turn = buildTurn(messages.slice(start, i + 1), isGenerating && i === messages.length - 1);
    if (turn.segments.length) rows.push(turn);
  }
  return rows;
}
