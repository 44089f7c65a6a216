import type { ExtensionManager } from "#runtime/extensions/manager.ts";
import type { SelectedExtension } from "../../../reducers/modals.ts";
import { guiLog } from "../../log.ts";
import type { NormalizedExtensionItem } from "./listing.ts";
import { request } from "./request.ts";
import { findVantleExtension } from "./vantle.ts";

export type ImportMethod = "normal" | "text";
type Loader = Pick<ExtensionManager, "loadExtensionURL">;

/** The address of a script that is given as text. */
export const scriptAddress = (source: string): string => `data:application/javascript,${encodeURIComponent(source)}`;

/** How long a script may take to arrive, in milliseconds. */
const PATIENCE = 30_000;

export async function importAsText(address: string, manager: Loader): Promise<void> {
  const response = await request(address, PATIENCE);
  if (!response.ok) throw new Error(`HTTP error! status: ${response.status}`);
  await manager.loadExtensionURL(scriptAddress(await response.text()));
}

/** What has to be done for a chosen item. */
export async function toImportQueueEntry(item: NormalizedExtensionItem): Promise<SelectedExtension> {
  const { extensionId, extensionURL, isSpecialAction, isVantleLoad, vantleId } = item;
  const displayName = typeof item.name === "string" ? item.name : extensionId;
  if (isSpecialAction) return { kind: "procedure-returns", extensionId, displayName };
  if (!isVantleLoad) {
    const kind = extensionURL ? "extension-url" : "native-extension";
    return { kind, extensionId, extensionURL: extensionURL ?? extensionId, displayName };
  }
  const found = await findVantleExtension(vantleId ?? "").catch((error) => {
    // Without an address it counts as one of those that failed.
    guiLog.error(`The script of ${displayName} was not found:`, error);
    return { extensionId: vantleId ?? extensionId };
  });
  return { kind: "extension-url", displayName, ...found };
}

export async function importExtension(entry: SelectedExtension, method: ImportMethod, manager: Loader): Promise<void> {
  const { extensionId, extensionURL, kind } = entry;
  if (kind === "procedure-returns") {
    const { __pqEnableProcedureReturns: enable } = globalThis as { __pqEnableProcedureReturns?: () => void };
    if (!enable) throw new Error("Procedure returns helper is not available.");
    return enable();
  }
  if (kind === "native-extension") return manager.loadExtensionURL(extensionId);
  if (!extensionURL) throw new Error(`${extensionId} has no address.`);
  // A project cannot name a file of the editor itself, so it carries the text.
  const isOwnFile = !URL.canParse(extensionURL);
  return method === "text" || isOwnFile ? importAsText(extensionURL, manager) : manager.loadExtensionURL(extensionURL);
}
