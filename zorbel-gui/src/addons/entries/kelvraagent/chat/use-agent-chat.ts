import { useEffect, useRef, useState } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { AgentTools } from "../tools/agent-tools.ts";
import { ChatLoop } from "./chat-loop.ts";
import { anthropicProviders, createMessageId, openAICompatibleProviders, sanitizeChatHistory } from "./messages.ts";
import type { ChatAttachment, ChatMessage, FlattenedModel, SessionSnapshot } from "./types.ts";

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
    const refuse = (content: string) =>
      void updateSessionMessages([...messages, { id: createMessageId(), role: "assistant", content }]);
    if (!agent) return refuse("Error: 当前没有可用的 AI Agent，请先在设置中添加或恢复一个 Agent。");
    if (!openAICompatibleProviders.has(agent.provider) && !anthropicProviders.has(agent.provider)) {
      return refuse(
        `Error: 当前 Provider '${agent.provider}' 暂未接入。请改用 OpenAI、智谱、DeepSeek 或 Custom(OpenAI-compatible)。`,
      );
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
