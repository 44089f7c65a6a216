import { isRecord } from "#runtime/serialise/stored.ts";
import { clamp } from "#widgets/geometry.ts";
import { readStoredJson, writeStored } from "../lib/local-storage.ts";
import { buildId } from "./build-id.ts";
import type {
  AddonCondition,
  AddonManifest,
  AddonManifests,
  AddonSettingDef,
  NumberSetting,
  SettingValue,
} from "./manifest.ts";
import { addonManifests } from "./manifests.ts";
import { FORMAT, migrateSettings } from "./migrate-settings.ts";

const KEY = "pq:addons";

/** What the user has chosen for an add-on: its switch as `enabled`, and settings by id. What is missing has its default. */
export type StoredSettings = Record<string, SettingValue>;
export type AddonEntries = Record<string, StoredSettings>;

/** What a settings window tells the editors. Only windows of the same build take it. */
export interface AddonStoreUpdate {
  version: string;
  store: AddonEntries;
}

export interface AddonSettingsExport {
  core: { lightTheme: boolean; version: string };
  addons: Record<string, { enabled: boolean; settings: StoredSettings }>;
}

export interface AddonSettingsEvents {
  /** A change made through this store. `settingId` is "enabled" for the switch. */
  "setting-changed": { addonId: string; settingId: string; value: SettingValue; reloadRequired: boolean };
  /** A change that another window made. The flags tell that the add-on goes on or off while it may run. */
  "addon-changed": { addonId: string; dynamicEnable: boolean; dynamicDisable: boolean };
}
type EventType = keyof AddonSettingsEvents;
export interface AddonSettingsEvent<Type extends EventType = EventType> {
  type: Type;
  detail: AddonSettingsEvents[Type];
}
type Listener<Type extends EventType> = (event: AddonSettingsEvent<Type>) => void;

/**
 * Which add-ons are on, and their settings. Settings windows change and keep them; editor windows follow through
 * `setStoreWithVersionCheck`.
 */
export class AddonSettingsStore {
  store: AddonEntries;
  /** The page's address chose the add-ons. Nothing is kept then. */
  remote = false;
  #listeners: { type: EventType; listener: Listener<any> }[] = [];

  constructor(readonly manifests: AddonManifests) {
    this.store = this.#emptyEntries();
  }

