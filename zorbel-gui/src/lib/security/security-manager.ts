import type { ChangeEvent } from "react";
import { trustedFetchOrigins } from "#distribution/trusted-sites.ts";
import type { SecurityManager } from "#runtime/extensions/security-manager.ts";
import { guiLog } from "../log.ts";
import { type SecurityPromptData, SecurityPrompts, type SecurityPromptType } from "./prompts.ts";
import {
  approveUnsandboxedURL,
  isTrustedExtensionURL,
  readPersistedUnsandboxed,
  writePersistedUnsandboxed,
} from "./unsandboxed.ts";

const fetchProtocols = ["http:", "https:", "data:", "blob:", "ws:", "wss:"];
const windowProtocols = ["http:", "https:", "data:", "blob:", "mailto:", "steam:", "calculator:"];

function parseAllowedURL(url: string, protocols: readonly string[]): URL | null {
  const parsed = URL.canParse(url) ? new URL(url) : null;
  return parsed && protocols.includes(parsed.protocol) ? parsed : null;
}

const isTrustedFetchOrigin = (origin: string): boolean =>
  trustedFetchOrigins.exact.includes(origin) || trustedFetchOrigins.endings.some((ending) => origin.endsWith(ending));

/** The editor's answers to what extensions and the projects that bring them want. What it remembers ends with the page. */
export function createSecurityOperations(prompts: SecurityPrompts) {
  const approvedFetchOrigins = new Set<string>();
  const approvedEmbedOrigins = new Set<string>();

  async function ask<Type extends SecurityPromptType>(type: Type, data: SecurityPromptData[Type]): Promise<boolean> {
    return (await prompts.acquireModalLock()).showModal(type, data);
  }

  /** Asks once for each website. Those who waited for the answer to the same question share it, if it is yes. */
  async function askForSite(type: "Fetch" | "Embed", approved: Set<string>, url: string, { origin, protocol }: URL) {
    const { releaseLock, showModal } = await prompts.acquireModalLock();
    if (approved.has(origin)) {
      releaseLock();
      return true;
    }
    const isAllowed = await showModal(type, { url });
    if (isAllowed && /^https?:$/.test(protocol)) approved.add(origin);
    return isAllowed;
  }

  /** Asks until the user has said yes. */
  const permission = (type: SecurityPromptType) => {
    let isAllowed = false;
    return async () => {
      if (!isAllowed) isAllowed = await ask(type, {} as SecurityPromptData[typeof type]);
      return isAllowed;
    };
  };

  /** The code stands in the address itself, so the user can see it and decide how it runs. */
  async function askForCode(url: string): Promise<boolean> {
    let unsandboxed = readPersistedUnsandboxed();
    const onChangeUnsandboxed = ({ target }: ChangeEvent<HTMLInputElement>) => {
      unsandboxed = target.checked;
      prompts.change({ unsandboxed });
    };
    const { showModal } = await prompts.acquireModalLock();
    const isAllowed = await showModal("LoadExtension", { url, unsandboxed, onChangeUnsandboxed });
    if (isAllowed) {
      writePersistedUnsandboxed(unsandboxed);
      if (unsandboxed) approveUnsandboxedURL(url);
    }
    return isAllowed;
  }

  return {
    getSandboxMode(url: string) {
      if (!isTrustedExtensionURL(url)) return "iframe";
      guiLog.info(`Loading extension ${url} unsandboxed`);
      return "unsandboxed";
    },

    async canLoadExtensionFromProject(url: string) {
      if (!isTrustedExtensionURL(url)) {
        return url.startsWith("data:") ? askForCode(url) : ask("LoadExtension", { url, unsandboxed: false });
      }
      guiLog.info(`Loading extension ${url} automatically`);
      return true;
    },

    async canFetch(url: string) {
      const parsed = parseAllowedURL(url, fetchProtocols);
      if (!parsed) return false;
      if (isTrustedExtensionURL(parsed.href) || isTrustedFetchOrigin(parsed.origin)) return true;
      return askForSite("Fetch", approvedFetchOrigins, url, parsed);
    },

    canOpenWindow: async (url: string) => parseAllowedURL(url, windowProtocols) !== null && ask("OpenWindow", { url }),
    canRedirect: async (url: string) => parseAllowedURL(url, windowProtocols) !== null && ask("Redirect", { url }),

    canRecordAudio: permission("RecordAudio"),
    canRecordVideo: permission("RecordVideo"),
    canReadClipboard: permission("ReadClipboard"),
    canNotify: permission("Notify"),
    canGeolocate: permission("Geolocate"),

    async canEmbed(url: string) {
      const parsed = parseAllowedURL(url, fetchProtocols);
      return parsed !== null && askForSite("Embed", approvedEmbedOrigins, url, parsed);
    },

    canDownload: async (url: string, name: string) =>
      parseAllowedURL(url, fetchProtocols) !== null && ask("Download", { url, name }),
  } satisfies SecurityManager;
}

/** Those of this page. A change of language mounts the interface anew, and an open question outlives it. */
export const securityPrompts = new SecurityPrompts();
export const securityManagerOperations: SecurityManager = createSecurityOperations(securityPrompts);
