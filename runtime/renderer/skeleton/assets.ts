/*
 * Fetches JSON and atlases and keeps the results by path. Both loaders go through `#once`, which
 * resolves the address and stores what was read; `get` gives undefined until then.
 */
import { type Atlas, readAtlas } from "./atlas.ts";

async function load(address: string): Promise<Response> {
  // `fetch` also resolves for answers such as 404, so the status has to be checked.
  const response = await fetch(address);
  if (!response.ok) throw new Error(`${address} could not be loaded: ${response.status}`);
  return response;
}

/** Loads the files of skeletons, each once; one that fails is tried again the next time. */
export class AssetManager {
  #loading = new Map<string, Promise<unknown>>();
  #assets = new Map<string, unknown>();

  constructor(readonly pathPrefix: string) {}

  /** What a path has given, once it is loaded. */
  get(path: string): unknown {
    return this.#assets.get(path);
  }

  loadJson(path: string): Promise<void> {
    return this.#once(path, async (address) => (await load(address)).json());
  }

  /** With its pictures, which lie beside it. */
  loadTextureAtlas(path: string): Promise<void> {
    return this.#once(path, async (address): Promise<Atlas> => {
      const atlas = readAtlas(await (await load(address)).text());
      await Promise.all(
        atlas.pages.map(async (page) => {
          const picture = await (await load(new URL(page.name, address).href)).blob();
          // Colours end up multiplied by opacity exactly once, whichever way the page was saved.
          page.image = await createImageBitmap(picture, {
            premultiplyAlpha: page.isPremultiplied ? "none" : "premultiply",
          });
          // A size of 0 means that the atlas gave none, so the picture's own is used.
          page.width ||= page.image.width;
          page.height ||= page.image.height;
        }),
      );
      return atlas;
    });
  }

  /**
   * Calls made during a load await the same promise and share its failure.
   */
  async #once(path: string, read: (address: string) => Promise<unknown>): Promise<void> {
    if (this.#assets.has(path)) return;
    let loading = this.#loading.get(path);
    if (!loading) {
      loading = read(new URL(this.pathPrefix + path, document.baseURI).href);
      this.#loading.set(path, loading);
    }
    try {
      this.#assets.set(path, await loading);
    } finally {
      this.#loading.delete(path);
    }
  }
}
