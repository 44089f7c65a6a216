import { addresses } from "#distribution/product.ts";
import { builtinIds, isBuiltinOpcode } from "../blocks/catalog.ts";
import { idMap } from "../model/records.ts";
import { createLogger } from "../util/logger.ts";
import { settledWithin } from "../util/settled-within.ts";
import type { ExtensionInfo } from "./api.ts";
import { builtinExtensions } from "./builtin/index.ts";
import { type ExtensionHost, hostOf } from "./host.ts";
import { registerBlocks, unregisterBlocks } from "./implementations.ts";
import { loadInFrame } from "./loaders/frame.ts";
import { type ExtensionMachine, UnsandboxedExtensionLoader } from "./loaders/page.ts";
import { fetchScript, type Script } from "./loaders/source.ts";
import { loadInWorker } from "./loaders/worker.ts";
import { MenuItems } from "./menu-items.ts";
import { extensionCategories } from "./palette.ts";
import { type ExtensionRecord, makeRecord, opcodesOf } from "./records.ts";
import { type Asker, createSecurityManager, type SandboxMode, type SecurityManager } from "./security-manager.ts";

const log = createLogger("vm");

/** Switches the return block on in the code area; no extension stands behind it. */
const RETURNS_ID = "procedures_enable_return";

/** How long an extension may keep the next one from starting, in milliseconds. */
const LONGEST_TURN = 2000;

/** An extension that fails at its end goes all the same. */
function end(host: ExtensionHost | undefined): void {
  try {
    host?.dispose?.();
  } catch (error) {
    log.error("an extension has failed at its end", error);
  }
}

/** Loads extensions, asks the security manager before, and keeps their blocks up to date. */
export class ExtensionManager {
  /** Read anew at each question, since the editor replaces its members. */
  readonly securityManager: SecurityManager = createSecurityManager();
  /** Id -> service name: parts joined by dots, the second the number in `workerURLs`. */
  readonly _loadedExtensions = new Map<string, string>();
  /** Number -> address; a deleted entry can be loaded again. */
  readonly workerURLs: Record<number, string> = {};
  /** Scripts that came along with the page, by their address. Nobody else is asked for them. */
  readonly ownScripts = new Map<string, string>();
  /** Extensions of the online gallery that projects name without an address. */
  readonly extensionURLsById: Readonly<Record<string, string>>;

  readonly #machine: ExtensionMachine;
  readonly #hosts = new Map<string, ExtensionHost>();
  readonly #menuItems: MenuItems;
  readonly #loading = new Map<string, Promise<void>>();
  /** Number in `workerURLs` -> how the scripts from there were to run, and what ends their questions. */
  readonly #scripts = new Map<number, { mode: SandboxMode; gone: AbortController }>();
  #lastNumber = 0;
  /** Settles when the last extension of the page itself is there, has failed or takes too long. */
  #lastTurn: Promise<unknown> = Promise.resolve();

