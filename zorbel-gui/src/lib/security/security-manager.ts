import { trustedFetchOrigins } from "#distribution/trusted-sites.ts";
import type { Asker, SecurityManager } from "#runtime/extensions/security-manager.ts";
import { isDataAddress } from "#runtime/util/data-address.ts";
import { guiLog } from "../log.ts";
import { askToLoad } from "./load-questions.ts";
import { type SecurityPromptData, SecurityPrompts, type SecurityPromptType } from "./prompts.ts";
import { together } from "./together.ts";
import { isTrustedExtensionURL } from "./unsandboxed.ts";

const fetchProtocols = ["http:", "https:", "data:", "blob:", "ws:", "wss:"];
const windowProtocols = ["http:", "https:", "data:", "blob:", "mailto:", "steam:", "calculator:"];

/** Letters of the longest host name that there can be. */
const LONGEST_HOST = 253;

function parseAllowedURL(url: string, protocols: readonly string[]): URL | null {
  // One that holds a whole picture takes long to parse, and is none the wiser for it.
  const parsed = isDataAddress(url) ? new URL("data:,") : URL.canParse(url) ? new URL(url) : null;
  return parsed && protocols.includes(parsed.protocol) && parsed.hostname.length <= LONGEST_HOST ? parsed : null;
}

const isTrustedFetchOrigin = (origin: string): boolean =>
  trustedFetchOrigins.exact.includes(origin) || trustedFetchOrigins.endings.some((ending) => origin.endsWith(ending));

/** The editor's answers to what extensions and the projects that bring them want. What it remembers ends with the page. */
export function createSecurityOperations(prompts: SecurityPrompts) {
  const approvedFetchOrigins = new Set<string>();
  const approvedEmbedOrigins = new Set<string>();
  const mayLoad = together(prompts, askToLoad(prompts));
  /** A project comes again when the user goes back to another state of it. */
  const approvedCode = new Set<string>();
  const mayRun = together(prompts, async ({ showModal }, code) => {
    if (!(await showModal("RunCode", { code }))) return [];
    for (const each of code) approvedCode.add(each);
    return code;
  });

  async function ask<Type extends SecurityPromptType>(
    type: Type,
    data: SecurityPromptData[Type],
    asker?: Asker,
  ): Promise<boolean> {
    const lock = await prompts.acquireModalLock(asker);
    return lock?.showModal(type, data) ?? false;
  }

  /** Asks once for each website. Those who waited for the answer to the same question share it, if it is yes. */
  const permissionForSite =
    (type: "Fetch" | "Embed", approved: Set<string>) =>
    async (url: string, { origin, protocol }: URL, asker?: Asker): Promise<boolean> => {
      // What a page keeps in its memory has the origin of a website, too.
      const site = /^https?:$/.test(protocol) ? origin : "";
      if (approved.has(site)) return true;
      const lock = await prompts.acquireModalLock(asker);
      if (approved.has(site)) {
        lock?.releaseLock();
        return true;
      }
      const isAllowed = (await lock?.showModal(type, { url })) ?? false;
      if (isAllowed && site) approved.add(site);
      return isAllowed;
    };
  const mayFetchFrom = permissionForSite("Fetch", approvedFetchOrigins);
  const mayEmbedFrom = permissionForSite("Embed", approvedEmbedOrigins);

  /** Asks until the user has said yes. */
  const permission = (type: SecurityPromptType) => {
    let isAllowed = false;
    return async (asker?: Asker) => {
      if (!isAllowed) isAllowed = await ask(type, {} as SecurityPromptData[typeof type], asker);
      return isAllowed;
    };
  };

  return {
    getSandboxMode(url: string) {
      if (!isTrustedExtensionURL(url)) return "iframe";
      guiLog.info(`Loading extension ${url} unsandboxed`);
      return "unsandboxed";
    },

    async canLoadExtensionFromProject(url: string, asker?: Asker) {
      if (!isTrustedExtensionURL(url)) return mayLoad(url, asker);
      guiLog.info(`Loading extension ${url} automatically`);
      return true;
    },

    async canFetch(url: string, asker?: Asker) {
      const parsed = parseAllowedURL(url, fetchProtocols);
      if (!parsed) return false;
      if (isTrustedExtensionURL(url) || isTrustedFetchOrigin(parsed.origin)) return true;
      return mayFetchFrom(url, parsed, asker);
    },

    canRunCustomCode: (code: string, asker?: Asker) => approvedCode.has(code) || mayRun(code, asker),

    canOpenWindow: async (url: string, asker?: Asker) =>
      parseAllowedURL(url, windowProtocols) !== null && ask("OpenWindow", { url }, asker),
    canRedirect: async (url: string, asker?: Asker) =>
      parseAllowedURL(url, windowProtocols) !== null && ask("Redirect", { url }, asker),

    canRecordAudio: permission("RecordAudio"),
    canRecordVideo: permission("RecordVideo"),
    canReadClipboard: permission("ReadClipboard"),
    canNotify: permission("Notify"),
    canGeolocate: permission("Geolocate"),

    async canEmbed(url: string, asker?: Asker) {
      const parsed = parseAllowedURL(url, fetchProtocols);
      return parsed !== null && mayEmbedFrom(url, parsed, asker);
    },

    canDownload: async (url: string, name: string, asker?: Asker) =>
      parseAllowedURL(url, fetchProtocols) !== null && ask("Download", { url, name }, asker),
  } satisfies SecurityManager;
}

/** Those of this page. A change of language mounts the interface anew, and an open question outlives it. */
export const securityPrompts = new SecurityPrompts();
export const securityManagerOperations: SecurityManager = createSecurityOperations(securityPrompts);
