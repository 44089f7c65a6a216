// @vitest-environment fresh-jsdom
import { afterEach, expect, test, vi } from "vitest";
import { setCredentialStore } from "../../../../lib/credential-store.ts";
import type { AgentConfig } from "../chat/types.ts";
import { exportFile, importedAgent } from "./agent-records.ts";
import { AgentsStore } from "./agents-store.ts";

/**
 * The same name as in the store, so that the tests can put raw records there and look at what was
 * written.
 */
const KEY = "AI_ASSISTANT_AGENTS";
/**
 * The model's id follows from the agent's, so agent "4" has the model "4-model".
 */
const agent = (id: string, apiKey = ""): AgentConfig => ({
  id,
  name: "My GPT-4o",
  provider: "openai",
  baseUrl: "",
  apiKey,
  models: [{ id: `${id}-model`, name: "Fast", modelId: "gpt-4o-mini" }],
});

// The credential store is shared by the whole module, so a test must not leave its own behind.
afterEach(() => setCredentialStore(null));

test("keys live in the credential store, those of older records too", async () => {
  const secrets = new Map<string, string>();
  setCredentialStore({
    // Map.set returns the map, which is truthy, so this reports that the secret was kept.
    putSecret: async (name, secret) => Boolean(secrets.set(name, secret)),
    readSecret: async (name) => secrets.get(name) ?? null,
  });
  // A record with its key still inside, which the constructor has to move to the credential store.
  localStorage.setItem(KEY, JSON.stringify([agent("1", "old-key")]));
  const store = new AgentsStore();
  // The constructor does not wait for the keys, so the test has to.
  await vi.waitFor(() => expect(store.state.areKeysRead).toBe(true));
  expect(store.state.flattenedModels).toMatchObject([{ apiKey: "old-key", displayName: "Fast" }]);
  store.save(agent("2", "new-key"));
  // A second store stands for another window. It has no keys in memory and can get both from the
  // credential store alone.
  const other = new AgentsStore();
  await vi.waitFor(() => expect(other.state.agents.map(({ apiKey }) => apiKey)).toEqual(["old-key", "new-key"]));
  expect(localStorage.getItem(KEY)).not.toMatch(/old-key|new-key/);
  expect(exportFile(store.state.agents[1]!)).toMatchObject({ name: "ai-agent-my-gpt-4o.json" });
  expect(exportFile(store.state.agents[1]!).text).not.toContain("new-key");

  // Both windows have the list in memory, and neither takes the other's agent away.
  other.save(agent("3"));
  // This store has not heard of agent "3", but it reads the stored list again before adding its
  // own.
  store.save(agent("4"));
  expect(store.state.agents.map(({ id }) => id)).toEqual(["1", "2", "3", "4"]);
  store.select("4-model");
  store.delete("4");
  // The selected model went with its agent, so the first one left is selected.
  expect(store.state.currentModelId).toBe("1-model");
});

test("a damaged list gives what can be shown", () => {
  // The first two entries are no records and the third has no id. The last one stays, with its
  // name emptied and its null model dropped.
  localStorage.setItem(KEY, JSON.stringify([null, 5, {}, { id: "7", name: {}, models: [null, { name: "A" }] }]));
  expect(new AgentsStore().state).toMatchObject({
    agents: [{ id: "7", name: "", provider: "", models: [{ name: "A", modelId: "" }] }],
    flattenedModels: [{ displayName: "A" }],
  });
});

test.each([
  ["an export", { version: 1, agent: agent("1") }, { models: [{ name: "Fast" }] }],
  ["an agent alone", agent("1"), { name: "My GPT-4o" }],
  [
    "one of before there were lists of models",
    { provider: "custom", baseUrl: "", apiKey: "key", displayName: "Old", modelName: "old-1", maxTokens: 4096 },
    { name: "Old", apiKey: "key", models: [{ name: "Old", modelId: "old-1", maxTokens: 4096 }] },
  ],
  ["nothing", null, null],
  ["something else than JSON", undefined, null],
  ["a number for a key", { ...agent("1"), apiKey: 5 }, null],
  ["a model that is none", { ...agent("1"), models: ["gpt"] }, null],
])("a file with %s is read, or refused", (_name, content, expected) => {
  // For undefined, JSON.stringify gives undefined, and String makes that the word "undefined",
  // which does not parse.
  const read = () => importedAgent(String(JSON.stringify(content)));
  // Compared in part, because the ids are new at each import.
  if (expected) expect(read()).toMatchObject(expected);
  else expect(read).toThrow("not a valid agent configuration");
});
