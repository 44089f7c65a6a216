import type { LargeAsset } from "./assets/large-assets.ts";

/** What the engine needs of the place where it runs. */
export interface Adapter {
  /** Null when nothing is kept. */
  getCachedAsset(asset: LargeAsset): Promise<Uint8Array | string | null>;
  cacheAsset(asset: LargeAsset, data: Uint8Array | string): Promise<void>;
  forgetAsset(asset: LargeAsset): Promise<void>;
  /** The picture as PNG; without one, that of the packager. */
  getAppIcon(file: Blob | null): Promise<Uint8Array>;
  /** `label` says in errors what the file is. */
  readAsURL(file: Blob, label: string): Promise<string>;
  fetchExtensionScript(url: string, options?: { wrap?: boolean }): Promise<string>;
  /** Whether foreign extensions may run here, which compiling a project takes. Asks the user if need be. */
  mayRunExtensions(urls: readonly string[]): Promise<boolean>;
  /** Whether code in the project's comments may run in packages. Asks the user if need be. */
  mayRunCode(code: readonly string[]): Promise<boolean>;
}

let current: Adapter | null = null;

export function setAdapter(adapter: Adapter): void {
  current = adapter;
}

export function getAdapter(): Adapter {
  if (!current) throw new Error("Missing adapter");
  return current;
}
