import { defineMessages } from "react-intl";
import { sharedMessages } from "../../../../lib/shared-messages.ts";
import { messageOf } from "../message-of.ts";
import { agentText } from "../texts.ts";
import { type AgentTools, executeAgentTool, nameNumber } from "../tools/agent-tools.ts";
import { agentToolSchemas } from "../tools/schemas.ts";
import { AnthropicClient } from "./anthropic-client.ts";
import { askForLess } from "./ask-for-less.ts";
import { anthropicProviders, buildApiMessages, createMessageId, ProjectLeft, sanitizeChatHistory } from "./messages.ts";
import { OpenAICompatibleClient } from "./openai-client.ts";
import { type ChatRequest, ProviderError, parseRecord } from "./stream.ts";
import { agentSystemPrompt } from "./system-prompt.ts";
import type { ApiMessage, ChatMessage, Failure, FlattenedModel, ToolCall } from "./types.ts";

/** A tool's result is sent again with every request. So many letters are some thousands of tokens. */
const LONGEST_RESULT = 100_000;
/** Of one text in it, so that all others still have room. */
const LONGEST_TEXT = 40_000;

const notes = defineMessages({
  cut: {
    id: "gui.agent.replyCut",
    defaultMessage: "The reply was cut off: it reached the limit of tokens. The limit can be raised in the settings.",
    description: "Below a reply of the agent's model",
  },
});

/** How often a reply that is coming in is shown. */
const INTERVAL = 50;

export interface ChatRun {
  agent: FlattenedModel;
  enableReasoning: boolean;
  tools: AgentTools | null;
  signal: AbortSignal;
  /** The conversation with the user's message at its end. */
  messages: readonly ChatMessage[];
  publish(messages: ChatMessage[]): void;
}

const CUT_CALL =
  "Error: Your reply reached its token limit in the middle of this call, so nothing was done. Send smaller patches, one script at a time.";

const LEFT_CALL = "Error: Another project was opened meanwhile, so nothing was done.";

/** The arguments of a call. Models send none at all when there are none. */
function readArguments(text: string): Record<string, unknown> {
  const failed = (reason: string) => new Error(`Invalid tool arguments: ${reason}`);
  let given: unknown;
  try {
    given = text === "" ? {} : JSON.parse(text);
  } catch (error) {
    throw failed(messageOf(error));
  }
  if (!given || typeof given !== "object" || Array.isArray(given)) throw failed("Tool arguments must be a JSON object");
  return given as Record<string, unknown>;
}

const shorten = (text: string, limit: number): string =>
  text.length <= limit
    ? text
    : `${text.slice(0, limit)}\n... [${text.length - limit} more characters. Ask for a smaller part.]`;

function writeResult(result: unknown): string {
  const shortenText = (key: string, value: unknown) =>
    typeof value === "string" ? shorten(value, LONGEST_TEXT) : nameNumber(key, value);
  return shorten(typeof result === "object" ? JSON.stringify(result, shortenText) : String(result), LONGEST_RESULT);
}

async function runCall(tools: AgentTools | null, { function: call }: ToolCall): Promise<string> {
  try {
    const result = await executeAgentTool(tools, call.name, readArguments(call.arguments));
    try {
      return writeResult(result);
    } catch (error) {
      return `Error: Tool result could not be serialized: ${messageOf(error)}`;
    }
  } catch (error) {
    return `Error: ${messageOf(error)}`;
  }
}

/** The time of thinking ends with the first word or call, not with the last. */
const endReasoning = ({ reasoning, reasoningEndedAt, reasoningStartedAt }: ChatMessage): Partial<ChatMessage> =>
  reasoning && reasoningStartedAt ? { reasoningEndedAt: reasoningEndedAt ?? Date.now() } : {};