  constructor(machine: ExtensionMachine, galleryAddress = addresses.extensionGallery) {
    this.#machine = machine;
    this.#menuItems = new MenuItems(machine.runtime);
    this.extensionURLsById = Object.assign(
      idMap<string>(),
      galleryAddress && {
        text: `${galleryAddress}lab/text.js`,
        audiostr: `${galleryAddress}morvanet/audiostream.js`,
      },
    );
    machine.runtime.on("toolboxUpdate", () => this.#paletteChanged());
    machine.runtime.on("PROJECT_STOP_ALL", () => {
      for (const host of this.#hosts.values()) host.handleStop?.();
    });
  }

  isExtensionLoaded(id: string): boolean {
    return this._loadedExtensions.has(id);
  }

  /** Some extension is not ours, and may do anything at any time. */
  get hasForeign(): boolean {
    return this.#scripts.size > 0;
  }

  isBuiltinExtension(id: string): boolean {
    return Object.hasOwn(builtinExtensions, id);
  }

  /** Loads a built-in extension at once. */
  loadExtensionIdSync(id: string): void {
    if (!this.isBuiltinExtension(id)) throw new Error(`There is no built-in extension "${id}".`);
    if (this.isExtensionLoaded(id)) return;
    const host = hostOf(builtinExtensions[id]!(this.#machine.runtime));
    this.#register(host, this.#describe(host, host.getInfo() as ExtensionInfo, false), 0);
  }

  /**
   * Settles when the blocks are there; rejects with a text for the user. `asker` is whoever was allowed to load it, when
   * that was not the user.
   */
  async loadExtensionURL(address: string, asker?: Asker): Promise<void> {
    if (address === RETURNS_ID) return;
    if (this.isBuiltinExtension(address)) {
      this.loadExtensionIdSync(address);
      return;
    }
    const url = this.#resolve(address);
    const former = this.#loading.get(url);
    const load = () => this.#load(url, asker);
    // While it was on its way, the user may have thought again about its sandbox. Where it failed, it is tried again.
    const loading = former ? former.then(load, load) : load();
    this.#loading.set(url, loading);
    try {
      await loading;
    } finally {
      if (this.#loading.get(url) === loading) this.#loading.delete(url);
    }
  }

  /** Whole addresses stay to the letter, since the security manager remembers them so. */
  #resolve(address: string): string {
    if (URL.canParse(address)) return address;
    const page = globalThis.location?.href;
    if (!URL.canParse(address, page)) throw new Error(`This is no extension and no address: ${address}`);
    return new URL(address, page).href;
  }

  async #load(url: string, by: Asker | undefined): Promise<void> {
    const mode = await this.securityManager.getSandboxMode(url);
    const known = Object.keys(this.workerURLs).map(Number);
    // It runs already, unless the user has thought again about its sandbox.
    if (known.some((number) => this.workerURLs[number] === url && this.#scripts.get(number)?.mode === mode)) return;
    const own = this.ownScripts.get(url);
    const fetched = own === undefined ? fetchScript(url, mode) : { source: own, url };
    if (mode !== "unsandboxed") return this.#start(url, await fetched, mode, by);
    // Their scripts arrive side by side and run in the order in which they were asked for: one may build on another.
    const started = Promise.all([fetched, this.#lastTurn]).then(([script]) => this.#start(url, script, mode, by));
    this.#lastTurn = settledWithin(LONGEST_TURN, started).catch(() => {});
    return started;
  }

  async #start(url: string, script: Script, mode: SandboxMode, by: Asker | undefined): Promise<void> {
    const finalMode = script.url === url ? mode : await this.#judgeAnswer(url, script.url, mode, by);
    const gone = new AbortController();
    let hosts: ExtensionHost[] = [];
    const records: ExtensionRecord[] = [];
    try {
      hosts = await this.#run(script, finalMode, { refused: by?.refused ?? { count: 0 }, signal: gone.signal });
      // An older version goes on running until the new one is known to be sound.
      for (const host of hosts) {
        const info = await host.getInfo();
        await this.#menuItems.prepare(host, info);
        records.push(this.#describe(host, info, true));
      }
    } catch (error) {
      gone.abort();
      hosts.forEach(end);
      throw error instanceof Error ? error : new Error(String(error));
    }
    const number = ++this.#lastNumber;
    // Before its extensions are announced, so that whoever hears of them finds their address.
    this.#scripts.set(number, { mode, gone });
    this.workerURLs[number] = url;
    for (const [index, host] of hosts.entries()) this.#register(host, records[index]!, number);
  }

  /** Trust in an address does not reach the one that it has passed us on to. */
  async #judgeAnswer(url: string, answered: string, mode: SandboxMode, by: Asker | undefined): Promise<SandboxMode> {
    const isOtherSite = new URL(answered).host !== new URL(url).host;
    if (by && isOtherSite && (await this.securityManager.canLoadExtensionFromProject(answered, by)) !== true) {
      throw new Error(`The extension ${url} comes from ${answered}, which was not allowed.`);
    }
    return mode === "unsandboxed" ? this.securityManager.getSandboxMode(answered) : mode;
  }

  async #run(script: Script, mode: SandboxMode, asker: Asker): Promise<ExtensionHost[]> {
    if (mode === "unsandboxed") {
      return (await UnsandboxedExtensionLoader.load(script, this.#machine, asker)).map(hostOf);
    }
    if (typeof document === "undefined") throw new Error("Extensions in a sandbox can only run in a page.");
    const load = mode === "worker" ? loadInWorker : loadInFrame;
    return load(script, this.securityManager, asker);
  }

  #describe(host: ExtensionHost, info: ExtensionInfo | null, isForeign: boolean): ExtensionRecord {
    const id = String(info?.id ?? "").replace(/[<>"'&\s]/g, "_");
    if (id === "") throw new Error("This extension has no id.");
    if (isForeign && builtinIds.has(id)) {
      throw new Error(`An extension cannot be called "${id}": that name belongs to the editor.`);
    }
    return this.#makeRecord(host, { ...info!, id });
  }

  #register(host: ExtensionHost, record: ExtensionRecord, number: number): void {
    const { runtime } = this.#machine;
    const { id } = record;
    this.#release(id);
    this.#hosts.set(id, host);
    this._loadedExtensions.set(id, `extension.${number}.${id}`);
    const place = runtime._blockInfo.findIndex((known) => known.id === id);
    if (place >= 0) unregisterBlocks(runtime._blockInfo[place], runtime);
    registerBlocks(record, host, runtime);
    if (place >= 0) {
      runtime._blockInfo[place] = record;
      this.#orderLoaded();
      runtime.emit("BLOCKSINFO_UPDATE", record);
    } else {
      runtime._blockInfo.push(record);
      runtime.emit("EXTENSION_ADDED", record);
    }
    this.#paletteChanged();
  }

  /** Rejects what the palette could not show: it is one for all extensions. */
  #makeRecord(host: ExtensionHost, info: ExtensionInfo): ExtensionRecord {
    try {
      const record = makeRecord(info, (name) => this.#menuItems.read(host, name));
      extensionCategories([record], null);
      this.#checkOpcodes(record);
      return record;
    } catch (error) {
      const { message } = error as Error;
      throw new Error(`The extension "${info.id}" describes its blocks in a wrong way: ${message}`, { cause: error });
    }
  }

  /** Ids and names of blocks may hold "_", so that together they can make up the opcode of somebody else's block. */
  #checkOpcodes(record: ExtensionRecord): void {
    if (this.isBuiltinExtension(record.id)) return;
    const others = this.#machine.runtime._blockInfo.filter(({ id }) => id !== record.id).flatMap(opcodesOf);
    const taken = opcodesOf(record).find((opcode) => isBuiltinOpcode(opcode) || others.includes(opcode));
    if (taken !== undefined) throw new Error(`There is a block "${taken}" already.`);
  }

  #paletteChanged(): void {
    this.#machine.runtime.emit("TOOLBOX_EXTENSIONS_NEED_UPDATE");
  }

  /** Reads names, texts and menus of all extensions anew, as after a change of language. */
  async refreshBlocks(): Promise<void> {
    const { runtime } = this.#machine;
    const refresh = async ({ id }: ExtensionRecord) => {
      const host = this.#hosts.get(id);
      if (!host) return;
      const record = this.#makeRecord(host, { ...(await host.getInfo()), id });
      const place = runtime._blockInfo.findIndex((known) => known.id === id);
      if (place < 0 || this.#hosts.get(id) !== host) return;
      runtime._blockInfo[place] = record;
      registerBlocks(record, host, runtime);
      runtime.emit("BLOCKSINFO_UPDATE", record);
      // At once, since another one may never answer.
      this.#paletteChanged();
    };
    await Promise.all(
      runtime._blockInfo.map((known: ExtensionRecord) =>
        refresh(known).catch((error) => log.error(`the extension ${known.id} stays as it was`, error)),
      ),
    );
    this.#paletteChanged();
  }

  /** Addresses of the loaded extensions that are not built in. */
  getExtensionURLs(): Record<string, string> {
    const urls = idMap<string>();
    for (const [id, service] of this._loadedExtensions) {
      const url = this.workerURLs[Number(service.split(".")[1])];
      if (url !== undefined) urls[id] = url;
    }
    return urls;
  }

  /** Ends an extension that goes or is replaced. Its address can be loaded again when nothing else came from there. */
  #release(id: string): boolean {
    const number = Number(this._loadedExtensions.get(id)?.split(".")[1]);
    if (!this._loadedExtensions.delete(id)) return false;
    const isLast = ![...this._loadedExtensions.values()].some((service) => Number(service.split(".")[1]) === number);
    if (isLast) {
      delete this.workerURLs[number];
      this.#scripts.get(number)?.gone.abort();
      this.#scripts.delete(number);
    }
    end(this.#hosts.get(id));
    this.#hosts.delete(id);
    return true;
  }

  removeExtension(id: string): void {
    const { runtime } = this.#machine;
    if (!this.#release(id)) return;
    const record = runtime._blockInfo.find((known) => known.id === id);
    if (record) unregisterBlocks(record, runtime);
    runtime._blockInfo = runtime._blockInfo.filter((known) => known.id !== id);
    this.#paletteChanged();
  }

  /** Moves an extension in the palette; positions count from 0. */
  reorderExtension(from: number, to: number): void {
    const records = this.#machine.runtime._blockInfo;
    if (!records[from] || from === to) return;
    records.splice(to, 0, ...records.splice(from, 1));
    this.#orderLoaded();
    this.#paletteChanged();
  }

  /** Puts these into this order, in the places that they have in the palette; scripts arrive as the network likes. */
  arrangeExtensions(ids: readonly string[]): void {
    const { runtime } = this.#machine;
    const arranged = ids.flatMap((id) => runtime._blockInfo.find((record) => record.id === id) ?? []);
    runtime._blockInfo = runtime._blockInfo.map((record) => (ids.includes(record.id) ? arranged.shift()! : record));
    this.#orderLoaded();
    this.#paletteChanged();
  }

  /** Callers find the position for `reorderExtension` among the loaded ones. */
  #orderLoaded(): void {
    for (const { id } of this.#machine.runtime._blockInfo) {
      const service = this._loadedExtensions.get(id);
      if (service === undefined) continue;
      this._loadedExtensions.delete(id);
      this._loadedExtensions.set(id, service);
    }
  }

  /** `data` names the extension and its function, as the palette's button holds them. */
  pressButton(data: string): void {
    for (const [id, host] of this.#hosts) {
      if (!data.startsWith(`${id}_`)) continue;
      const name = data.slice(id.length + 1);
      const isButton = this.#machine.runtime._blockInfo.some(
        (record: ExtensionRecord) =>
          record.id === id && record.blocks.some(({ info }) => info.blockType === "button" && info.func === name),
      );
      if (isButton) host.call(name, []);
    }
  }

  /** The palette's label of an extension block; nothing for blocks of the core. */
  getLabelForOpcode(opcode: string): { category: "extension"; label: string } | undefined {
    for (const record of this.#machine.runtime._blockInfo as ExtensionRecord[]) {
      const block = record.blocks.find(({ info }) => `${record.id}_${info.opcode}` === opcode);
      if (block) return { category: "extension", label: `${record.name}: ${block.info.text}` };
    }
    return undefined;
  }
}
