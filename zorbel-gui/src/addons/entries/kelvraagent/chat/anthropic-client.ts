/*
 * Turns a conversation into a request of content blocks, streams the reply and puts it together
 * again. Earlier messages become user and assistant messages, while system texts go into a field
 * of their own. The events of the stream pass one by one through a builder made for that request,
 * which reports new pieces to the request's callbacks and fills two views at once: plain text with
 * tool calls, and numbered blocks. The blocks are kept in the reply so that a later request can
 * give them back, with signatures. The builder may be finished only after the stream has ended.
 */
import {
  type ChatRequest,
  type ChatResponse,
  CUT_SHORT,
  copiesOf,
  endpointOf,
  errorOf,
  parsePayload,
  parseRecord,
  type Reply,
  streamRequest,
} from "./stream.ts";
import type { AnthropicContentBlock, ApiMessage, ToolCall } from "./types.ts";

type RequestBlock =
  | AnthropicContentBlock
  | { type: "image"; source: { type: "base64"; media_type: string; data: string } }
  | { type: "tool_result"; tool_use_id: string; content: string };

interface RequestMessage {
  role: "user" | "assistant";
  content: RequestBlock[];
}

/**
 * One shape for the different events of the stream. Nearly all is optional, because the JSON is
 * not checked and servers leave fields out.
 */
interface Payload {
  type?: string;
  index?: number | null;
  error?: unknown;
  content_block?: {
    type: string;
    text?: string;
    thinking?: string;
    signature?: string;
    data?: string;
    id?: string;
    name?: string;
    input?: unknown;
  };
  delta?: {
    type?: string;
    text?: string;
    thinking?: string;
    signature?: string;
    partial_json?: string;
    stop_reason?: string;
  };
}

const DEFAULT_TOKENS = 4096;
const THINKING_TOKENS = 2048;
/** Providers refuse to think less. */
const LEAST_THINKING_TOKENS = 1024;

/** Models put empty lines before their calls, and providers refuse a conversation that gives them back. */
const hasWords = (text: string | null | undefined): text is string => Boolean(text?.trim());

/** The blocks of an earlier reply. */
function* assistantBlocks(message: ApiMessage, provider: string): Iterable<AnthropicContentBlock> {
  const { anthropic_content_blocks: blocks = [], content, reasoning, tool_calls: calls = [] } = message;
  // One provider signs its thoughts and refuses others. The rest need not sign them, and may want them back.
  const needsSignature = provider === "anthropic";
  // A reply without kept blocks is rebuilt from its plain fields: thoughts first, then text, then
  // calls. Arguments that cannot be parsed become an empty object, as a call's input has to be
  // one.
  if (!blocks.length) {
    if (reasoning && !needsSignature) yield { type: "thinking", thinking: reasoning };
    if (hasWords(content)) yield { type: "text", text: content };
    for (const { id, function: call } of calls) {
      yield { type: "tool_use", id, name: call.name, input: parseRecord(call.arguments) ?? {} };
    }
    return;
  }
  // Counts the tool blocks passed so far. If no call has the id of the second tool block, it is
  // paired with calls[1] by its place.
  let uses = 0;
  for (const block of blocks) {
    if (block.type === "thinking") {
      // A thought without a signature is left out for the provider that demands one, and given
      // back to the others.
      if (block.thinking && (block.signature || !needsSignature)) yield block;
    } else if (block.type === "redacted_thinking" || (block.type === "text" && hasWords(block.text))) yield block;
    else if (block.type === "tool_use") {
      const call = calls.find(({ id }) => id === block.id) ?? calls[uses];
      uses++;
      // The block's own input goes first. If it is empty, the arguments text of the paired call is
      // parsed instead.
      const own = parseRecord(block.input) ?? {};
      const input = Object.keys(own).length ? own : (parseRecord(call?.function.arguments) ?? {});
      yield { type: "tool_use", id: block.id ?? "", name: block.name ?? "", input };
    }
  }
}

/**
 * Splits a data address: "data:image/png;base64," followed by the data gives the type "image/png"
 * and the rest as data. An address of another form gives two empty strings.
 */
function pictureBlock(address: string): RequestBlock {
  const [, type = "", data = ""] = address.match(/^data:([^;]+);base64,(.*)$/) ?? [];
  return { type: "image", source: { type: "base64", media_type: type, data } };
}

