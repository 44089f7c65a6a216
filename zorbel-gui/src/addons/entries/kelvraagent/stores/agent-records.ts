/*
 * Turns agent records between their shapes: stored, flattened for choosing a model, and exported
 * to a file. Older records carry a single model in their own fields, newer ones a list, and
 * modelsOf hides that difference. Stored data is read leniently, dropping what cannot be used,
 * while an imported file is refused as a whole when its shape is wrong. Both then go through
 * readAgent, which puts texts where texts are expected.
 */
import type { AgentConfig, AgentModel, FlattenedModel } from "../chat/types.ts";
import { msg } from "../texts.ts";
import { findProvider } from "./providers.ts";

const OLDEST_MODEL = "gpt-3.5-turbo";

export const defaultAgents: AgentConfig[] = [
  {
    id: "default-1",
    name: "OpenAI",
    provider: "openai",
    baseUrl: findProvider("openai")!.baseUrl,
    apiKey: "",
    models: [{ id: "default-1-model-1", name: "Default GPT-3.5", modelId: OLDEST_MODEL }],
  },
];

/**
 * Small random numbers have few digits: 0.5 is "0.i" in base 36, so its "i" is filled up to
 * "i000".
 */
export const newModelId = (): string => `${Date.now()}-${Math.random().toString(36).slice(2, 6).padEnd(4, "0")}`;

/** An agent's models. One without a list has its one model in the record itself. */
export function modelsOf({ displayName, id, maxTokens, modelName, models, name }: AgentConfig): AgentModel[] {
  // An empty list counts as a list too, and then the agent has no models.
  if (models) return models;
  // The id is derived from the agent's and not drawn at random, so a selected model is found again
  // at the next call.
  return [
    { id: `${id}-model`, name: displayName || name || "Default Model", modelId: modelName || OLDEST_MODEL, maxTokens },
  ];
}

export const flattenModels = (agents: readonly AgentConfig[]): FlattenedModel[] =>
  agents.flatMap((agent) =>
    modelsOf(agent).map(({ id, maxTokens, modelId, name }) => {
      const { apiKey, baseUrl, id: agentId, provider } = agent;
      return { id, agentId, provider, baseUrl, apiKey, modelName: modelId, displayName: name, maxTokens };
    }),
  );

/** What goes into a file: all but the key. */
export function exportFile(agent: AgentConfig): { name: string; text: string } {
  const content = {
    version: 1,
    exportedAt: new Date().toISOString(),
    agent: { ...agent, apiKey: "", models: modelsOf(agent) },
  };
  // A run of other characters becomes one hyphen, so "My GPT-4o" gives "ai-agent-my-gpt-4o.json".
  const name = (agent.name || "agent").replace(/[^a-zA-Z0-9_-]+/g, "-").toLowerCase();
  return { name: `ai-agent-${name}.json`, text: JSON.stringify(content, null, 2) };
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  Boolean(value) && typeof value === "object" && !Array.isArray(value);

const textOf = (value: unknown): string => (typeof value === "string" ? value : "");
const textIn = (value: unknown): string | undefined => textOf(value) || undefined;

/**
 * Fields it does not know are kept, since the spread comes first and the checked fields overwrite
 * it. A model's maxTokens of "4096" becomes 4096, while 0 or a word becomes undefined.
 */
function readAgent(agent: Record<string, unknown>): AgentConfig {
  const { models } = agent;
  return {
    ...agent,
    id: textOf(agent.id),
    name: textOf(agent.name),
    provider: textOf(agent.provider),
    baseUrl: textOf(agent.baseUrl),
    apiKey: textOf(agent.apiKey),
    displayName: textIn(agent.displayName),
    modelName: textIn(agent.modelName),
    models: Array.isArray(models)
      ? models.filter(isRecord).map((model) => ({
          ...model,
          id: textOf(model.id),
          name: textOf(model.name),
          modelId: textOf(model.modelId),
          maxTokens: Number(model.maxTokens) || undefined,
        }))
      : undefined,
  };
}

/** What is stored may be damaged, or of before. Whatever comes out of here can be shown. */
export const readAgents = (stored: readonly unknown[]): AgentConfig[] =>
  stored
    .filter(isRecord)
    .map(readAgent)
    .filter(({ id }) => id);

/** Reads a file that somebody has exported, or fails with a text for the user. */
export function importedAgent(text: string): AgentConfig {
  // Stays null when the text is not JSON, and the check below refuses null like any other wrong
  // content.
  let parsed: unknown = null;
  try {
    parsed = JSON.parse(text);
  } catch {}
  // An export wraps the agent in an outer record; a bare agent is accepted as well.
  const found = isRecord(parsed) && isRecord(parsed.agent) ? parsed.agent : parsed;
  const isAgent =
    isRecord(found) &&
    [found.provider, found.baseUrl, found.apiKey].every((value) => typeof value === "string") &&
    (found.models === undefined || (Array.isArray(found.models) && found.models.every(isRecord)));
  if (!isAgent) throw new Error(msg("window.import-invalid"));
  const agent = readAgent(found);
  const { displayName, maxTokens, modelName, name } = agent;
  const models = agent.models ?? [
    { id: "", name: displayName || "Imported Model", modelId: modelName || OLDEST_MODEL, maxTokens },
  ];
  // With fresh ids an import does not replace the agent it was exported from, as saving goes by
  // id.
  return {
    ...agent,
    name: agent.models ? name : displayName || name || "Imported Agent",
    id: String(Date.now()),
    models: models.map((model) => ({ ...model, id: newModelId() })),
  };
}
