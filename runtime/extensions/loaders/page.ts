import type { Runtime } from "../../engine/runtime.ts";
import { createLogger } from "../../util/logger.ts";
import { settledWithin } from "../../util/settled-within.ts";
import { extensionApiConstants } from "../api.ts";
import type { PageExtension } from "../host.ts";
import type { Asker } from "../security-manager.ts";
import { takeForeignExtensions } from "./foreign.ts";
import { guardedActions } from "./guarded-actions.ts";
import { runPrivately } from "./private-page.ts";
import { checkExtension, runSource, type Script, shortAddress, waitForRegistration } from "./source.ts";

const log = createLogger("vm");

/** The object that holds the runtime, as scripts get it under `Zorbel.vm`. */
export interface ExtensionMachine {
  runtime: Runtime;
}

const globals = globalThis as unknown as Record<string, unknown>;

interface Registration {
  /** What the script finds in the page, by name. */
  names: Record<string, unknown>;
  extensions: PageExtension[];
  /** Settles with the first extension that registers. */
  first: Promise<void>;
  close(): void;
}

/** Makes `Zorbel` and `ZorbelExtensions` for one script. */
function openRegistration(machine: ExtensionMachine, asker: Asker): Registration {
  const extensions: PageExtension[] = [];
  let isOpen = true;
  let registered = () => {};
  const first = new Promise<void>((resolve) => {
    registered = resolve;
  });
  const register = (extension: PageExtension) => {
    if (!isOpen) throw new Error("Too late to register new extensions.");
    checkExtension(extension);
    extensions.push(extension);
    registered();
  };
  const { runtime } = machine;
  const api = {
    ...extensionApiConstants,
    ...guardedActions(runtime.extensionManager.securityManager, asker),
    isSandboxed: false,
    extensions: { register, unsandboxed: true, isSandboxed: false },
    vm: machine,
    runtime,
    renderer: runtime.renderer,
  };
  runtime.emit("CREATE_UNSANDBOXED_EXTENSION_API", api);
  return {
    names: { Zorbel: api, ZorbelExtensions: api.extensions },
    extensions,
    first,
    close() {
      isOpen = false;
    },
  };
}

/** The names are the page's only while the script runs; afterwards the script alone knows them. */
function runWithOwnNames({ source, url }: Script, names: Registration["names"]): void {
  const former = Object.keys(names).map((name) => [name, Object.getOwnPropertyDescriptor(globals, name)] as const);
  Object.assign(globals, names);
  try {
    runPrivately(source, url, names);
  } finally {
    for (const [name, descriptor] of former) {
      delete globals[name];
      if (descriptor) Object.defineProperty(globals, name, descriptor);
    }
  }
}

/** Runs the script and takes what it registers at once. */
async function start(script: Script, machine: ExtensionMachine, asker: Asker): Promise<Registration> {
  const { source, url } = script;
  const { securityManager } = machine.runtime.extensionManager;
  // biome-ignore lint/correctness/useHookAtTopLevel: it only begins like the name of a hook
  const isPrivate = await securityManager.usePrivateUnsandboxedExtensionAPI?.(url);
  const registration = openRegistration(machine, asker);
  try {
    if (isPrivate === true) runWithOwnNames(script, registration.names);
    else {
      Object.assign(globals, registration.names);
      runSource(source, url);
    }
    await Promise.resolve();
    await new Promise((resolve) => setTimeout(resolve, 0));
    registration.extensions.push(...(await takeForeignExtensions(machine.runtime)));
    return registration;
  } catch (error) {
    registration.close();
    log.error(error);
    const text = `Error in unsandboxed script ${shortAddress(url)}. Check the console for more information.`;
    throw new Error(text, { cause: error });
  }
}

/** How long a script that has registered nothing keeps the globals to itself, in milliseconds. */
const longestTurn = 2000;
let last: Promise<unknown> = Promise.resolve();

/** Runs extensions in the page itself. They arrive side by side and run in turn, since they share their globals. */
export const UnsandboxedExtensionLoader = {
  async load(script: Script, machine: ExtensionMachine, asker: Asker): Promise<PageExtension[]> {
    const started = last.then(() => start(script, machine, asker));
    const hasRegistered = async ({ extensions, first }: Registration) =>
      extensions.length > 0 || settledWithin(longestTurn, first);
    last = started.then(hasRegistered).catch(() => {});
    const { extensions, first, close } = await started;
    try {
      if (extensions.length === 0) await waitForRegistration(first, script.url);
    } finally {
      close();
    }
    return extensions;
  },

  /** For scripts that the page runs itself: the globals, and a promise of the first extension. */
  async setupUnsandboxedExtensionAPI(machine: ExtensionMachine): Promise<PageExtension> {
    const registration = openRegistration(machine, { refused: { count: 0 } });
    Object.assign(globals, registration.names);
    await registration.first;
    return registration.extensions[0]!;
  },
};
