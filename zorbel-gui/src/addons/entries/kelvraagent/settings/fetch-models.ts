/*
 * Fetches the models a provider offers, for the settings. The address is derived from what the
 * user typed or from the provider's default, the key goes into the headers that kind of provider
 * expects, and the answer is reduced to pairs of id and name. A missing address or key fails
 * before anything is sent.
 */
import { anthropicProviders } from "../chat/messages.ts";
import { ask } from "../chat/stream.ts";
import { findProvider } from "../stores/providers.ts";
import { msg } from "../texts.ts";

export interface FetchedModel {
  id: string;
  name: string;
}

/** Where a provider lists its models. People copy addresses of other kinds out of its manual. */
export function modelsAddress(provider: string, baseUrl: string): string {
  const address = (baseUrl.trim() || findProvider(provider)?.baseUrl || "").replace(/\/$/, "");
  if (!address) throw new Error(msg("settings.needs-address"));
  if (address.endsWith("/models")) return address;
  return `${address.replace(/\/chat\/completions$/, "")}/models`;
}

/**
 * Anything but a string with visible letters becomes empty, which readModels takes as missing.
 */
const textOf = (value: unknown): string => (typeof value === "string" ? value.trim() && value : "");

/** What the many forms of such lists have in common. */
export function readModels(body: unknown): FetchedModel[] {
  const { data, models } = (body ?? {}) as Record<string, unknown>;
  // The first array wins, be it under data, under models or the body itself. Without one the list
  // is empty.
  const entries = [data, models, body].find(Array.isArray) ?? [];
  return entries.flatMap((entry: Record<string, unknown> | null) => {
    if (!entry || typeof entry !== "object") return [];
    const id = textOf(entry.id ?? entry.name);
    const name = entry.display_name ?? entry.displayName ?? entry.name ?? entry.id;
    return id ? [{ id, name: textOf(name) || id }] : [];
  });
}

/** Asks a provider which models it has. Fails with a text for the user. */
export async function fetchProviderModels(
  provider: string,
  baseUrl: string,
  apiKey: string,
  signal?: AbortSignal,
): Promise<FetchedModel[]> {
  const address = modelsAddress(provider, baseUrl);
  const key = apiKey.trim();
  if (!key) throw new Error(msg("settings.needs-key"));
  const headers: Record<string, string> = anthropicProviders.has(provider)
    ? { "x-api-key": key, "anthropic-version": "2023-06-01", "anthropic-dangerous-direct-browser-access": "true" }
    : { Authorization: `Bearer ${key}` };
  const response = await ask(address, { headers, signal });
  if (!response.ok) {
    // The key is masked before the text is cut. The other way round, a key across the 500th letter
    // would be cut in two and no longer be found.
    const text = (await response.text().catch(() => "")).replaceAll(key, "***").slice(0, 500);
    const reason = `${response.status} ${response.statusText}${text && ` - ${text}`}`;
    throw new Error(msg("settings.fetch-failed", { reason }));
  }
  const models = readModels(await response.json());
  if (!models.length) throw new Error(msg("settings.no-models-returned"));
  return models;
}
