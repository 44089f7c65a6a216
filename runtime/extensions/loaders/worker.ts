import type { ExtensionHost } from "../host.ts";
import type { SecurityManager } from "../security-manager.ts";
import { loadRemote, type Sandbox } from "./remote.ts";
import { iframeExtensionWorkerSource } from "./sandbox/source.ts";

/** The same sandbox in a worker: no document, but a thread of its own. */
export function createExtensionWorker(): Sandbox {
  const address = URL.createObjectURL(new Blob([iframeExtensionWorkerSource], { type: "text/javascript" }));
  const worker = new Worker(address);
  worker.addEventListener("message", () => URL.revokeObjectURL(address), { once: true });
  return worker;
}

export const loadInWorker = (url: string, manager: SecurityManager): Promise<ExtensionHost[]> =>
  loadRemote(url, createExtensionWorker(), manager);
