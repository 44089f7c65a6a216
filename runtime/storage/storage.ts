import { createLogger } from "../util/logger.ts";
import { Asset, type AssetData, type AssetKind, AssetType, DataFormat, toBytes } from "./asset.ts";
import { fallbackAsset } from "./fallback-assets.ts";
import { zorbelFetch } from "./web.ts";

const log = createLogger("zorbel-storage");

type AssetId = string | number;

/** Anything that may have assets. It answers with null, or rejects, for those that it does not have. */
export interface AssetSource {
  load(assetType: AssetKind, assetId: string, dataFormat: string): Promise<Asset | null>;
}

export interface AssetRequest {
  assetId: string;
  dataFormat: string;
  assetType: AssetKind;
}

export type WebAddress = string | { url: string; method?: string; withCredentials?: boolean };
export type WebAddressOf = (asset: AssetRequest) => WebAddress;

interface WebStore {
  types: readonly AssetKind[];
  get: WebAddressOf;
  create?: WebAddressOf;
  update?: WebAddressOf;
}

export interface StoreResult {
  status: string;
  code?: number | string;
  id?: string;
}

/** Assets that were filed for good, found by id alone. */
class BuiltinHelper {
  readonly assets = new Map<string, Asset>();

  _store(assetType: AssetKind, dataFormat: string, data: AssetData, id: AssetId): void {
    const key = String(id);
    this.assets.set(key, new Asset(assetType, dataFormat.toLowerCase(), toBytes(data), key));
  }

  get(id: AssetId): Asset | null {
    return this.assets.get(String(id)) ?? null;
  }
}

/** In bytes: so much stays of what nobody uses any more, since others may still work on a costume as it was just now. */
const KEPT = 4_000_000;