  #emptyEntries(): AddonEntries {
    return Object.fromEntries(Object.keys(this.manifests).map((id) => [id, {}]));
  }

  // Keeping

  /** What cannot be read counts as nothing. */
  readLocalStorage(): void {
    this.store = this.#emptyEntries();
    const stored = readStoredJson(KEY);
    if (!isRecord(stored)) return;
    for (const [id, entry] of Object.entries(migrateSettings(stored))) {
      if (Object.hasOwn(this.store, id) && isRecord(entry)) this.store[id] = entry as StoredSettings;
    }
  }

  saveToLocalStorage(): void {
    if (this.remote) return;
    const chosen = Object.entries(this.store).filter(([, entry]) => Object.keys(entry).length > 0);
    writeStored(KEY, JSON.stringify({ _: FORMAT, ...Object.fromEntries(chosen) }));
  }

  // Reading

  getAddonStorage(addonId: string): StoredSettings {
    if (!Object.hasOwn(this.store, addonId)) throw new Error(`Unknown addon store: ${addonId}`);
    return this.store[addonId]!;
  }

  getAddonManifest(addonId: string): AddonManifest {
    if (!Object.hasOwn(this.manifests, addonId)) throw new Error(`Unknown addon: ${addonId}`);
    return this.manifests[addonId]!;
  }

  getAddonSettingObject(manifest: AddonManifest, settingId: string): AddonSettingDef | undefined {
    return manifest.settings?.find(({ id }) => id === settingId);
  }

  getAddonEnabled(addonId: string): boolean {
    const { unsupported, enabledByDefault = false } = this.getAddonManifest(addonId);
    return !unsupported && ((this.getAddonStorage(addonId).enabled as boolean | undefined) ?? enabledByDefault);
  }

  getAddonSetting(addonId: string, settingId: string): SettingValue {
    const setting = this.#settingOf(addonId, settingId);
    const entry = this.getAddonStorage(addonId);
    if (!Object.hasOwn(entry, settingId)) return setting.default;
    try {
      return withinBounds(setting, checkValue(setting, entry[settingId]!));
    } catch {
      // Chosen in another version of the add-on, whose setting took other values.
      return setting.default;
    }
  }

  #settingOf(addonId: string, settingId: string): AddonSettingDef {
    const setting = this.getAddonSettingObject(this.getAddonManifest(addonId), settingId);
    if (!setting) throw new Error(`Unknown setting: ${settingId}`);
    return setting;
  }

  getDefaultSettings(addonId: string): StoredSettings {
    const { settings = [] } = this.getAddonManifest(addonId);
    return Object.fromEntries(settings.map((setting) => [setting.id, setting.default]));
  }

  /** An add-on or setting that does not exist is an error. */
  evaluateCondition(addonId: string, condition?: AddonCondition | null): boolean {
    if (!condition) return true;
    const { addonDisabled, addonEnabled, settings = {} } = condition;
    if (addonDisabled !== undefined && this.getAddonEnabled(addonDisabled)) return false;
    if (addonEnabled !== undefined && ![addonEnabled].flat().some((id) => this.getAddonEnabled(id))) return false;
    return Object.entries(settings).every(([id, expected]) =>
      [expected].flat().includes(this.getAddonSetting(addonId, id)),
    );
  }

  // Changing. `null` gives the default back.

  setAddonEnabled(addonId: string, enabled: boolean | null): void {
    const entry = this.getAddonStorage(addonId);
    const manifest = this.getAddonManifest(addonId);
    const before = this.getAddonEnabled(addonId);
    if (enabled === null) delete entry.enabled;
    else if (typeof enabled === "boolean") entry.enabled = enabled;
    else throw new Error("Enabled value is invalid.");
    this.saveToLocalStorage();

    const value = enabled ?? manifest.enabledByDefault ?? false;
    const reloadRequired = !value && !manifest.dynamicDisable;
    if (value !== before) this.#fire("setting-changed", { addonId, settingId: "enabled", value, reloadRequired });
  }

  setAddonSetting(addonId: string, settingId: string, value: SettingValue | null): void {
    const entry = this.getAddonStorage(addonId);
    const setting = this.#settingOf(addonId, settingId);
    const before = this.getAddonSetting(addonId, settingId);
    if (value === null) delete entry[settingId];
    else entry[settingId] = checkValue(setting, value);
    this.saveToLocalStorage();

    const after = this.getAddonSetting(addonId, settingId);
    const reloadRequired = !setting.dynamic;
    if (after !== before) this.#fire("setting-changed", { addonId, settingId, value: after, reloadRequired });
  }

  /** Settings that the preset does not name get their defaults. */
  applyAddonPreset(addonId: string, presetId: string): void {
    const preset = this.getAddonManifest(addonId).presets?.find(({ id }) => id === presetId);
    if (!preset) throw new Error(`Unknown preset: ${presetId}`);
    const values = { ...this.getDefaultSettings(addonId), ...preset.values };
    for (const [settingId, value] of Object.entries(values)) this.setAddonSetting(addonId, settingId, value);
  }

  resetAddon(addonId: string, switchToo = false): void {
    for (const key of Object.keys(this.getAddonStorage(addonId))) {
      if (key !== "enabled") ignoreFailure(() => this.setAddonSetting(addonId, key, null));
      else if (switchToo) this.setAddonEnabled(addonId, null);
    }
  }

  resetAllAddons(): void {
    for (const id of Object.keys(this.manifests)) this.resetAddon(id, true);
    // Also what no add-on knows any more.
    this.store = this.#emptyEntries();
    this.saveToLocalStorage();
  }

  /** The page works with exactly these add-ons, given by ids with commas between them. */
  parseUrlParameter(parameter: string): void {
    this.remote = true;
    const wanted = parameter.split(",");
    for (const id of Object.keys(this.manifests)) this.setAddonEnabled(id, wanted.includes(id));
  }

  // Files

  export({ theme }: { theme: { isDark(): boolean } }): AddonSettingsExport {
    const addons = Object.keys(this.manifests).map((id) => {
      const settings = Object.keys(this.getDefaultSettings(id)).map((key) => [key, this.getAddonSetting(id, key)]);
      return [id, { enabled: this.getAddonEnabled(id), settings: Object.fromEntries(settings) }];
    });
    return {
      core: { lightTheme: !theme.isDark(), version: `v1.0.0-pq-${buildId}` },
      addons: Object.fromEntries(addons),
    };
  }

  /** Takes over what this version knows, of files of any version. */
  import(data: unknown): void {
    const { addons } = Object(data) as { addons?: unknown };
    if (!isRecord(addons)) throw new TypeError("The file has no addon settings.");
    for (const [id, addon] of Object.entries(addons)) {
      if (!Object.hasOwn(this.manifests, id)) continue;
      const { enabled, settings } = Object(addon) as { enabled?: unknown; settings?: unknown };
      if (typeof enabled === "boolean") this.setAddonEnabled(id, enabled);
      if (!isRecord(settings)) throw new TypeError(`The file has no settings for ${id}.`);
      for (const [settingId, value] of Object.entries(settings)) {
        ignoreFailure(() => this.setAddonSetting(id, settingId, value as SettingValue));
      }
    }
  }

  // Other windows

  setStoreWithVersionCheck({ version, store }: AddonStoreUpdate): void {
    if (version === buildId) this.setStore(store);
  }

  setStore(entries: AddonEntries): void {
    for (const addonId of Object.keys(this.store)) {
      const entry = Object.hasOwn(entries, addonId) ? entries[addonId] : null;
      if (!isRecord(entry) || JSON.stringify(entry) === JSON.stringify(this.store[addonId])) continue;
      const before = this.getAddonEnabled(addonId);
      this.store[addonId] = structuredClone(entry) as StoredSettings;
      const after = this.getAddonEnabled(addonId);
      const canGoOff = this.getAddonManifest(addonId).dynamicDisable === true;
      this.#fire("addon-changed", {
        addonId,
        dynamicEnable: !before && after,
        dynamicDisable: canGoOff && before && !after,
      });
    }
  }

  // Events, told at once and in the order of the listeners

  addEventListener<Type extends EventType>(type: Type, listener: Listener<Type>): void {
    this.#listeners.push({ type, listener });
  }

  removeEventListener<Type extends EventType>(type: Type, listener: Listener<Type>): void {
    this.#listeners = this.#listeners.filter((entry) => entry.type !== type || entry.listener !== listener);
  }

  dispatchEvent<Type extends EventType>(event: AddonSettingsEvent<Type>): void {
    for (const { type, listener } of [...this.#listeners]) if (type === event.type) listener(event);
  }

  #fire<Type extends EventType>(type: Type, detail: AddonSettingsEvents[Type]): void {
    this.dispatchEvent({ type, detail });
  }
}