/** Asks the model again and again until it wants no more tools. */
export class ChatLoop {
  private messages: ChatMessage[];
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly run: ChatRun) {
    this.messages = [...run.messages];
  }

  private show(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.run.publish(this.messages);
  }

  private showSoon(): void {
    this.timer ??= setTimeout(() => this.show(), INTERVAL);
  }

  private append(message: Omit<ChatMessage, "id">): void {
    this.messages = [...this.messages, { id: createMessageId(), ...message }];
    this.show();
  }

  /** Entries are never changed in place, since others hold the list. */
  private changeLast(change: (last: ChatMessage) => Partial<ChatMessage>): void {
    const last = this.messages.at(-1)!;
    this.messages = [...this.messages.slice(0, -1), { ...last, ...change(last) }];
  }

  async start(): Promise<void> {
    try {
      while (await this.turn());
    } catch (error) {
      if (this.run.signal.aborted || (error as Error)?.name === "AbortError") this.stop();
      else {
        // Half a call would look as if it was still running.
        this.messages = sanitizeChatHistory(this.messages);
        const failure = error instanceof ProviderError ? error.failure : "other";
        this.fail(this.withoutKey(messageOf(error)), failure);
      }
    } finally {
      if (this.timer) this.show();
    }
  }

  /** Some providers repeat the key that they refuse, and conversations are stored and exported. */
  private withoutKey(text: string): string {
    const apiKey = this.run.agent.apiKey.trim();
    // Short ones are none, but words that a provider without keys was given instead.
    return apiKey.length > 7 ? text.replaceAll(apiKey, "***") : text;
  }

  private fail(reason: string, failure: Failure): void {
    this.append({ role: "assistant", content: `Error: ${reason}`, failure });
  }

  /** What has arrived stays; calls that nobody ran do not. */
  private stop(): void {
    const { content, reasoning, role, tool_calls: calls } = this.messages.at(-1)!;
    if (role === "assistant" && !content && !reasoning && !calls?.length) this.messages = this.messages.slice(0, -1);
    this.messages = sanitizeChatHistory(this.messages);
    const { reason } = this.run.signal;
    if (reason instanceof ProjectLeft) this.fail(agentText(sharedMessages.otherProject), "project");
    else this.show();
  }

  /** Tells whether the model waits for results. */
  private async turn(): Promise<boolean> {
    const { agent, enableReasoning, signal, tools } = this.run;
    signal.throwIfAborted();
    const options = { includeAssistantMetadata: enableReasoning, provider: agent.provider };
    const system: ApiMessage = { role: "system", content: agentSystemPrompt };
    const messages = [system, ...buildApiMessages(this.messages, options)];
    this.append({
      role: "assistant",
      content: "",
      reasoning: "",
      ...(enableReasoning ? { reasoningStartedAt: Date.now() } : {}),
    });
    const client = anthropicProviders.has(agent.provider) ? new AnthropicClient() : new OpenAICompatibleClient();
    const request: ChatRequest = {
      agent,
      messages,
      tools: agentToolSchemas,
      toolChoice: "auto",
      enableReasoning,
      signal,
      onReasoningDelta: (text) => {
        this.changeLast(({ reasoning = "", reasoningStartedAt = Date.now() }) => {
          return { reasoning: reasoning + text, reasoningStartedAt };
        });
        this.showSoon();
      },
      onTextDelta: (text) => {
        this.changeLast((last) => ({ content: last.content + text, ...endReasoning(last) }));
        this.showSoon();
      },
      onToolCallsDelta: (calls) => {
        this.changeLast((last) => ({ tool_calls: calls, ...endReasoning(last) }));
        this.showSoon();
      },
    };
    const response = await askForLess(request, (asked) => client.sendChatCompletion(asked));
    const { isCut } = response;
    const { message } = response.choices[0];
    const calls = message.tool_calls ?? [];
    this.changeLast((last) => ({
      ...message,
      content: [message.content || last.content, isCut ? agentText(notes.cut) : ""].filter(Boolean).join("\n\n"),
      reasoning: message.reasoning || last.reasoning,
      tool_calls: calls.length ? calls : undefined,
      ...endReasoning({ ...last, reasoning: message.reasoning || last.reasoning }),
    }));
    this.show();
    const [asked, { content, reasoning }] = this.messages.slice(-2) as [ChatMessage, ChatMessage];
    // Whoever asked would wait for ever. Behind steps, silence says that they were all.
    if (asked.role === "user" && !calls.length && !content.trim() && !reasoning?.trim()) throw new Error("");
    for (const call of calls) {
      this.append({ role: "tool", tool_call_id: call.id, name: call.function.name, content: "" });
      const isUnfinished = isCut && call === calls.at(-1) && !parseRecord(call.function.arguments);
      const isLeft = signal.reason instanceof ProjectLeft;
      const content = isLeft ? LEFT_CALL : isUnfinished ? CUT_CALL : await runCall(tools, call);
      this.changeLast(() => ({ id: createMessageId(), content }));
      this.show();
    }
    // A result without an id can never reach the model, so it would ask for the same again.
    return calls.some(({ id }) => id);
  }
}
