/*
 * Starts the sandbox's bundled text in a worker and hands that to `loadRemote`, which does all
 * further talking by messages.
 */
import type { ExtensionHost } from "../host.ts";
import type { Asker, SecurityManager } from "../security-manager.ts";
import { loadRemote, type Sandbox } from "./remote.ts";
import { iframeExtensionWorkerSource } from "./sandbox/source.ts";
import type { Script } from "./source.ts";

/** The same sandbox in a worker: no document, but a thread of its own. */
export function createExtensionWorker(): Sandbox {
  const address = URL.createObjectURL(new Blob([iframeExtensionWorkerSource], { type: "text/javascript" }));
  const worker = new Worker(address);
  // The first message, normally "ready", proves that the worker has read its script; revoking the
  // address earlier could keep it from starting.
  worker.addEventListener("message", () => URL.revokeObjectURL(address), { once: true });
  return worker;
}

export const loadInWorker = (script: Script, manager: SecurityManager, asker: Asker): Promise<ExtensionHost[]> =>
  loadRemote(script, createExtensionWorker, manager, asker);
