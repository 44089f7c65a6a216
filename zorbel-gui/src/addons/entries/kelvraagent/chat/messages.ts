/*
 * Turns the stored conversation into the messages that a provider is sent. buildApiMessages first
 * puts the whole history through sanitizeChatHistory, then converts what is left with
 * toApiMessage, writing attachments into the text of user messages, and last drops assistant
 * messages that ended up empty. Nothing here changes the stored messages, so the same history can
 * be converted anew for each request.
 */
import type { ApiMessage, ChatAttachment, ChatMessage, ToolCall } from "./types.ts";

export const anthropicProviders: ReadonlySet<string> = new Set(["anthropic", "custom_anthropic"]);
export const openAICompatibleProviders: ReadonlySet<string> = new Set(["openai", "zhipu", "deepseek", "custom"]);

/** Whether there is a way to ask a provider. Imported agents may name any. */
export const canAsk = (provider: string): boolean =>
  openAICompatibleProviders.has(provider) || anthropicProviders.has(provider);

/** Why the agent stops when the project that it works in is no longer open. */
export class ProjectLeft extends Error {}

export const createMessageId = (): string => `msg-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;

/**
 * Empty arguments still count as complete, since only their type is checked; an empty id or name
 * does not.
 */
export const isCompleteToolCall = (call: ToolCall): boolean =>
  Boolean(call.id && call.function?.name) && typeof call.function.arguments === "string";

/** A conversation as providers accept it: each call with its one result right behind it, and no result without call. */
export function sanitizeChatHistory(messages: readonly ChatMessage[]): ChatMessage[] {
  const clean: ChatMessage[] = [];
  for (let i = 0; i < messages.length; i++) {
    const message = messages[i]!;
    // Results are passed over here because they are added together with the message that made the
    // calls. One without such a message is thus dropped.
    if (message.role === "tool") continue;
    const calls = message.tool_calls ?? [];
    // Content blocks can show tool use even when tool_calls is empty. Such a message has no
    // complete call, so only its text and reasoning survive below.
    const usesTools = calls.length > 0 || message.anthropic_content_blocks?.some(({ type }) => type === "tool_use");
    if (message.role !== "assistant" || !usesTools) {
      clean.push(message);
      continue;
    }
    const results: ChatMessage[] = [];
    // Only the unbroken run of results right behind the message counts; a result after the next
    // user message is not found.
    for (let j = i + 1; messages[j]?.role === "tool"; j++) results.push(messages[j]!);
    const complete = calls.filter(isCompleteToolCall);
    // Results take the order of the calls, and the first one for an id wins: calls a, b with
    // results b, a, a give a, b.
    const answers = complete.map(({ id }) => results.find((result) => result.tool_call_id === id));
    // All or nothing: with two complete calls and one result, both calls go and only text or
    // reasoning stays. The length check is needed because every() is true for an empty list.
    if (complete.length && answers.every(Boolean))
      clean.push({ ...message, tool_calls: complete }, ...(answers as ChatMessage[]));
    else if (message.content || message.reasoning) {
      const { tool_calls: _calls, anthropic_content_blocks: _blocks, ...rest } = message;
      clean.push(rest);
    }
  }
  return clean;
}

interface ApiOptions {
  /** Hands earlier reasoning back to the model. */
  includeAssistantMetadata?: boolean;
  provider?: string;
}

export function toApiMessage(
  message: ChatMessage,
  content: string,
  { includeAssistantMetadata, provider = "openai" }: ApiOptions = {},
): ApiMessage {
  const { anthropic_content_blocks: blocks, name, reasoning, role, tool_call_id: callId, tool_calls: all } = message;
  const isAnthropic = anthropicProviders.has(provider);
  const api: ApiMessage = { role, content };
  if (includeAssistantMetadata && reasoning) api[isAnthropic ? "reasoning" : "reasoning_content"] = reasoning;
  if (includeAssistantMetadata && isAnthropic && blocks?.length) api.anthropic_content_blocks = blocks;
  const calls = (all ?? []).filter(isCompleteToolCall);
  if (calls.length)
    api.tool_calls = calls.map((call) => ({ id: call.id, type: call.type ?? "function", function: call.function }));
  if (callId) api.tool_call_id = callId;
  if (name) api.name = name;
  return api;
}

function attachmentText({ content, kind, meta, name }: ChatAttachment, index: number): string {
  const { endBlockId, startBlockId } = meta ?? {};
  const range =
    kind === "workspace-ucf-range" && startBlockId && endBlockId
      ? ` [editable-range startBlockId=${startBlockId}, endBlockId=${endBlockId}]`
      : "";
  return `[Attachment ${index + 1}] ${name} (${kind})${range}:\n${content}`;
}

/** A reply that failed before its first word. Many providers refuse a conversation that holds one. */
const isEmptyReply = ({ content, role, ...more }: ApiMessage): boolean =>
  role === "assistant" && !content && !Object.keys(more).length;

export function buildApiMessages(messages: readonly ChatMessage[], options?: ApiOptions): ApiMessage[] {
  const all = sanitizeChatHistory(messages).map((message) => {
    const { attachments = [], content } = message;
    if (message.role !== "user" || !attachments.length) return toApiMessage(message, content, options);
    const head = content ? `${content}\n\n` : "";
    const text = `${head}=== Attachments ===\n${attachments.map(attachmentText).join("\n\n")}`;
    const images = attachments.flatMap(({ image }) => image ?? []);
    return { ...toApiMessage(message, text, options), ...(images.length ? { images } : {}) };
  });
  // This has to follow the conversion: a reply with nothing but reasoning is empty only when the
  // options leave reasoning out.
  return all.filter((message) => !isEmptyReply(message));
}
