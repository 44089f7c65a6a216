/*
 * Searches the extension catalogue for the agent and loads one extension into the VM. An
 * installation resolves the request to a single catalogue item, then takes one of three ways: a
 * helper of the page, a built-in id, or a script address that has to be allowed unless it is
 * loaded already. The ids loaded before and after are compared to report what the installation
 * added and which blocks it brought.
 */
import { defineMessages } from "react-intl";
import type { Asker } from "#runtime/extensions/security-manager.ts";
import { request } from "../../../../lib/libraries/extensions/request.ts";
import { agentText } from "../texts.ts";
import { failure, type ToolResult } from "./project-files.ts";
import { type ExtensionCatalogItem, resolveExtensionForInstall, searchExtensionCatalog } from "./registry.ts";
import { SpriteTools } from "./sprites.ts";

/**
 * The placeholder must stay named address, because isAllowed fills it under that key.
 */
const messages = defineMessages({
  unsandboxed: {
    id: "gui.agent.loadUnsandboxed",
    defaultMessage:
      "The agent wants to load the extension {address}. It runs without a sandbox and can reach everything in this window. Allow it?",
    description: "Question before the agent installs an extension that is not kept apart from the editor",
  },
});

/**
 * Flags that an item lacks come out as false, and missing credits and docsURI as an empty list and
 * null, so a reader finds these keys on every item.
 */
const _compactExtensionItem = (item: ExtensionCatalogItem) => ({
  extensionId: item.extensionId,
  name: item.name,
  description: item.description,
  source: item.source,
  extensionURL: item.extensionURL,
  builtin: item.builtin === true,
  special: item.special === true,
  incompatibleWithZorbel: item.incompatibleWithZorbel === true,
  bluetoothRequired: item.bluetoothRequired === true,
  internetConnectionRequired: item.internetConnectionRequired === true,
  tags: item.tags,
  credits: item.credits ?? [],
  docsURI: item.docsURI ?? null,
  score: item.score,
});

const MOST_BLOCKS = 40;

/** Finds and loads extensions. The editor's security manager decides how each of them runs. */
export class ExtensionTools extends SpriteTools {
  _getLoadedExtensionIds(): string[] {
    const { extensionManager, runtime } = this.vm;
    // Neither source alone is taken as complete: the set joins the manager's ids with those that
    // have block information, and drops repeats.
    return [...new Set([...extensionManager._loadedExtensions.keys(), ...runtime._blockInfo.map(({ id }) => id)])];
  }

  getExtensionBlocks(id: string) {
    // Several records may share an id, so their blocks are joined. Entries without an opcode would
    // come out as "pen_undefined" and are dropped; penDown of pen becomes "pen_penDown".
    return this.vm.runtime._blockInfo
      .filter((record) => record.id === id)
      .flatMap((record) => record.blocks)
      .filter(({ info }) => info.opcode)
      .map(({ info }) => ({
        opcode: `${id}_${info.opcode}`,
        text: info.text,
        blockType: info.blockType,
        arguments: info.arguments ?? {},
      }));
  }

  private describeLoaded(id: string) {
    const records = this.vm.runtime._blockInfo.filter((record) => record.id === id);
    return records.map(({ name }) => ({ id, name, blocks: this.getExtensionBlocks(id).slice(0, MOST_BLOCKS) }));
  }

  async searchExtensions(given: Record<string, unknown>): Promise<ToolResult> {
    const loadedExtensionIds = this._getLoadedExtensionIds();
    const matches = (await searchExtensionCatalog(given)).map((item) => ({
      ..._compactExtensionItem(item),
      // Galleries may know an extension by another name than its script.
      loaded: loadedExtensionIds.includes(item.extensionId) || this.idFrom(item.extensionURL) !== undefined,
    }));
    return {
      success: true,
      query: given.query ?? "",
      matchCount: matches.length,
      loadedExtensionIds,
      matches,
      notes: [
        "Built-in Zorbel extensions can be installed by extensionId.",
        "Remote extension URLs run unsandboxed in this VM; install only trusted known extensions unless allowExternalUrl is explicitly true.",
      ],
    };
  }

