import { putSecret, readSecret } from "../../../../lib/credential-store.ts";
import type { AgentConfig, FlattenedModel } from "../chat/types.ts";
import { defaultAgents, flattenModels, modelsOf, readAgents } from "./agent-records.ts";
import { onNews, tellOtherWindows } from "./other-windows.ts";
import { Store } from "./store.ts";
import { readStored, writeStored } from "./stored.ts";

const AGENTS_KEY = "AI_ASSISTANT_AGENTS";
const SELECTION_KEY = "AI_ASSISTANT_CURRENT_AGENT_ID";

const secretName = (agentId: string): string => `agent:${agentId}`;

interface AgentsState {
  /** Each with its key, as soon as that is read. */
  agents: readonly AgentConfig[];
  flattenedModels: readonly FlattenedModel[];
  /** The selected model. Each editor window has its own. */
  currentModelId: string;
  /** The credential store answers later than the local storage. */
  areKeysRead: boolean;
  /** The system keeps no secrets, so keys have to be entered again after a restart. */
  areKeysForgotten: boolean;
}

/** The configured agents, which all editor windows share, and the model that is asked. */
export class AgentsStore extends Store<AgentsState> {
  private readonly keys = new Map<string, string>();
  private writing = Promise.resolve();
  /** A full local storage may have refused the last change. It holds for this window then. */
  private isStored = true;

  constructor() {
    super({
      agents: [],
      flattenedModels: [],
      currentModelId: readStored(SELECTION_KEY, ""),
      areKeysRead: false,
      areKeysForgotten: false,
    });
    this.show(this.readAgents());
    void this.readKeys();
    globalThis.addEventListener?.("storage", ({ key }) => {
      if (key !== AGENTS_KEY && key !== null) return;
      this.show(this.readAgents());
      void this.readKeys();
    });
    onNews((news) => {
      if ("changedKeyOf" in news) void this.readKeys();
    });
  }

  private readAgents(): AgentConfig[] {
    const agents = readAgents(readStored<readonly unknown[]>(AGENTS_KEY, defaultAgents));
    if (!agents.some(({ apiKey }) => apiKey)) return agents;
    // Keys once stood in the local storage.
    for (const { apiKey, id } of agents) if (apiKey) this.keepKey(id, apiKey);
    const clean = agents.map((agent) => ({ ...agent, apiKey: "" }));
    writeStored(AGENTS_KEY, clean);
    return clean;
  }

  private async readKeys(): Promise<void> {
    const { writing } = this;
    await writing;
    const ids = this.state.agents.map(({ id }) => id);
    const keys = await Promise.all(ids.map((id) => readSecret(secretName(id))));
    // A key that was entered meanwhile is newer than what was read.
    if (writing !== this.writing) return this.readKeys();
    for (const [i, id] of ids.entries()) this.keys.set(id, keys[i]!);
    this.set({ areKeysRead: true });
    this.show(this.state.agents);
  }

  private keepKey(agentId: string, key: string): void {
    this.keys.set(agentId, key);
    this.writing = putSecret(secretName(agentId), key).then((isKept) => {
      if (key) this.set({ areKeysForgotten: !isKept });
      tellOtherWindows({ changedKeyOf: agentId });
    });
  }

  private show(stored: readonly AgentConfig[]): void {
    const agents = (stored.length ? stored : defaultAgents).map((agent) => {
      return { ...agent, apiKey: this.keys.get(agent.id) ?? "" };
    });
    const flattenedModels = flattenModels(agents);
    const isThere = flattenedModels.some(({ id }) => id === this.state.currentModelId);
    this.set({ agents, flattenedModels });
    if (!isThere) this.set({ currentModelId: flattenedModels[0]?.id ?? "" });
  }

  /** Changes the list as it is now, whichever window wrote it last. */
  private change(change: (agents: readonly AgentConfig[]) => readonly AgentConfig[]): void {
    const before = this.isStored ? this.readAgents() : this.state.agents;
    const agents = change(before).map((agent) => ({ ...agent, apiKey: "" }));
    this.isStored = writeStored(AGENTS_KEY, agents);
    this.show(agents);
  }

  readonly select = (modelId: string): void => {
    writeStored(SELECTION_KEY, modelId);
    this.set({ currentModelId: modelId });
  };

  /** Puts an agent into the place of the one with its id, or at the end. */
  readonly save = (agent: AgentConfig): void => {
    this.keepKey(agent.id, agent.apiKey);
    this.change((agents) => {
      const isKnown = agents.some(({ id }) => id === agent.id);
      return isKnown ? agents.map((other) => (other.id === agent.id ? agent : other)) : [...agents, agent];
    });
  };

  /** One always remains. */
  readonly delete = (agentId: string): void => {
    const { agents, currentModelId } = this.state;
    const deleted = agents.find(({ id }) => id === agentId);
    if (!deleted || agents.length < 2) return;
    this.keepKey(agentId, "");
    this.change((all) => all.filter(({ id }) => id !== agentId));
    const wasSelected = modelsOf(deleted).some(({ id }) => id === currentModelId);
    if (wasSelected) this.select(this.state.flattenedModels[0]?.id ?? "");
  };
}