/** Neighbours of one side become one message. */
function anthropicMessages(messages: readonly ApiMessage[], provider: string): RequestMessage[] {
  const built: RequestMessage[] = [];
  // Two tool results in a row, followed by a user's text, thus become one user message with three
  // blocks.
  const add = (role: RequestMessage["role"], block: RequestBlock) => {
    if (built.at(-1)?.role === role) built.at(-1)!.content.push(block);
    else built.push({ role, content: [block] });
  };
  for (const message of messages) {
    // These texts travel in the system field of the request body.
    if (message.role === "system") continue;
    if (message.role === "tool") {
      add("user", { type: "tool_result", tool_use_id: message.tool_call_id ?? "", content: message.content ?? "" });
    } else if (message.role === "assistant")
      for (const block of assistantBlocks(message, provider)) add("assistant", block);
    else if (hasWords(message.content)) add("user", { type: "text", text: message.content });
    // Stands outside the branches, so pictures of a tool message are sent too, right after its
    // result and in the same user message.
    for (const image of message.images ?? []) add("user", pictureBlock(image));
  }
  return built;
}

/** Puts the pieces of a streamed reply together. */
class ReplyBuilder {
  /**
   * Text and thoughts of several blocks run together here, while the blocks below keep them apart.
   */
  readonly reply: Reply & { reasoning: string } = { role: "assistant", content: "", reasoning: "" };
  /** By the provider's numbers, which need not follow each other. */
  readonly blocks = new Map<number, AnthropicContentBlock>();
  readonly calls: ToolCall[] = [];
  /**
   * Holds the same objects as the list of calls, so a change through one is seen in the other.
   */
  private readonly callAt = new Map<number, ToolCall>();
  /** What came of a call's arguments piece by piece. It replaces those that the call began with. */
  private readonly pieces = new Map<ToolCall, string>();
  /**
   * Set by message_stop. Without it, the end of the stream does not count as the end of the reply.
   */
  isComplete = false;
  isCut = false;

  constructor(private readonly request: ChatRequest) {}

  take(payload: Payload): void {
    const { content_block: block, delta } = payload;
    // The highest number so far, or -1 before the first block. Without numbers, a start takes the
    // next one and a delta stays with the last: the first start gives -1 + 1 = 0, its deltas 0,
    // the second start 1.
    const last = Math.max(-1, ...this.blocks.keys());
    // Some servers number nothing.
    const index = payload.index ?? last + Number(payload.type === "content_block_start");
    if (payload.type === "error") throw errorOf(payload.error);
    if (payload.type === "message_stop") this.isComplete = true;
    if (delta?.stop_reason === "max_tokens") this.isCut = true;
    if (payload.type === "content_block_start" && block) this.start(index, block);
    if (payload.type === "content_block_delta" && delta) this.add(index, delta);
  }

  /**
   * A block may already bring content when it starts. It takes the same way as later pieces, so
   * that the reply and the callbacks get it too.
   */
  private start(index: number, block: NonNullable<Payload["content_block"]>): void {
    if (block.type === "text") this.text(index, block.text ?? "");
    else if (block.type === "thinking") {
      this.thinking(index, block.thinking ?? block.text ?? "");
      if (block.signature) this.sign(index, block.signature);
    } else if (block.type === "redacted_thinking" && block.data) {
      // Not readable as a thought, so it is not reported; it is kept to be given back unchanged.
      this.blocks.set(index, { type: block.type, data: block.data });
    } else if (block.type === "tool_use") {
      const { id = "", name = "" } = block;
      const input = parseRecord(block.input) ?? {};
      // An empty input gives an empty text and not "{}", so a call whose arguments are still to
      // come does not look finished.
      const text = Object.keys(input).length ? JSON.stringify(input) : "";
      const call: ToolCall = { id, type: "function", function: { name, arguments: text } };
      this.calls.push(call);
      this.callAt.set(index, call);
      this.blocks.set(index, { type: "tool_use", id, name, input });
      this.request.onToolCallsDelta?.(copiesOf(this.calls));
    }
  }

  private add(index: number, delta: NonNullable<Payload["delta"]>): void {
    if (delta.type === "text_delta") this.text(index, delta.text ?? "");
    else if (delta.type === "thinking_delta") this.thinking(index, delta.thinking ?? delta.text ?? "");
    else if (delta.type === "signature_delta" && delta.signature) this.sign(index, delta.signature);
    else if (typeof delta.partial_json === "string") {
      // A piece whose number belongs to no call goes to the latest call.
      const call = this.callAt.get(index) ?? this.calls.at(-1);
      // An empty piece must stop here: it would otherwise replace the arguments that the call
      // began with by an empty text.
      if (!call || !delta.partial_json) return;
      // The pieces '{"x":' and '1}' give '{"x":1}'. In between the text is no valid JSON, so
      // parsing waits for finish.
      const text = (this.pieces.get(call) ?? "") + delta.partial_json;
      this.pieces.set(call, text);
      call.function.arguments = text;
      this.request.onToolCallsDelta?.(copiesOf(this.calls));
    }
  }

