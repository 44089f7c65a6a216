/*
 * Sends a chat request and builds one reply from the streamed pieces. For each record that
 * streamRequest hands over, a callback appends text and reasoning to the reply, merges pieces of
 * tool calls into a map, and reports progress to the caller. The reply, the map and the end flags
 * are made anew for each request, so the client keeps nothing between requests.
 */
import {
  type ChatRequest,
  type ChatResponse,
  CUT_SHORT,
  copiesOf,
  endpointOf,
  errorOf,
  parsePayload,
  type Reply,
  streamRequest,
} from "./stream.ts";
import type { ApiMessage, ToolCall } from "./types.ts";

interface CallPiece {
  index?: number;
  id?: string;
  function?: { name?: string; arguments?: unknown };
}

type Delta = Record<string, unknown> & { content?: unknown; tool_calls?: CallPiece[] };

interface Payload {
  error?: unknown;
  choices?: { finish_reason?: string | null; delta?: Delta }[];
}

/**
 * The order matters: only the first of these fields that holds something is read, so text sent
 * under two names is not counted twice.
 */
const reasoningNames = ["reasoning_content", "reasoning", "reasoning_text", "reasoning_details", "reasoning_delta"];
const textNames = ["reasoning_content", "reasoning", "reasoning_text", "text", "content", "output_text"];

/**
 * Goes down through lists and objects and joins the text that it finds: [{ text: "a" }, { text:
 * "b" }] gives "ab". Numbers and other plain values give nothing.
 */
function flatten(value: unknown): string {
  if (typeof value === "string") return value;
  if (Array.isArray(value)) return value.map(flatten).join("");
  if (!value || typeof value !== "object") return "";
  return textNames.map((name) => flatten((value as Record<string, unknown>)[name])).join("");
}

/** Providers name the text of their reasoning in several ways. */
const extractReasoningText = (delta: Delta): string => flatten(reasoningNames.map((name) => delta[name]).find(Boolean));

/**
 * Arguments that arrive as an object become JSON text, because a call holds its arguments as a
 * string.
 */
function argumentsText(value: unknown): string {
  if (value === undefined || value === null) return "";
  return typeof value === "string" ? value : JSON.stringify(value);
}

/** Calls by the numbers that the provider gives them. These need not follow each other. */
type Calls = Map<number, ToolCall>;

/** Some providers give all calls of a reply the same id, and then nobody could tell whose result is whose. */
function inOrder(calls: Calls): ToolCall[] {
  const taken = new Set<string>();
  const sorted = [...calls].sort(([a], [b]) => a - b);
  return sorted.map(([, call]) => {
    let { id } = call;
    // Three calls with the id "a" become "a", "a-2" and "a-3". The new ids go only into the
    // copies; the map keeps the provider's id, by which mergePiece finds the call again.
    for (let n = 2; id && taken.has(id); n++) id = `${call.id}-${n}`;
    taken.add(id);
    return { ...call, id };
  });
}

/** Adds a piece to the call that it belongs to. */
function mergePiece(calls: Calls, piece: CallPiece): void {
  // The -1 makes the first call without a number land in slot 0.
  const last = Math.max(-1, ...calls.keys());
  const known = piece.id ? [...calls].find(([, call]) => call.id === piece.id)?.[0] : undefined;
  const isNew = calls.size === 0 || Boolean(piece.id);
  // The provider's number comes first, so calls that share an id stay apart. Without it, a known
  // id finds its slot, a new id opens the next one, and a piece with neither continues the last
  // call. After slot 0, a new id "b" opens slot 1, and bare pieces then add to slot 1.
  const slot = typeof piece.index === "number" ? piece.index : (known ?? (isNew ? last + 1 : last));
  const call = calls.get(slot) ?? { id: "", type: "function", function: { name: "", arguments: "" } };
  calls.set(slot, call);
  if (piece.id) call.id = piece.id;
  call.function.name += piece.function?.name ?? "";
  call.function.arguments += argumentsText(piece.function?.arguments);
}

/**
 * DeepSeek is told explicitly when reasoning is off; for others the fields are just left out.
 */
function reasoningFields(enabled: boolean | undefined, isDeepSeek: boolean): Record<string, unknown> {
  return {
    ...(enabled ? { reasoning: { enabled: true }, include_reasoning: true } : {}),
    ...(isDeepSeek ? { thinking: { type: enabled ? "enabled" : "disabled" } } : {}),
  };
}

/**
 * Content stays a plain string unless there are pictures; then it becomes a list with the text
 * first.
 */
function requestMessage({ images, ...message }: ApiMessage) {
  if (!images) return message;
  const pictures = images.map((url) => ({ type: "image_url", image_url: { url } }));
  return { ...message, content: [{ type: "text", text: message.content }, ...pictures] };
}

/** Asks providers that speak the widespread form of chat completions. */
export class OpenAICompatibleClient {
  async sendChatCompletion(request: ChatRequest): Promise<ChatResponse> {
    const { agent, enableReasoning, messages, onReasoningDelta, onTextDelta, onToolCallsDelta, signal } = request;
    const { baseUrl = "", maxTokens, modelName, provider } = agent;
    const apiKey = agent.apiKey.trim();
    const isDeepSeek = provider === "deepseek" || baseUrl.includes("deepseek");
    const body = {
      model: modelName,
      messages: messages.map(requestMessage),
      tools: request.tools,
      tool_choice: request.toolChoice,
      stream: true,
      ...(maxTokens ? { max_tokens: maxTokens } : {}),
      ...reasoningFields(enableReasoning, isDeepSeek),
    };
    const reply: Reply & { reasoning: string } = { role: "assistant", content: "", reasoning: "" };
    const calls: Calls = new Map();
    let isComplete = false;
    let isCut = false;
    const headers: Record<string, string> = apiKey ? { Authorization: `Bearer ${apiKey}` } : {};
    await streamRequest(endpointOf(baseUrl, "/chat/completions"), headers, body, signal, (text) => {
      // This end mark is no JSON, so parsePayload gives null and the rest of the callback does
      // nothing.
      if (text === "[DONE]") isComplete = true;
      const payload = parsePayload<Payload>(text);
      // Throwing here ends the reading and rejects the whole request, even if text has already
      // been handed on.
      if (payload?.error) throw errorOf(payload.error);
      const choice = payload?.choices?.[0];
      // Either this or the end mark is enough to count the stream as complete.
      if (choice?.finish_reason) isComplete = true;
      if (choice?.finish_reason === "length") isCut = true;
      const { delta } = choice ?? {};
      if (!delta) return;
      const reasoning = extractReasoningText(delta);
      reply.reasoning += reasoning;
      if (reasoning) onReasoningDelta?.(reasoning);
      if (typeof delta.content === "string" && delta.content) {
        reply.content += delta.content;
        onTextDelta?.(delta.content);
      }
      if (!Array.isArray(delta.tool_calls) || !delta.tool_calls.length) return;
      for (const piece of delta.tool_calls) mergePiece(calls, piece);
      // The listener gets copies of all calls so far, which later pieces do not change.
      onToolCallsDelta?.(copiesOf(inOrder(calls)));
    });
    // A stream that merely stops would otherwise pass for a finished reply. After an abort, a
    // stream that ended quietly still yields the part received.
    if (!isComplete && !signal?.aborted) throw new Error(CUT_SHORT);
    const made = copiesOf(inOrder(calls));
    if (made.length) reply.tool_calls = made;
    return { choices: [{ message: reply }], isCut };
  }
}
