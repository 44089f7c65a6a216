/*
 * Gives the engine an adapter that works without a browser or a network: its asset cache finds
 * nothing and keeps nothing, and extension sources come from a record handed in. What a test
 * passes as `more` is spread last and so replaces these answers.
 */
import { type Adapter, setAdapter } from "../engine/adapter.ts";
import { defaultIcon } from "../engine/default-icon.ts";
import { wrapExtensionSource } from "../engine/extension-source.ts";
import { readAsDataURL } from "../engine/read-file.ts";

/** Serves the engine under Node. `extensions` are the sources that can be had. */
export function installTestAdapter(extensions: Record<string, string> = {}, more: Partial<Adapter> = {}): void {
  setAdapter({
    getCachedAsset: async () => null,
    cacheAsset: async () => {},
    forgetAsset: async () => {},
    getAppIcon: async (file) => (file ? new Uint8Array(await file.arrayBuffer()) : defaultIcon()),
    readAsURL: readAsDataURL,
    async fetchExtensionScript(url, { wrap = true } = {}) {
      const source = extensions[url];
      // Compared with undefined, so an empty source still counts as one that is there.
      if (source === undefined) throw new Error("not there");
      return wrap ? wrapExtensionSource(source) : source;
    },
    mayRunExtensions: async () => true,
    mayRunCode: async () => false,
    ...more,
  });
}