  /**
   * Appends to the text block of that number or makes one. The callback gets the new piece alone,
   * not the text so far.
   */
  private text(index: number, text: string): void {
    const block = this.blocks.get(index);
    if (block?.type === "text") block.text += text;
    else this.blocks.set(index, { type: "text", text });
    this.reply.content += text;
    if (text) this.request.onTextDelta?.(text);
  }

  /**
   * Makes the block if there is none, so a signature that comes before its thought has a place.
   */
  private thinkingAt(index: number): Extract<AnthropicContentBlock, { type: "thinking" }> {
    const block = this.blocks.get(index);
    if (block?.type === "thinking") return block;
    const made = { type: "thinking" as const, thinking: "" };
    this.blocks.set(index, made);
    return made;
  }

  private thinking(index: number, text: string): void {
    this.thinkingAt(index).thinking += text;
    this.reply.reasoning += text;
    if (text) this.request.onReasoningDelta?.(text);
  }

  private sign(index: number, signature: string): void {
    this.thinkingAt(index).signature = signature;
  }

  /**
   * Brings the calls' arguments into their blocks. Where they cannot be parsed, the block keeps
   * the input it started with.
   */
  finish(): Reply {
    for (const [index, call] of this.callAt) {
      const block = this.blocks.get(index);
      const input = parseRecord(call.function.arguments);
      if (block?.type === "tool_use" && input) block.input = input;
    }
    const calls = copiesOf(this.calls);
    if (calls.length) this.reply.tool_calls = calls;
    // A map keeps the order of insertion, so the blocks are sorted by number to stand as the model
    // gave them.
    this.reply.anthropic_content_blocks = [...this.blocks].sort(([a], [b]) => a - b).map(([, block]) => block);
    return this.reply;
  }
}

/** Asks providers that speak the form of messages with content blocks. */
export class AnthropicClient {
  async sendChatCompletion(request: ChatRequest): Promise<ChatResponse> {
    const { agent, enableReasoning, messages, signal, tools } = request;
    const { baseUrl = "", modelName, provider } = agent;
    const apiKey = agent.apiKey.trim();
    // Zero counts as not set. With 4096 the thinking budget below is 2048. With 1500, half is 750,
    // raised to 1024, which still fits. With 1000 the budget of 1024 exceeds the whole, so
    // thinking is not enabled.
    const maxTokens = agent.maxTokens || DEFAULT_TOKENS;
    // Thinking has to leave room for the answer.
    const budget = Math.max(LEAST_THINKING_TOKENS, Math.min(THINKING_TOKENS, Math.floor(maxTokens / 2)));
    // For these, a request without thinking says so explicitly; for others the field is left out.
    const mayThink = provider === "custom_anthropic" || baseUrl.includes("deepseek");
    const body = {
      model: modelName,
      system: messages.flatMap(({ content, role }) => (role === "system" ? content : [])).join("\n\n"),
      max_tokens: maxTokens,
      stream: true,
      messages: anthropicMessages(messages, provider),
      ...(enableReasoning && maxTokens > budget
        ? { thinking: { type: "enabled", budget_tokens: budget } }
        : mayThink
          ? { thinking: { type: "disabled" } }
          : {}),
      tools: tools?.map(({ function: { description, name, parameters } }) => ({
        name,
        description,
        input_schema: parameters,
      })),
    };
    // Anthropic takes the key in a header of its own and answers calls straight from a browser
    // only with the last of these headers.
    const headers: Record<string, string> =
      provider === "anthropic"
        ? {
            "x-api-key": apiKey,
            "anthropic-version": "2023-06-01",
            "anthropic-dangerous-direct-browser-access": "true",
          }
        : { Authorization: `Bearer ${apiKey}` };
    const builder = new ReplyBuilder(request);
    await streamRequest(endpointOf(baseUrl, "/messages"), headers, body, signal, (text) => {
      const payload = parsePayload<Payload>(text);
      if (payload) builder.take(payload);
    });
    // After an abort, what has arrived so far is returned instead of an error. Reaching the token
    // limit is no error either; isCut reports it.
    if (!builder.isComplete && !signal?.aborted) throw new Error(CUT_SHORT);
    return { choices: [{ message: builder.finish() }], isCut: builder.isCut };
  }
}
