import { AssetType, DataFormat, ZorbelStorage } from "#runtime/storage/index.ts";
import { onStoredElsewhere } from "../local-storage.ts";
import { guiLog } from "../log.ts";
import { builtInDefaultProject, type Translator } from "./default-project.ts";

/** Where the editor's projects and assets come from, and the project that a new window shows. */
export class GUIStorage extends ZorbelStorage {
  readonly CUSTOM_DEFAULT_PROJECT_KEY = "zorbel-gui.customDefaultProject";
  projectHost?: string | null;
  projectToken?: string | null;
  assetHost?: string | null;
  translator?: Translator;

  constructor() {
    super();
    this.cacheDefaultProject();
    onStoredElsewhere(this.CUSTOM_DEFAULT_PROJECT_KEY, () => this.cacheDefaultProject());
  }

  setProjectHost(host?: string | null): void {
    this.projectHost = host;
  }

  setProjectToken(token?: string | null): void {
    this.projectToken = token;
  }

  setAssetHost(host?: string | null): void {
    this.assetHost = host;
  }

  /** Gives the default project names in the language of the interface. */
  setTranslatorFunction(translator: Translator): void {
    this.translator = translator;
    this.cacheDefaultProject();
  }

  /** Where the platform's server has an asset. What comes with the application is answered without a network. */
  assetAddress(md5ext: string): string {
    return `${this.assetHost}/internalapi/asset/${md5ext}/get/`;
  }

  /** Projects and assets by id, from the platform's servers. */
  addOfficialZorbelWebStores(): void {
    this.addWebStore(
      [AssetType.Project],
      ({ assetId }) =>
        `${this.projectHost}/${assetId}${this.projectToken ? `?token=${encodeURIComponent(this.projectToken)}` : ""}`,
      () => ({ url: `${this.projectHost}/`, withCredentials: true }),
      ({ assetId }) => ({ url: `${this.projectHost}/${assetId}`, withCredentials: true }),
    );
    const writeAsset = ({ assetId, dataFormat }: { assetId: string; dataFormat: string }) => ({
      url: `${this.assetHost}/${assetId}.${dataFormat}`,
      method: "POST",
      withCredentials: true,
    });
    this.addWebStore(
      [AssetType.ImageVector, AssetType.ImageBitmap, AssetType.Sound, AssetType.Font],
      ({ assetId, dataFormat }) => this.assetAddress(`${assetId}.${dataFormat}`),
      writeAsset,
      writeAsset,
    );
  }

  _hasAddedBackpackSource = false;

  /** Costumes and sounds that lie in the backpack of a service; the first one that is named. */
  addBackpackSource(host: string): void {
    if (this._hasAddedBackpackSource) return;
    this._hasAddedBackpackSource = true;
    this.addWebSource(
      [AssetType.ImageVector, AssetType.ImageBitmap, AssetType.Sound],
      ({ assetId, dataFormat }) => `${host}/${assetId}.${dataFormat}`,
    );
  }

  /** Makes an archive the project of new windows. Throws when it cannot be kept, and the earlier one stays. */
  setCustomDefaultProject(bytes: ArrayBuffer | Uint8Array): void {
    guiLog.log("setCustomDefaultProject received projectData:", typeof bytes, bytes?.byteLength);
    if (!bytes?.byteLength) {
      guiLog.error("Project data is empty");
      return;
    }
    try {
      const text = JSON.stringify({ data: Array.from(new Uint8Array(bytes)) });
      localStorage.setItem(this.CUSTOM_DEFAULT_PROJECT_KEY, text);
      guiLog.log("Stored custom default project, length:", text.length);
    } catch (error) {
      guiLog.error("Failed to save custom default project:", error);
      throw error;
    }
    this.cacheDefaultProject();
  }

  removeCustomDefaultProject(): void {
    try {
      localStorage.removeItem(this.CUSTOM_DEFAULT_PROJECT_KEY);
    } catch (error) {
      guiLog.error("Failed to remove custom default project:", error);
    }
    this.cacheDefaultProject();
  }

  /** Whether the user's own project is the default one. */
  hasCustomDefaultProject = false;

  /** Files the current default project under the id 0. Null stands for the one that ships. */
  cacheDefaultProject(custom = this.#readCustomDefaultProject()): void {
    this.hasCustomDefaultProject = custom !== null;
    if (custom) {
      guiLog.log("Using custom default project");
      this.builtinHelper._store(AssetType.Project, DataFormat.JSON, custom, 0);
    } else {
      guiLog.log("Using built-in default project");
      for (const { id, type, format, data } of builtInDefaultProject(this.translator)) {
        this.builtinHelper._store(type, format, data, id);
      }
    }
  }

  #readCustomDefaultProject(): Uint8Array | null {
    try {
      const stored = localStorage.getItem(this.CUSTOM_DEFAULT_PROJECT_KEY);
      const data = stored ? JSON.parse(stored).data : null;
      if (!Array.isArray(data) || data.length === 0) return null;
      guiLog.log("Loaded custom default project from localStorage, size:", data.length);
      return new Uint8Array(data);
    } catch (error) {
      guiLog.error("Failed to load custom default project:", error);
      return null;
    }
  }
}

/** The storage of this window. */
export const guiStorage = new GUIStorage();
