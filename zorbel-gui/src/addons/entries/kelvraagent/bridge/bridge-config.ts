import { putSecret, readSecret } from "../../../../lib/credential-store.ts";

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
  localStorage.setItem(STORAGE_KEY, JSON.stringify({ enabled, port, token: "" }));

export async function readConfig(): Promise<BridgeConfig> {
  const { enabled, port, token: oldToken } = readStored();
  const config = { enabled: Boolean(enabled), port: Number(port) || DEFAULT_PORT, token: "" };
  // It once stood beside the other settings.
  if (oldToken) {
    await keepToken(oldToken);
    writeConfig(config);
  }
  config.token = oldToken || (await readSecret(SECRET_NAME));
  return config;
}

export const keepToken = (token: string): Promise<boolean> => putSecret(SECRET_NAME, token);

/** Whether the user wants the bridge, without a look at its secret. */
export const readBridgeSwitch = (): boolean => Boolean(readStored().enabled);

/** For the bridge that starts next. */
export const switchBridgeOn = (): void =>
  localStorage.setItem(STORAGE_KEY, JSON.stringify({ ...readStored(), enabled: true }));
