import { useEffect, useRef, useState } from "react";
import { defineMessages } from "react-intl";
import type { VirtualMachine } from "#runtime/vm.ts";
import { hold, isHeld } from "../stores/held.ts";
import { readStored, writeStored } from "../stores/stored.ts";
import { agentText } from "../texts.ts";
import type { AgentTools } from "../tools/agent-tools.ts";
import { canAsk, createMessageId, ProjectLeft, sanitizeChatHistory } from "./messages.ts";
import { takeSnapshot } from "./snapshots.ts";
import type { ChatAttachment, ChatMessage, Failure, FlattenedModel, SessionSnapshot } from "./types.ts";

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

/** What answers is large, and the window opens without it. */
async function loadAnswering() {
  const [{ AgentTools }, { ChatLoop }] = await Promise.all([
    import("../tools/agent-tools.ts"),
    import("./chat-loop.ts"),
  ]);
  return { AgentTools, ChatLoop };
}

interface Settings {
  currentSessionId: string;
  messages: readonly ChatMessage[];
  currentAgent?: FlattenedModel | null;
  /** Without an id the open session is meant, or a new one; gives its id. */
  updateSessionMessages(messages: ChatMessage[], sessionId?: string): string;
  /** The empty text closes the open session. */
  openSession(id: string): void;
  appendSessionSnapshot(snapshot: SessionSnapshot, sessionId: string): void;
  enableReasoning: boolean;
  /** The window was open when the page went, and goes on with what was being written in it. */
  wasLeftOpen: boolean;
  vm?: VirtualMachine | null;
}

const DRAFT_KEY = "KELVRAAGENT_DRAFT";

interface Run {
  sessionId: string;
  stopper: AbortController;
  /** Fulfilled when nothing more is written into the session. */
  ended: Promise<void>;
}

/** Held by the editor window whose agent writes into a session. */
const lockOf = (sessionId: string): string => `KELVRAAGENT_REPLY_${sessionId}`;

/** Why the model cannot be asked. */
function refusal(agent: FlattenedModel | null | undefined): string | null {
  if (!agent) return agentText(texts.noAgent);
  const { provider } = agent;
  return canAsk(provider) ? null : agentText(texts.noClient, { provider });
}

/** The conversation up to where the model has to go on: without failures, and without half a reply at its end. */
function unanswered(messages: readonly ChatMessage[]): ChatMessage[] {
  const clean = sanitizeChatHistory(messages.filter(({ failure }) => !failure));
  while (clean.at(-1)?.role === "assistant") clean.pop();
  return clean;
}

/** The conversation of the agent's window: its input, and the loop that answers. */
export function useAgentChat(settings: Settings) {
  const { vm } = settings;
  const [inputText, setInputText] = useState(() => (settings.wasLeftOpen ? readStored(DRAFT_KEY, "") : ""));
  useEffect(() => {
    // Each window writes its own, and the next one goes on with that of the last.
    const keep = () => writeStored(DRAFT_KEY, inputText);
    window.addEventListener("beforeunload", keep);
    return () => window.removeEventListener("beforeunload", keep);
  }, [inputText]);
  const [attachments, setAttachments] = useState<ChatAttachment[]>([]);
  const [run, setRun] = useState<Run | null>(null);
  const running = useRef<Run | null>(null);
  const isBeginning = useRef(false);
  const tools = useRef<AgentTools | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another runtime means another project to work in
  useEffect(() => () => running.current?.stopper.abort(), [vm]);

  const start = (agent: FlattenedModel, messages: readonly ChatMessage[], sessionId: string): void => {
    const { enableReasoning, updateSessionMessages } = settings;
    const stopper = new AbortController();
    const publish = (next: ChatMessage[]) => void updateSessionMessages(next, sessionId);
    const { signal } = stopper;
    const answer = async () => {
      const { AgentTools, ChatLoop } = await loadAnswering();
      if (vm) tools.current ??= new AgentTools(vm);
      await new ChatLoop({ agent, enableReasoning, tools: tools.current, signal, messages, publish }).start();
    };
    // What it knows and was asked to do is about the sprites of this one.
    const stopListening = vm?.listen({ PROJECT_LOADED: () => stopper.abort(new ProjectLeft()) });
    const release = hold(lockOf(sessionId));
    const ended = answer().finally(() => {
      release();
      stopListening?.();
      running.current = null;
      setRun(null);
    });
    running.current = { sessionId, stopper, ended };
    setRun(running.current);
  };

  const refuse = (reason: string, failure: Failure): void => {
    const entry: ChatMessage = {
      id: createMessageId(),
      role: "assistant",
      content: `Error: ${reason}`,
      failure,
    };
    settings.updateSessionMessages([...settings.messages, entry]);
  };

  /** Where the agent of another window is writing, one of the two replies would be lost: this one gets a copy. */
  const leaveTakenSession = async (): Promise<void> => {
    const { currentSessionId, openSession } = settings;
    isBeginning.current = true;
    if (currentSessionId && (await isHeld(lockOf(currentSessionId)))) openSession("");
    isBeginning.current = false;
  };

  const handleSend = async () => {
    const { appendSessionSnapshot, currentAgent: agent, messages, updateSessionMessages } = settings;
    if (running.current || isBeginning.current || (!inputText.trim() && !attachments.length)) return;
    const reason = refusal(agent);
    if (reason || !agent) return refuse(reason ?? "", "unsent");
    await leaveTakenSession();
    if (!messages.length) tools.current?.forgetReading();
    const message: ChatMessage = { id: createMessageId(), role: "user", content: inputText, attachments };
    const conversation = [...sanitizeChatHistory(messages), message];
    const sessionId = updateSessionMessages(conversation);
    appendSessionSnapshot(takeSnapshot(vm, message), sessionId);
    setInputText("");
    setAttachments([]);
    start(agent, conversation, sessionId);
  };

  /** Asks again after a failure. What the agent has done before it stays done. */
  const handleSendAgain = () => {
    const { appendSessionSnapshot, currentAgent: agent, messages, updateSessionMessages } = settings;
    const conversation = unanswered(messages);
    if (running.current || !conversation.length) return;
    const reason = refusal(agent);
    if (reason || !agent) return refuse(reason ?? "", "model");
    const sessionId = updateSessionMessages(conversation);
    const last = conversation.at(-1)!;
    // The agent has done nothing yet, but the user may have worked on meanwhile, which is not to be undone with it.
    if (last.role === "user") appendSessionSnapshot(takeSnapshot(vm, last), sessionId);
    start(agent, conversation, sessionId);
  };

  /** Fulfilled when the agent has laid down its work. */
  const handleStopGenerating = async (): Promise<void> => {
    running.current?.stopper.abort();
    await running.current?.ended;
  };

  return {
    inputText,
    setInputText,
    attachments,
    setAttachments,
    isGenerating: Boolean(run),
    /** The conversation that is being answered, which need not be the open one. */
    answeredSessionId: run?.sessionId,
    handleSend,
    handleSendAgain,
    handleStopGenerating,
  };
}
