/*
 * Joins one store of agents, which the first call makes and later calls share, with the state of
 * the settings around it. What the store holds comes in through useStore, so a change there
 * renders the caller again; whether the settings are shown and which agent is edited belong to
 * each caller alone. The handlers pass changes to the store first and then bring the selected
 * model and the edited agent in line with them.
 */
import { useState } from "react";
import { downloadBlob } from "../../../../lib/download-blob.ts";
import type { AgentConfig } from "../chat/types.ts";
import { exportFile, importedAgent, modelsOf } from "./agent-records.ts";
import { AgentsStore } from "./agents-store.ts";
import { useStore } from "./store.ts";

let shared: AgentsStore | undefined;

/** The agents with what the settings do to them. */
export function useAgentStore() {
  const store = (shared ??= new AgentsStore());
  const { agents, areKeysForgotten, areKeysRead, currentModelId, flattenedModels } = useStore(store);
  const [showSettings, setShowSettings] = useState(false);
  const [editingAgent, setEditingAgent] = useState<AgentConfig | null>(null);

  // An agent without models selects the empty id, which handleSaveAgent takes for no selection.
  const selectFirstOf = (agent: AgentConfig) => store.select(modelsOf(agent)[0]?.id ?? "");

  const handleSaveAgent = (agent: AgentConfig): void => {
    store.save(agent);
    if (agent.id === editingAgent?.id || !currentModelId) selectFirstOf(agent);
    setEditingAgent(null);
  };

  const handleDeleteAgent = (agentId: string): void => {
    // The last agent can't be deleted.
    if (agents.length < 2) return;
    store.delete(agentId);
    if (editingAgent?.id === agentId) setEditingAgent(null);
  };

  const handleExportAgent = (agentId: string): void => {
    const agent = agents.find(({ id }) => id === agentId);
    if (!agent) return;
    const { name, text } = exportFile(agent);
    void downloadBlob(name, new Blob([text], { type: "application/json" }));
  };

  const handleImportAgents = async (file: File): Promise<void> => {
    // A file that can't be read rejects the promise here, before anything is saved or selected.
    const agent = importedAgent(await file.text());
    store.save(agent);
    selectFirstOf(agent);
    setEditingAgent(agent);
  };

  return {
    agents,
    areKeysForgotten,
    areKeysRead,
    flattenedModels,
    currentModelId,
    setCurrentModelId: store.select,
    currentAgent: flattenedModels.find(({ id }) => id === currentModelId) ?? flattenedModels[0] ?? null,
    showSettings,
    setShowSettings,
    editingAgent,
    setEditingAgent,
    handleSaveAgent,
    handleDeleteAgent,
    handleExportAgent,
    handleImportAgents,
  };
}
