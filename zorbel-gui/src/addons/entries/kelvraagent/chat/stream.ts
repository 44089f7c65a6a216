import { defineMessages } from "react-intl";
import { agentText } from "../texts.ts";
import type { ToolDefinition } from "../tools/schemas.ts";
import type { ApiMessage, ChatMessage, Failure, FlattenedModel, ToolCall } from "./types.ts";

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
  /** The model had more to say, but not the tokens for it. */
  isCut: boolean;
}

export const CUT_SHORT =
  "Stream ended unexpectedly. The API provider might be overloaded or the connection was dropped.";

/** What follows is the provider's own answer. */
export const PROVIDER_ERROR = "API Error: ";

const LONGEST_REASON = 2000;

const messages = defineMessages({
  noAddress: {
    id: "gui.agent.noAddress",
    defaultMessage:
      'The address of the provider, "{address}", is no web address. Correct it in the settings; it begins with https://.',
    description: "The agent cannot ask the model",
  },
  unreachable: {
    id: "gui.agent.unreachable",
    defaultMessage:
      "Nobody answers at {address}. Check the address of the provider in the settings, and the connection.",
    description: "The agent cannot ask the model",
  },
  noProvider: {
    id: "gui.agent.noProvider",
    defaultMessage:
      "What answers at {address} is no model provider of this kind. Check the address and the kind of provider in the settings.",
    description: "The agent cannot ask the model",
  },
});

/** A provider's refusal. */
export class ProviderError extends Error {
  constructor(
    message: string,
    readonly failure: Failure,
  ) {
    super(message);
  }
}

/** Empty accounts are refused in many ways. */
const EMPTY = /balance|billing|credit|quota|arrear|余额|欠费/i;

/** So are conversations that are too long. */
const TOO_LONG = /context.(length|limit|window)|prompt (is too long|exceeds)|too many tokens/i;

/** Whether a provider, which gives its reasons in a certain form, says that it lacks the model. */
function isModelUnknown(status: number, text: string): boolean {
  const reason = JSON.stringify(parsePayload<{ error?: unknown }>(text)?.error) ?? "";
  return status === 404 ? /model|模型/i.test(reason) : /model not exist/i.test(reason);
}

function failureOf(status: number, text: string): Failure {
  if (isModelUnknown(status, text)) return "model";
  if (status === 402 || (status !== 401 && status < 500 && EMPTY.test(text))) return "balance";
  if (status === 401 || status === 403) return "key";
  if (status === 413 || (status < 500 && TOO_LONG.test(text))) return "long";
  return status === 429 || status === 503 || status === 529 ? "busy" : "other";
}

/** Headers take few characters: not the dots of a key that was copied as a website shortens it. */
function canSend(headers: HeadersInit | undefined): boolean {
  try {
    return Boolean(new Headers(headers));
  } catch {
    return false;
  }
}

/** Its own error says only that something failed. */
export async function ask(address: string, request: RequestInit): Promise<Response> {
  const isWeb = URL.canParse(address) && /^https?:$/.test(new URL(address).protocol);
  if (!isWeb) throw new Error(agentText(messages.noAddress, { address }));
  if (!canSend(request.headers)) throw new ProviderError("", "key");
  try {
    return await fetch(address, request);
  } catch (error) {
    if (request.signal?.aborted) throw error;
    throw new Error(agentText(messages.unreachable, { address }), { cause: error });
  }
}

/** Cutting a text can leave half a character, for which providers refuse the whole conversation, each time anew. */
const wholeCharacters = (_name: string, value: unknown) =>
  typeof value === "string" ? value.replace(/\p{Surrogate}/gu, "\ufffd") : value;

/** Sends a request and hands on each record of the streamed answer. */
export async function streamRequest(
  url: string,
  headers: Record<string, string>,
  body: unknown,
  signal: AbortSignal | undefined,
  handle: (payload: string) => void,
): Promise<void> {
  const response = await ask(url, {
    method: "POST",
    headers: { "Content-Type": "application/json", ...headers },
    body: JSON.stringify(body, wholeCharacters),
    signal,
  });
  if (!response.ok) {
    // Instead of a reason, some servers send a whole page.
    const text = (await response.text().catch(() => "")).slice(0, LONGEST_REASON);
    const failure = failureOf(response.status, text);
    // What knows the address, but not the model, is a provider.
    const isElsewhere = response.status === 404 && failure !== "model";
    const advice = isElsewhere ? `${agentText(messages.noProvider, { address: url })}\n` : "";
    const reason = `${advice}${PROVIDER_ERROR}${response.status} ${response.statusText}${text && ` - ${text}`}`;
    throw new ProviderError(reason, failure);
  }
  if (!response.body) throw new Error("Empty response body");
  const decoder = new TextDecoder();
  let buffer = "";
  let hasRecords = false;
  /** What stands there instead of records. */
  let other = "";
  const read = (text: string) => {
    const lines = (buffer + text).split("\n");
    buffer = lines.pop()!;
    for (const line of lines.map((each) => each.trim())) {
      if (line.startsWith("data:")) {
        hasRecords = true;
        handle(line.slice("data:".length).trim());
      } else if (!hasRecords && other.length < LONGEST_REASON) other += line;
    }
  };
  const reader = response.body.getReader();
  try {
    for (let part = await nextPart(reader); !part.done; part = await nextPart(reader))
      read(decoder.decode(part.value, { stream: true }));
    // Some servers forget the last line's end.
    read(`${decoder.decode()}\n`);
    if (hasRecords || signal?.aborted) return;
    const { error } = parsePayload<{ error?: unknown }>(other) ?? {};
    if (error) throw errorOf(error);
    // A provider that gives up before the first word is still one.
    const isStream = response.headers.get("Content-Type")?.includes("event-stream");
    if (!isStream) throw new Error(agentText(messages.noProvider, { address: url }));
  } finally {
    reader.cancel().catch(() => {});
  }
}

/** The browser's own error says only "network error". */
const nextPart = (reader: ReadableStreamDefaultReader<Uint8Array>) =>
  reader.read().catch((error: unknown) => {
    throw error instanceof TypeError ? new Error(CUT_SHORT, { cause: error }) : error;
  });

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
export function endpointOf(baseUrl = "", path: string): string {
  return baseUrl.endsWith(path) ? baseUrl : baseUrl.replace(/\/$/, "") + path;
}

export const copiesOf = (calls: readonly ToolCall[]): ToolCall[] =>
  calls.flatMap((call) => (call.id || call.function.name ? { ...call, function: { ...call.function } } : []));

/** A record out of JSON text, or nothing. */
export function parseRecord(value: unknown): Record<string, unknown> | null {
  const record = typeof value === "string" ? parsePayload<Record<string, unknown>>(value) : value;
  return record && typeof record === "object" && !Array.isArray(record) ? (record as Record<string, unknown>) : null;
}
