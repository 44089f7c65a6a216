import type { BlockUtility } from "../engine/block-utility.ts";
import type { BlockInfo, ExtensionInfo } from "./api.ts";

/** An extension, wherever it runs. */
export interface ExtensionHost {
  getInfo(): ExtensionInfo | Promise<ExtensionInfo>;
  /** Runs one of its functions; those in a sandbox answer a promise and get nothing but the arguments. */
  call(name: string, args: unknown[], util?: BlockUtility, info?: BlockInfo): unknown;
  /** The user has stopped the project. */
  handleStop?(): void;
  dispose?(): void;
}

/** An extension object that runs in the page itself. */
export interface PageExtension {
  getInfo(): ExtensionInfo;
  dispose?(): void;
}

export function hostOf(extension: PageExtension): ExtensionHost {
  const functions = extension as unknown as Record<string, unknown>;
  return {
    getInfo: () => extension.getInfo(),
    call(name, args, util, info) {
      const run = functions[name];
      if (typeof run !== "function") throw new Error(`The extension has no function "${name}".`);
      return util ? run.call(extension, ...args, util, info) : run.apply(extension, args);
    },
    dispose: () => extension.dispose?.(),
  };
}
