/*
 * Lists the saved agents, each with its provider, its models and buttons to edit, export or delete
 * it. It keeps no state: the buttons only call back to the parent, which has to pass a new list
 * for anything to change. The last remaining agent cannot be deleted here, as its button is
 * disabled below two.
 */
import type { AgentConfig } from "../chat/types.ts";
import { modelsOf } from "../stores/agent-records.ts";
import { findProvider } from "../stores/providers.ts";
import { msg } from "../texts.ts";
import styles from "./settings-center.module.css";

interface Props {
  agents: readonly AgentConfig[];
  /**
   * Gets the whole record, while the other two get only the id.
   */
  onEdit: (agent: AgentConfig) => void;
  onExport: (id: string) => void;
  onDelete: (id: string) => void;
}

/**
 * Keys of model rows include the place, so two models with the same id stay distinct. A limit of
 * 4096 is shown after the model id; without one the id stands alone.
 */
export function AgentList({ agents, onDelete, onEdit, onExport }: Props) {
  return (
    <section className={styles.card}>
      <h3>{msg("settings.agents")}</h3>
      <p className={styles.hint}>{msg("settings.one-remains")}</p>
      {agents.map((agent) => (
        <article key={agent.id} className={styles.agent}>
          <div className={styles.toolbar}>
            <div className={styles.agentName}>
              <strong>{agent.name || agent.displayName}</strong>
              <span>{findProvider(agent.provider)?.label ?? agent.provider}</span>
            </div>
            <div className={styles.actions}>
              <button type="button" onClick={() => onEdit(agent)}>
                {msg("settings.edit")}
              </button>
              <button type="button" onClick={() => onExport(agent.id)}>
                {msg("settings.export")}
              </button>
              <button
                className={styles.danger}
                disabled={agents.length < 2}
                type="button"
                onClick={() => onDelete(agent.id)}
              >
                {msg("settings.delete")}
              </button>
            </div>
          </div>
          {modelsOf(agent).map(({ id, maxTokens, modelId, name }, place) => (
            <div key={`${place} ${id}`} className={styles.model}>
              <span>{name}</span>
              <span dir="ltr">{maxTokens ? `${modelId} · ${maxTokens}` : modelId}</span>
            </div>
          ))}
        </article>
      ))}
    </section>
  );
}