function ignoreFailure(work: () => void): void {
  try {
    work();
  } catch {
    // One value that does not fit must not keep the others away.
  }
}

export const boundsOf = ({ type, min, max, step }: NumberSetting) => ({
  min: type === "positive_integer" ? 0 : min,
  max,
  step: type === "number" ? step : 1,
});

/** Files of settings may hold any number, and scripts would be lost on a grid without width. */
function withinBounds(setting: AddonSettingDef, value: SettingValue): SettingValue {
  switch (setting.type) {
    case "integer":
    case "positive_integer":
    case "number": {
      const { min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY } = boundsOf(setting);
      return clamp(value as number, min, max);
    }
    default:
      return value;
  }
}

/** The value as it is kept. */
function checkValue(setting: AddonSettingDef, value: SettingValue): SettingValue {
  const invalid = new Error("Setting value is invalid.");
  switch (setting.type) {
    case "boolean":
      if (typeof value !== "boolean") throw invalid;
      return value;
    case "integer":
    case "positive_integer":
    case "number":
      if (!Number.isFinite(value)) throw invalid;
      return value;
    case "string":
    case "untranslated":
      return value;
    case "color": {
      if (typeof value !== "string") throw new Error("Color value is not a string.");
      // Colours with transparency lose it.
      const colour = value.length === 9 ? value.slice(0, 7) : value;
      if (!/^#[0-9a-f]{6}$/i.test(colour)) throw new Error("Color value is invalid format.");
      return colour;
    }
    case "select":
      if (!setting.potentialValues.some(({ id }) => id === value)) throw invalid;
      return value;
    default:
      throw new Error("Setting object is of unknown type");
  }
}

/** The settings as this page sees them. */
export const addonSettingsStore = new AddonSettingsStore(addonManifests);

const chosenByAddress = new URLSearchParams(globalThis.location?.search).get("addons");
if (chosenByAddress === null) addonSettingsStore.readLocalStorage();
else addonSettingsStore.parseUrlParameter(chosenByAddress);
