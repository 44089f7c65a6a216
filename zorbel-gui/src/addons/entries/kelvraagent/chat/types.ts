/** What the agent reads of an attachment. */
export interface ChatAttachment {
  /** Unique within the conversation. */
  id: string;
  name: string;
  kind: string;
  content: string;
  mimeType?: string;
  preview?: string;
  meta?: { startBlockId?: string; endBlockId?: string; [more: string]: unknown };
}

export interface ToolCall {
  /** Empty while the reply is still coming in. */
  id: string;
  type: "function";
  function: { name: string; arguments: string };
}

export type AnthropicContentBlock =
  | { type: "thinking"; thinking: string; signature?: string }
  | { type: "text"; text: string }
  | { type: "tool_use"; id: string; name: string; input: Record<string, unknown> };

/** One entry of a stored conversation. */
export interface ChatMessage {
  id: string;
  role: "user" | "assistant" | "tool";
  content: string;
  reasoning?: string;
  /** Milliseconds since the epoch. */
  reasoningStartedAt?: number;
  reasoningEndedAt?: number;
  tool_calls?: ToolCall[];
  /** The call that this entry answers. */
  tool_call_id?: string;
  name?: string;
  attachments?: ChatAttachment[];
  anthropic_content_blocks?: AnthropicContentBlock[];
}

/** One entry of what a model is sent. */
export interface ApiMessage {
  role: "system" | "user" | "assistant" | "tool";
  content: string;
  reasoning?: string;
  reasoning_content?: string;
  anthropic_content_blocks?: AnthropicContentBlock[];
  tool_calls?: ToolCall[];
  tool_call_id?: string;
  name?: string;
}

/** A model with what is needed to ask it. */
export interface FlattenedModel {
  provider: string;
  baseUrl?: string;
  apiKey: string;
  modelName: string;
  maxTokens?: number;
}

export interface SessionSnapshot {
  messageId: string;
  projectJson: string;
  attachments: ChatAttachment[];
  inputText: string;
  createdAt: number;
}
