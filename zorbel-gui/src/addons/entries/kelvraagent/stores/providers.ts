/*
 * Holds what is known of each model provider: its label, its address and the model a new agent
 * begins with. Records refer to an entry by its key. The lookup accepts own keys alone, so a name
 * like "constructor" gives undefined and not something inherited.
 */
import { addresses } from "#distribution/product.ts";
import type { AgentModel } from "../chat/types.ts";
import { msg } from "../texts.ts";

interface Provider {
  label: string;
  /** Asked unless the user names another address. */
  baseUrl: string;
  /** The first model of a new agent. Without one the settings do not offer the provider. */
  model?: Pick<AgentModel, "name" | "modelId">;
}

const { modelProviders } = addresses;
const gpt = { name: "GPT-4o", modelId: "gpt-4o" };
const claude = { name: "Claude 3.5 Sonnet", modelId: "claude-3-5-sonnet-latest" };
const glm = { name: "GLM-4", modelId: "glm-4" };
const deepSeek = { name: "DeepSeek Chat", modelId: "deepseek-chat" };

const providers: Record<string, Provider> = {
  openai: { label: "OpenAI", baseUrl: modelProviders.openai, model: gpt },
  zhipu: { label: "智谱清言", baseUrl: modelProviders.zhipu, model: glm },
  anthropic: { label: "Anthropic", baseUrl: modelProviders.anthropic, model: claude },
  deepseek: { label: "DeepSeek", baseUrl: modelProviders.deepseek, model: deepSeek },
  custom: {
    // A getter calls msg whenever the label is read, not once while the module loads.
    get label() {
      return msg("window.provider-custom");
    },
    baseUrl: "",
    model: gpt,
  },
  custom_anthropic: {
    get label() {
      return msg("window.provider-custom-anthropic");
    },
    baseUrl: "",
    model: claude,
  },
  google: { label: "Google", baseUrl: modelProviders.google },
  azure: { label: "Azure", baseUrl: "" },
};

/** Imported records may name any provider. */
export const findProvider = (id: string): Provider | undefined =>
  Object.hasOwn(providers, id) ? providers[id] : undefined;

/**
 * Google and Azure have no model, so they are missing here, though findProvider still knows them.
 * The order is that of the record above.
 */
export const offeredProviders = Object.keys(providers).filter((id) => providers[id]!.model);
