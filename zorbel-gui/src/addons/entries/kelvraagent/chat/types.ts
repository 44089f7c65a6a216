import type { AssetLike } from "#runtime/model/records.ts";

export type AttachmentKind =
  "text-file" | "image" | "document" | "spreadsheet" | "workspace-ucf" | "workspace-ucf-range";

/** Where an attachment comes from. Those of blocks say which ones. */
export interface AttachmentMeta {
  /** "local-file", "workspace" or "workspace-range". */
  source: string;
  /** The file could not be read, and the content says why. */
  hasFailed?: boolean;
  targetId?: string;
  blockId?: string;
  startBlockId?: string;
  endBlockId?: string;
  topBlockId?: string;
  selectedBlockIds?: string[];
  blockCount?: number;
}

/** A file, a script or some blocks that go with a message. */
export interface ChatAttachment {
  /** Unique within the conversation. */
  id: string;
  name: string;
  kind: AttachmentKind;
  /** The whole text, for the model. */
  content: string;
  mimeType?: string;
  /** The text that people see. */
  preview?: string;
  /** A picture as a data address. Models that see get it beside the content. */
  image?: string;
  meta?: AttachmentMeta;
}

export interface ToolCall {
  /** Empty while the reply is still coming in. */
  id: string;
  type: "function";
  function: { name: string; arguments: string };
}

export type AnthropicContentBlock =
  | { type: "thinking"; thinking: string; signature?: string }
  /** Thoughts that only the provider can read. It wants them back, too. */
  | { type: "redacted_thinking"; data: string }
  | { type: "text"; text: string }
  | { type: "tool_use"; id: string; name: string; input: Record<string, unknown> };

/**
 * The key is wrong, the account is empty, the model is unknown, too many ask at once, the conversation is more than the model
 * can read, or anything else. A message that is "unsent" stands in the text box still, since there is nobody to answer it.
 * After "project", the one that the message was about is no longer open.
 */
export type Failure = "key" | "balance" | "model" | "busy" | "long" | "unsent" | "project" | "other";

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
  /** The entry says why the model could not be asked, or did not end its reply. This says what helps. */
  failure?: Failure;
}

/** One entry of what a model is sent. */
export interface ApiMessage {
  role: "system" | "user" | "assistant" | "tool";
  content: string;
  /** Data addresses of pictures. Each provider wants them in its own form. */
  images?: string[];
  reasoning?: string;
  reasoning_content?: string;
  anthropic_content_blocks?: AnthropicContentBlock[];
  tool_calls?: ToolCall[];
  tool_call_id?: string;
  name?: string;
}

export interface AgentModel {
  id: string;
  name: string;
  /** How its provider calls it. */
  modelId: string;
  /** The longest reply; without it the provider decides. */
  maxTokens?: number;
}

/** An account at a model provider, with the models that are used there. */
export interface AgentConfig {
  id: string;
  name: string;
  provider: string;
  baseUrl: string;
  /** Only in memory: it is kept in the credential store. */
  apiKey: string;
  /** Records from the time when an agent had one model lack it. */
  models?: AgentModel[];
  displayName?: string;
  modelName?: string;
  maxTokens?: number;
}

/** A model with what is needed to ask it. */
export interface FlattenedModel {
  id: string;
  agentId: string;
  provider: string;
  baseUrl?: string;
  apiKey: string;
  /** How its provider calls it. */
  modelName: string;
  displayName: string;
  maxTokens?: number;
}

/** A stored conversation. */
export interface ChatSession {
  id: string;
  title: string;
  messages: ChatMessage[];
  /** Milliseconds since the epoch. */
  updatedAt: number;
}

/** The project as it was before the agent answered a message. */
export interface SessionSnapshot {
  messageId: string;
  projectJson: string;
  /** Its costumes and sounds, which stay in memory for as long as it can come back. */
  assets?: readonly AssetLike[];
  /** Stands for the project that was open, and for no other. */
  project?: object;
  attachments: ChatAttachment[];
  inputText: string;
  createdAt: number;
}
