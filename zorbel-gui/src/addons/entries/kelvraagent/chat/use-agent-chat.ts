import { useEffect, useRef, useState } from "react";
import { defineMessages } from "react-intl";
import type { VirtualMachine } from "#runtime/vm.ts";
import { agentText } from "../texts.ts";
import { AgentTools } from "../tools/agent-tools.ts";
import { ChatLoop } from "./chat-loop.ts";
import { anthropicProviders, createMessageId, openAICompatibleProviders, sanitizeChatHistory } from "./messages.ts";
import type { ChatAttachment, ChatMessage, FlattenedModel, SessionSnapshot } from "./types.ts";

const texts = defineMessages({
  noAgent: {
    id: "gui.agent.noAgent",
    defaultMessage: "No AI agent is available. Add or restore one in the settings.",
    description: "Answer to a message when there is no model",
  },
  noClient: {
    id: "gui.agent.noClient",
    defaultMessage:
      'The provider "{provider}" is not supported yet. Use OpenAI, Zhipu, DeepSeek or Custom (OpenAI-compatible).',
    description: "Answer to a message when the model's provider is unknown",
  },
});

interface Settings {
  messages: readonly ChatMessage[];
  currentAgent?: FlattenedModel | null;
  /** Without an id the open session is meant, or a new one; gives its id. */
  updateSessionMessages(messages: ChatMessage[], sessionId?: string): string;
  appendSessionSnapshot(snapshot: SessionSnapshot, sessionId: string): void;
  enableReasoning: boolean;
  vm?: VirtualMachine | null;
}

/** The conversation of the agent's window: its input, and the loop that answers. */
export function useAgentChat(settings: Settings) {
  const { vm } = settings;
  const [inputText, setInputText] = useState("");
  const [attachments, setAttachments] = useState<ChatAttachment[]>([]);
  const [isGenerating, setGenerating] = useState(false);
  const running = useRef<AbortController | null>(null);
  const tools = useRef<AgentTools | null>(null);
  if (vm) tools.current ??= new AgentTools(vm);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another runtime means another project to work in
  useEffect(() => () => running.current?.abort(), [vm]);

  const handleSend = async (): Promise<void> => {
    const { appendSessionSnapshot, currentAgent: agent, enableReasoning, messages, updateSessionMessages } = settings;
    if (running.current || (!inputText.trim() && !attachments.length)) return;
    const refuse = (reason: string) =>
      void updateSessionMessages([
        ...messages,
        { id: createMessageId(), role: "assistant", content: `Error: ${reason}` },
      ]);
    if (!agent) return refuse(agentText(texts.noAgent));
    if (!openAICompatibleProviders.has(agent.provider) && !anthropicProviders.has(agent.provider)) {
      return refuse(agentText(texts.noClient, { provider: agent.provider }));
    }
    if (!messages.length) tools.current?.forgetReading();
    const message: ChatMessage = { id: createMessageId(), role: "user", content: inputText, attachments };
    const conversation = [...sanitizeChatHistory(messages), message];
    const sessionId = updateSessionMessages(conversation);
    const projectJson = vm?.toJSON() ?? "";
    appendSessionSnapshot(
      { messageId: message.id, projectJson, attachments, inputText, createdAt: Date.now() },
      sessionId,
    );
    setInputText("");
    setAttachments([]);
    setGenerating(true);
    const stopper = new AbortController();
    running.current = stopper;
    try {
      const publish = (next: ChatMessage[]) => void updateSessionMessages(next, sessionId);
      const run = {
        agent,
        enableReasoning,
        tools: tools.current,
        signal: stopper.signal,
        messages: conversation,
        publish,
      };
      await new ChatLoop(run).start();
    } finally {
      running.current = null;
      setGenerating(false);
    }
  };

  const handleStopGenerating = (): void => running.current?.abort();

  return { inputText, setInputText, isGenerating, attachments, setAttachments, handleSend, handleStopGenerating };
}