/** Assets that can be found by their id for as long as somebody uses them, and a while longer. */
class UsedAssets {
  /** Several may have the same content. Whoever uses one of them must find it when the others have gone. */
  readonly #references = new Map<string, WeakRef<Asset>[]>();
  readonly #gone = new FinalizationRegistry<string>((id) => {
    const living = this.#living(id);
    if (living.length > 0) this.#references.set(id, living);
    else this.#references.delete(id);
  });
  readonly #latest = new Set<Asset>();
  #size = 0;

  add(id: string, asset: Asset): void {
    // A project that is opened again brings the same once more.
    const former = this.get(id);
    if (former && this.#latest.delete(former)) this.#size -= former.data.byteLength;
    this.#references.set(id, [...this.#living(id), new WeakRef(asset)]);
    this.#gone.register(asset, id);
    this.#latest.add(asset);
    this.#size += asset.data.byteLength;
    for (const oldest of this.#latest) {
      if (this.#size <= KEPT) return;
      this.#latest.delete(oldest);
      this.#size -= oldest.data.byteLength;
    }
  }

  /** The newest. */
  get(id: string): Asset | null {
    return this.#living(id).at(-1)?.deref() ?? null;
  }

  #living(id: string): WeakRef<Asset>[] {
    return (this.#references.get(id) ?? []).filter((reference) => reference.deref());
  }
}

const toRequest = (address: WebAddress) => (typeof address === "string" ? { url: address } : address);

/** Where costumes, sounds, fonts and projects come from: memory, then helpers, then web stores. */
export class ZorbelStorage {
  readonly AssetType = AssetType;
  readonly DataFormat = DataFormat;
  readonly builtinHelper = new BuiltinHelper();
  /** False lets the bytes go with their last user; packaged pages load only once. */
  keepAssets = true;
  onprogress: ((total: number, loaded: number) => void) | null = null;

  readonly #used = new UsedAssets();
  readonly #helpers: { source: AssetSource; priority: number }[] = [];
  readonly #webStores: WebStore[] = [];
  /** Several costumes may wear one picture; it is asked for once. */
  readonly #underWay = new Map<string, Promise<Asset | null>>();
  #requested = 0;
  #finished = 0;

  createAsset(
    assetType: AssetKind,
    dataFormat: string,
    data: AssetData,
    id?: AssetId | null,
    generateId = false,
  ): Asset {
    const named = generateId || id === undefined || id === null || id === "" ? undefined : String(id);
    const asset = new Asset(assetType, dataFormat.toLowerCase(), toBytes(data), named);
    if (this.keepAssets) this.#used.add(asset.assetId, asset);
    return asset;
  }

  /** Null when nobody has the asset. Rejects only when a source failed and no other had it. */
  async load(assetType: AssetKind, id: AssetId, dataFormat?: string): Promise<Asset | null> {
    const assetId = String(id);
    const known = this.builtinHelper.get(assetId) ?? this.#used.get(assetId);
    if (known) {
      const format = dataFormat?.toLowerCase() ?? known.dataFormat;
      if (known.dataFormat === format && known.assetType === assetType) return known;
      const asset = new Asset(assetType, format, known.data, assetId);
      asset.clean = known.clean;
      if (this.keepAssets) this.#used.add(assetId, asset);
      return asset;
    }
    const request = { assetType, assetId, dataFormat: dataFormat?.toLowerCase() ?? assetType.runtimeFormat };
    const key = [assetType.name, request.dataFormat, assetId].join();
    const loading = this.#underWay.get(key) ?? this.#request(request).finally(() => this.#underWay.delete(key));
    this.#underWay.set(key, loading);
    return loading;
  }

  async #request(request: AssetRequest): Promise<Asset | null> {
    this.onprogress?.(++this.#requested, this.#finished);
    try {
      return await this.#loadFromSources(request);
    } finally {
      this.onprogress?.(this.#requested, ++this.#finished);
    }
  }

  async #loadFromSources(request: AssetRequest): Promise<Asset | null> {
    const { assetType, assetId, dataFormat } = request;
    const failures: unknown[] = [];
    const sources = [
      ...this.#helpers.map(
        ({ source }) =>
          () =>
            source.load(assetType, assetId, dataFormat),
      ),
      ...this.#webStores
        .filter(({ types }) => types.includes(assetType))
        .map((store) => () => this.#fetchAsset(store, request)),
    ];
    for (const load of sources) {
      try {
        const asset = await load();
        if (!asset) continue;
        // Projects change on their server; all else is named by its content.
        if (this.keepAssets && assetType !== AssetType.Project) this.#used.add(assetId, asset);
        return asset;
      } catch (error) {
        failures.push(error);
      }
    }
    if (failures.length > 0) throw failures[0];
    return null;
  }

  async #fetchAsset(store: WebStore, asset: AssetRequest): Promise<Asset | null> {
    const { url, method, withCredentials } = toRequest(store.get(asset));
    if (!url) return null;
    const response = await zorbelFetch(url, {
      method: method ?? "GET",
      ...(withCredentials ? { credentials: "include" } : {}),
    });
    if (response.status === 404) return null;
    if (!response.ok) throw new Error(`Could not load ${asset.assetId}: status ${response.status}`);
    const data = new Uint8Array(await response.arrayBuffer());
    const found = new Asset(asset.assetType, asset.dataFormat, data, asset.assetId);
    found.clean = true;
    return found;
  }

  /** Sends an asset to the first web store that can write its type. */
  async store(assetType: AssetKind, dataFormat: string | null, data: AssetData, id?: AssetId): Promise<StoreResult> {
    const hasId = id !== undefined && id !== null;
    for (const { types, create, update } of this.#webStores) {
      const addressOf = hasId ? update : create;
      if (!types.includes(assetType) || !addressOf) continue;
      const bytes = toBytes(data);
      const format = dataFormat?.toLowerCase() ?? assetType.runtimeFormat;
      const asset = new Asset(assetType, format, bytes, hasId ? String(id) : undefined);
      const { url, method, withCredentials } = toRequest(addressOf(asset));
      const response = await zorbelFetch(url, {
        method: method ?? (hasId ? "PUT" : "POST"),
        body: bytes as Uint8Array<ArrayBuffer>,
        ...(withCredentials ? { credentials: "include" } : {}),
      });
      if (!response.ok) return { status: "error", code: response.status };
      const answer: unknown = await response.json().catch(() => null);
      const fields = answer && typeof answer === "object" ? (answer as Partial<StoreResult>) : {};
      return { status: "ok", id: asset.assetId, ...fields };
    }
    throw new Error(`No store accepts assets of the type ${assetType.name}`);
  }

  /** Sources with a higher priority are asked first. */
  addHelper(source: AssetSource, priority = 0): void {
    this.#helpers.push({ source, priority });
    this.#helpers.sort((a, b) => b.priority - a.priority);
  }

  removeHelper(source: AssetSource): void {
    const index = this.#helpers.findIndex((helper) => helper.source === source);
    if (index >= 0) this.#helpers.splice(index, 1);
  }

  addWebStore(
    assetTypes: readonly (AssetKind | undefined)[],
    get: WebAddressOf,
    create?: WebAddressOf,
    update?: WebAddressOf,
  ): void {
    const types = assetTypes.filter((type) => type !== undefined);
    if (types.length < assetTypes.length) log.debug("skipping unknown asset types of a web store");
    this.#webStores.push({ types, get, create, update });
  }

  /** A web store that is only read. */
  addWebSource(assetTypes: readonly (AssetKind | undefined)[], get: WebAddressOf): void {
    this.addWebStore(assetTypes, get);
  }

  /** Stands in for a costume or sound that cannot be loaded; the record keeps its own id. */
  getDefaultAsset(assetType: AssetKind): Asset | null {
    return fallbackAsset(assetType);
  }
}
