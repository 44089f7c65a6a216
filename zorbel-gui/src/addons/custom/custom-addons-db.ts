import type { DBSchema } from "idb";
import { isRecord } from "#runtime/serialise/stored.ts";
import { fromBase64 } from "#runtime/util/base64.ts";
import { readStored, readStoredJson, writeStored } from "../../lib/local-storage.ts";
import { guiLog } from "../../lib/log.ts";
import { keepPageData, PageDatabase } from "../../lib/page-database.ts";
import type { AddonManifest, AddonManifests } from "../manifest.ts";
import { normalizeManifest } from "./check-addon.ts";

const KEY = "customAddonsMetadata";
/** Where a list that cannot be read is kept when a new one takes its place. */
const RESCUE_KEY = `${KEY}:unreadable`;

/** Texts, and pictures as data addresses, by their path inside the add-on. */
export type AddonFiles = Record<string, string>;

export interface CustomAddonMetadata {
  manifest: AddonManifest;
  fileNames: string[];
  /** Milliseconds since 1970. */
  installTime: number;
  /** Always written as true: the user's switch lies with the settings. */
  enabled: boolean;
}

export interface CustomAddon extends Pick<CustomAddonMetadata, "manifest" | "enabled" | "installTime"> {
  files: Record<string, string | undefined>;
}

interface FilesSchema extends DBSchema {
  addonFiles: { key: string; value: string };
}

const textTypes: [ending: string, type: string][] = [
  [".js", "application/javascript"],
  [".css", "text/css"],
];

/** The add-ons that the user has imported: their records in local storage, at hand at once, and their files in a database. */
export class CustomAddonsDB {
  readonly #database = new PageDatabase<FilesSchema>({
    name: "CustomAddonsDB",
    version: 1,
    openFailure: "Failed to open the addon database",
    upgrade(upgraded) {
      if (!upgraded.objectStoreNames.contains("addonFiles")) upgraded.createObjectStore("addonFiles");
    },
  });

  /** Read afresh at each call, since other windows write it too. */
  getMetadata(): Record<string, CustomAddonMetadata> {
    const text = readStored(KEY);
    if (text === null) return {};
    try {
      const metadata: unknown = JSON.parse(text);
      if (!isRecord(metadata)) throw new TypeError("No record of addons");
      const entries = Object.entries(metadata).filter(([, entry]) => isRecord(entry) && isRecord(entry.manifest));
      return Object.fromEntries(entries) as Record<string, CustomAddonMetadata>;
    } catch (error) {
      guiLog.error("Error reading custom addons metadata:", error);
      return {};
    }
  }

  /** Puts an entry into the list, in its old place if there is one, or takes it out. */
  #changeMetadata(id: string, entry: CustomAddonMetadata | null): void {
    const former = readStored(KEY);
    if (former !== null && !isRecord(readStoredJson(KEY))) writeStored(RESCUE_KEY, former);
    const metadata = this.getMetadata();
    if (entry) metadata[id] = entry;
    else delete metadata[id];
    if (!writeStored(KEY, JSON.stringify(metadata))) throw new Error("There is no room left to store the addon.");
  }

  getAllAddonIds(): string[] {
    return Object.keys(this.getMetadata());
  }

  getAllManifests(): AddonManifests {
    const metadata = Object.entries(this.getMetadata());
    return Object.fromEntries(metadata.map(([id, { manifest }]) => [id, normalizeManifest(manifest)]));
  }

  hasAddon(id: string): boolean {
    return Object.hasOwn(this.getMetadata(), id);
  }

  #entryOf(id: string): CustomAddonMetadata | null {
    const metadata = this.getMetadata();
    if (!Object.hasOwn(metadata, id)) return null;
    const entry = metadata[id]!;
    // A damaged entry has to go all the same when the user deletes it.
    return { ...entry, fileNames: Array.isArray(entry.fileNames) ? entry.fileNames : [] };
  }

  setAddonEnabled(id: string, enabled: boolean): boolean {
    const entry = this.#entryOf(id);
    if (entry) this.#changeMetadata(id, { ...entry, enabled });
    return entry !== null;
  }

  /** Installs an add-on or replaces it whole. After a failure the former one is still there. */
  async saveAddon(id: string, manifest: AddonManifest, files: AddonFiles): Promise<true> {
    keepPageData();
    const fileNames = Object.keys(files);
    const former = this.#entryOf(id);
    // First, since it may find no room: that undoes no files.
    this.#changeMetadata(id, { manifest, fileNames, installTime: Date.now(), enabled: true });
    try {
      await this.#database.transact(["addonFiles"], "readwrite", "Failed to store the files", async (transaction) => {
        const store = transaction.objectStore("addonFiles");
        for (const name of former?.fileNames ?? []) await store.delete(`${id}/${name}`);
        for (const name of fileNames) await store.put(files[name]!, `${id}/${name}`);
      });
    } catch (error) {
      this.#changeMetadata(id, former);
      throw error;
    }
    return true;
  }

  async getAddon(id: string): Promise<CustomAddon | null> {
    const entry = this.#entryOf(id);
    if (!entry) return null;
    const { manifest, enabled, installTime, fileNames } = entry;
    const contents = await this.#database.transact(
      ["addonFiles"],
      "readonly",
      "Failed to read the files",
      (transaction) => Promise.all(fileNames.map((name) => transaction.objectStore("addonFiles").get(`${id}/${name}`))),
    );
    const files = Object.fromEntries(fileNames.map((name, i) => [name, contents[i]]));
    return { manifest, files, enabled, installTime };
  }

  /** False when there is no such add-on. */
  async removeAddon(id: string): Promise<boolean> {
    const entry = this.#entryOf(id);
    if (!entry) return false;
    await this.#database.transact(["addonFiles"], "readwrite", "Failed to delete the files", async (transaction) => {
      const store = transaction.objectStore("addonFiles");
      for (const name of entry.fileNames) await store.delete(`${id}/${name}`);
    });
    this.#changeMetadata(id, null);
    return true;
  }

  /** Object addresses of the stored files, by name. */
  async createBlobURLs(id: string): Promise<Record<string, string> | null> {
    const addon = await this.getAddon(id);
    if (!addon) return null;
    const addresses = Object.entries(addon.files).map(([name, content = ""]) => {
      // Read here: the settings window may not fetch such addresses.
      const [, pictureType, picture] = /^data:(image\/[^;,]+);base64,(.*)$/.exec(content) ?? [];
      const type = pictureType ?? textTypes.find(([ending]) => name.endsWith(ending))?.[1] ?? "text/plain";
      const blob = new Blob([picture === undefined ? content : (fromBase64(picture) as BlobPart)], { type });
      return [name, URL.createObjectURL(blob)];
    });
    return Object.fromEntries(addresses);
  }
}

export const customAddonsDB = new CustomAddonsDB();
