import type { ToolDefinition } from "../tools/schemas.ts";
import type { ApiMessage, ChatMessage, FlattenedModel, ToolCall } from "./types.ts";

export interface ChatRequest {
  agent: FlattenedModel;
  messages: readonly ApiMessage[];
  tools?: readonly ToolDefinition[];
  toolChoice?: string;
  enableReasoning?: boolean;
  signal?: AbortSignal;
  onTextDelta?(text: string): void;
  onReasoningDelta?(text: string): void;
  /** All calls so far. */
  onToolCallsDelta?(calls: ToolCall[]): void;
}

export type Reply = Pick<ChatMessage, "content" | "reasoning" | "tool_calls" | "anthropic_content_blocks"> & {
  role: "assistant";
};
export interface ChatResponse {
  choices: [{ message: Reply }];
}

export const CUT_SHORT =
  "Stream ended unexpectedly. The API provider might be overloaded or the connection was dropped.";

const LONGEST_REASON = 2000;

/** Sends a request and hands on each record of the streamed answer. */
export async function streamRequest(
  url: string,
  headers: Record<string, string>,
  body: unknown,
  signal: AbortSignal | undefined,
  handle: (payload: string) => void,
): Promise<void> {
  const response = await fetch(url, {
    method: "POST",
    headers: { "Content-Type": "application/json", ...headers },
    body: JSON.stringify(body),
    signal,
  });
  if (!response.ok) {
    // Instead of a reason, some servers send a whole page.
    const text = (await response.text().catch(() => "")).slice(0, LONGEST_REASON);
    throw new Error(`API Error: ${response.status} ${response.statusText}${text && ` - ${text}`}`);
  }
  if (!response.body) throw new Error("Empty response body");
  const decoder = new TextDecoder();
  let buffer = "";
  const read = (text: string) => {
    const lines = (buffer + text).split("\n");
    buffer = lines.pop()!;
    for (const line of lines) if (line.startsWith("data:")) handle(line.slice("data:".length).trim());
  };
  const reader = response.body.getReader();
  try {
    for (let part = await reader.read(); !part.done; part = await reader.read())
      read(decoder.decode(part.value, { stream: true }));
    // Some servers forget the last line's end.
    read(`${decoder.decode()}\n`);
  } finally {
    reader.cancel().catch(() => {});
  }
}

/** A record of the stream, or nothing when it is none. */
export function parsePayload<Payload>(text: string): Payload | null {
  try {
    const payload: unknown = JSON.parse(text);
    return payload && typeof payload === "object" ? (payload as Payload) : null;
  } catch {
    return null;
  }
}

export function errorOf(error: unknown): Error {
  const message = (error as { message?: unknown } | null)?.message;
  return new Error(typeof message === "string" && message ? message : JSON.stringify(error));
}

/** The endpoint below an address that may name it already. */
export function endpointOf(baseUrl: string, path: string): string {
  return baseUrl.endsWith(path) ? baseUrl : baseUrl.replace(/\/$/, "") + path;
}

export const copiesOf = (calls: readonly (ToolCall | undefined)[]): ToolCall[] =>
  calls.flatMap((call) => (call && (call.id || call.function.name) ? { ...call, function: { ...call.function } } : []));

/** A record out of JSON text, or nothing. */
export function parseRecord(value: unknown): Record<string, unknown> | null {
  const record = typeof value === "string" ? parsePayload<Record<string, unknown>>(value) : value;
  return record && typeof record === "object" && !Array.isArray(record) ? (record as Record<string, unknown>) : null;
}
