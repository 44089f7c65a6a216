import { putSecret, readSecret } from "../../../../lib/credential-store.ts";
import { writeStored } from "../stores/stored.ts";

export interface BridgeConfig {
  enabled: boolean;
  port: number;
  /** Lies in the credential store, never in the page's own storage. */
  token: string;
}

const STORAGE_KEY = "KELVRAAGENT_BRIDGE_CONFIG";
const SECRET_NAME = "agent-bridge";
export const DEFAULT_PORT = 40202;

export function newToken(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
}

function readStored(): Partial<BridgeConfig> {
  try {
    return (JSON.parse(localStorage.getItem(STORAGE_KEY) ?? "{}") as Partial<BridgeConfig> | null) ?? {};
  } catch {
    return {};
  }
}

export const writeConfig = ({ enabled, port }: BridgeConfig): void =>
  void writeStored(STORAGE_KEY, { enabled, port, token: "" });

/** All but the token, which is read by itself. */
export function readConfig(): BridgeConfig {
  const { enabled, port } = readStored();
  return { enabled: Boolean(enabled), port: Number(port) || DEFAULT_PORT, token: "" };
}

export async function readToken(): Promise<string> {
  const { token } = readStored();
  if (!token) return readSecret(SECRET_NAME);
  // It once stood beside the other settings.
  await keepToken(token);
  writeConfig(readConfig());
  return token;
}

export const keepToken = (token: string): Promise<boolean> => putSecret(SECRET_NAME, token);

/** Whether there is work for the bridge: the user wants it, or its token still stands beside the other settings. */
export function needsBridge(): boolean {
  const { enabled, token } = readStored();
  return Boolean(enabled || token);
}