  async installExtension(given: Record<string, unknown>): Promise<ToolResult> {
    const { error, external, item, matches } = await resolveExtensionForInstall(given);
    const found = matches.map(_compactExtensionItem);
    // Both this failure and the next carry the candidates, so that the following call can name one
    // of them.
    if (error) return failure(error, { matches: found });
    if (!item) {
      return failure(
        "Extension did not resolve to exactly one known extension. Use searchExtensions, then pass extensionId or extensionURL.",
        { matches: found },
      );
    }
    const extension = _compactExtensionItem(item);
    const requestedMode = String(given.mode ?? "auto");
    // Must be taken before anything loads, or addedExtensionIds would come out empty.
    const before = this._getLoadedExtensionIds();
    // Text mode replaces this with a data: address further down, and idFrom then looks for the
    // address that was really loaded.
    let script = item.extensionURL;
    if (item.extensionId === "procedures_enable_return") {
      const enable = (globalThis as { __pqEnableProcedureReturns?: () => void }).__pqEnableProcedureReturns;
      if (!enable) return failure("Procedure returns helper is not available in this page.", { extension });
      enable();
    } else if (item.builtin) {
      // Not by the mode: a model may give any address as the id of an extension that nobody knows.
      await this.vm.extensionManager.loadExtensionURL(item.extensionId);
    } else {
      if (!script) return failure("Resolved extension has no extensionURL.", { extension });
      // A script already loaded from this address is neither asked about nor loaded again.
      if (!this.idFrom(script)) {
        const isText = requestedMode === "text";
        // Asking a site for the script already tells it something, so the question comes first.
        if (!(await this.isAllowed(script, isText))) {
          return failure("The user did not allow this extension.", { extension });
        }
        if (isText) script = await readScriptText(script);
        await this.vm.extensionManager.loadExtensionURL(script, this.asker);
      }
    }
    const loadedExtensionIds = this._getLoadedExtensionIds();
    const addedExtensionIds = loadedExtensionIds.filter((id) => !before.includes(id));
    const { extensionId } = item;
    // The catalogue's id wins if it is loaded. If the catalogue says "foo" and the script calls
    // itself "bar", the address leads to "bar"; the first new id and then the catalogue's id are
    // the last resorts.
    const mainId = loadedExtensionIds.includes(extensionId)
      ? extensionId
      : (this.idFrom(script) ?? addedExtensionIds[0] ?? extensionId);
    return {
      success: true,
      extension,
      requestedMode,
      external,
      alreadyLoaded: before.includes(mainId),
      loadedExtensionIds,
      addedExtensionIds,
      blocks: this.describeLoaded(mainId),
      nextSteps: [
        "Use searchBlocks or getBlockHelp for exact JS DSL syntax before editing scripts with the new extension blocks.",
      ],
    };
  }

  /** What the script from an address calls its extension, once it is loaded. */
  private idFrom(address: string | undefined): string | undefined {
    const urls = this.vm.extensionManager.getExtensionURLs();
    return Object.keys(urls).find((id) => urls[id] === address);
  }

  /**
   * One asker serves all calls of this instance, so its count of refusals is kept from one
   * installation to the next.
   */
  private readonly asker: Asker = { refused: { count: 0 } };

  /** What runs in the window itself is the user's decision, each time. All else is asked about as if a project named it. */
  private async isAllowed(address: string, isSandboxed: boolean): Promise<boolean> {
    const { securityManager } = this.vm;
    // Text mode arrives here as isSandboxed and so skips this question, but it still needs the
    // consent below.
    if (!isSandboxed && (await securityManager.getSandboxMode(address)) === "unsandboxed")
      return confirm(agentText(messages.unsandboxed, { address }));
    // Anything but true counts as a refusal.
    return (await securityManager.canLoadExtensionFromProject(address, this.asker)) === true;
  }
}

/** All other changes wait for this one. In milliseconds. */
const PATIENCE = 30_000;

async function readScriptText(address: string): Promise<string> {
  const response = await request(address, PATIENCE);
  // Nothing here catches this, so the installation rejects instead of returning a failure.
  if (!response.ok) throw new Error(`HTTP ${response.status} while fetching extension text.`);
  // Encoding is needed because a bare # in the script would end the data and begin a fragment.
  return `data:application/javascript,${encodeURIComponent(await response.text())}`;
}
