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
import type { ToolCall } from "./types.ts";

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

const reasoningNames = ["reasoning_content", "reasoning", "reasoning_text", "reasoning_details", "reasoning_delta"];
const textNames = ["reasoning_content", "reasoning", "reasoning_text", "text", "content", "output_text"];

function flatten(value: unknown): string {
  if (typeof value === "string") return value;
  if (Array.isArray(value)) return value.map(flatten).join("");
  if (!value || typeof value !== "object") return "";
  return textNames.map((name) => flatten((value as Record<string, unknown>)[name])).join("");
}

/** Providers name the text of their reasoning in several ways. */
const extractReasoningText = (delta: Delta): string => flatten(reasoningNames.map((name) => delta[name]).find(Boolean));

function argumentsText(value: unknown): string {
  if (value === undefined || value === null) return "";
  return typeof value === "string" ? value : JSON.stringify(value);
}

/** Adds a piece to the calls that it belongs to. */
function mergePiece(calls: (ToolCall | undefined)[], piece: CallPiece): void {
  const known = piece.id ? calls.findIndex((call) => call?.id === piece.id) : -1;
  const isNew = calls.length === 0 || Boolean(piece.id);
  const slot =
    typeof piece.index === "number" ? piece.index : known >= 0 ? known : isNew ? calls.length : calls.length - 1;
  calls[slot] ??= { id: "", type: "function", function: { name: "", arguments: "" } };
  const call = calls[slot];
  if (piece.id) call.id = piece.id;
  call.function.name += piece.function?.name ?? "";
  call.function.arguments += argumentsText(piece.function?.arguments);
}

function reasoningFields(enabled: boolean | undefined, isDeepSeek: boolean): Record<string, unknown> {
  return {
    ...(enabled ? { reasoning: { enabled: true }, include_reasoning: true } : {}),
    ...(isDeepSeek ? { thinking: { type: enabled ? "enabled" : "disabled" } } : {}),
  };
}

/** Asks providers that speak the widespread form of chat completions. */
export class OpenAICompatibleClient {
  async sendChatCompletion(request: ChatRequest): Promise<ChatResponse> {
    const { agent, enableReasoning, messages, onReasoningDelta, onTextDelta, onToolCallsDelta, signal } = request;
    const { apiKey, baseUrl, maxTokens, modelName, provider } = agent;
    const isDeepSeek = provider === "deepseek" || baseUrl.includes("deepseek");
    const body = {
      model: modelName,
      messages,
      tools: request.tools,
      tool_choice: request.toolChoice,
      stream: true,
      ...(maxTokens ? { max_tokens: maxTokens } : {}),
      ...reasoningFields(enableReasoning, isDeepSeek),
    };
    const reply: Reply & { reasoning: string } = { role: "assistant", content: "", reasoning: "" };
    const calls: (ToolCall | undefined)[] = [];
    let isComplete = false;
    const headers: Record<string, string> = apiKey ? { Authorization: `Bearer ${apiKey}` } : {};
    await streamRequest(endpointOf(baseUrl, "/chat/completions"), headers, body, signal, (text) => {
      if (text === "[DONE]") isComplete = true;
      const payload = parsePayload<Payload>(text);
      if (payload?.error) throw errorOf(payload.error);
      const choice = payload?.choices?.[0];
      if (choice?.finish_reason) isComplete = true;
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
      onToolCallsDelta?.(copiesOf(calls));
    });
    if (!isComplete && !signal?.aborted) throw new Error(CUT_SHORT);
    const made = copiesOf(calls);
    if (made.length) reply.tool_calls = made;
    return { choices: [{ message: reply }] };
  }
}
