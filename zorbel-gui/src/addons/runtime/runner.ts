import { codeHooks } from "../../lib/editor-hooks/code.ts";
import type { AddonModule, AddonPublicAPI, AddonResources, AddonSelf, AddonSettings, Userscript } from "../api.ts";
import type { AddonManifest, AddonResourceEntry, SettingValue } from "../manifest.ts";
import type { AddonSettingsStore } from "../settings-store.ts";
import { stateBridge } from "../tab/state-bridge.ts";
import { AddonTab, hidingClass } from "../tab/tab.ts";
import { cssVariables } from "./css-variables.ts";
import { addonTranslationsReady, createTranslate } from "./messages.ts";
import { addUserstyles, getUserstyle, updateAllUserstyles } from "./styles.ts";

class Settings extends EventTarget implements AddonSettings {
  constructor(readonly get: (id: string) => SettingValue) {
    super();
  }
}

class Self extends EventTarget implements AddonSelf {
  disabled = false;

  constructor(
    readonly id: string,
    readonly getResource: (path: string) => string,
  ) {
    super();
  }
}

export interface RunnerOptions {
  id: string;
  manifest: AddonManifest;
  /** Loads the add-on's code. */
  load: () => Promise<AddonModule>;
  store: Pick<AddonSettingsStore, "evaluateCondition" | "getAddonEnabled" | "getAddonSetting">;
}

/** Until the player is left, unless the page is embedded and so shows nothing else. */
function editorShown(): Promise<void> {
  const isPlayer = () => {
    const { isEmbedded, isPlayerOnly } = stateBridge.state.zorbelGui.mode;
    return isPlayerOnly && !isEmbedded;
  };
  if (!isPlayer()) return Promise.resolve();
  return new Promise((resolve) => {
    const listener = () => {
      if (isPlayer()) return;
      stateBridge.removeEventListener("statechanged", listener);
      resolve();
    };
    stateBridge.addEventListener("statechanged", listener);
  });
}

/** Runs one add-on, from its start to the end of the page. */
export class AddonRunner {
  readonly id: string;
  readonly manifest: AddonManifest;
  /** Until its scripts were called. */
  loading = true;
  resources: AddonResources = {};
  readonly tab: AddonTab;
  readonly publicAPI: AddonPublicAPI;
  private readonly self: Self;
  private readonly settings: Settings;

  constructor(private readonly options: RunnerOptions) {
    const { id, manifest, store } = options;
    this.id = id;
    this.manifest = manifest;
    this.self = new Self(id, (path) => this.getResource(path));
    this.settings = new Settings((setting) => store.getAddonSetting(id, setting));
    this.tab = new AddonTab(id, this.self, manifest.menuOrder);
    this.publicAPI = {
      global: globalThis,
      console,
      addon: { tab: this.tab, settings: this.settings, self: this.self },
      msg: createTranslate(id),
      safeMsg: createTranslate(id, { forMarkup: true }),
    };
  }

  get isDisabled(): boolean {
    return this.self.disabled;
  }

  async run(): Promise<void> {
    if (this.manifest.editorOnly) await editorShown();
    this.resources = (await this.options.load()).resources;
    if (!this.manifest.noTranslations) await addonTranslationsReady;
    // Dozens come at the same moment. In a task for each, the page goes on drawing in between.
    await new Promise((resolve) => setTimeout(resolve));
    this.addStyles();
    this.updateCssVariables();
    try {
      this.runUserscripts();
    } finally {
      // What a failed add-on has brought along goes too when it is switched off.
      this.loading = false;
    }
    // The user may have changed their mind while it was being loaded.
    if (this.manifest.dynamicDisable && !this.options.store.getAddonEnabled(this.id)) this.dynamicDisable();
  }

  private holds({ if: condition }: AddonResourceEntry): boolean {
    return this.options.store.evaluateCondition(this.id, condition);
  }

  private addStyles(): void {
    addUserstyles(this.id, this.manifest, this.resources, (entry) => !this.self.disabled && this.holds(entry));
    const hiding = [`_disabled/${this.id}`, `.${hidingClass(this.id)}{display:none !important;}`] as const;
    getUserstyle(hiding).addDependent(this.id, 0, () => this.self.disabled);
  }

  updateCssVariables(): void {
    const { style } = document.documentElement;
    for (const [name, value] of cssVariables(this.id, this.manifest, (id) => this.settings.get(id))) {
      // Each change makes the browser look at the whole page again.
      if (style.getPropertyValue(name) !== value) style.setProperty(name, value);
    }
    // Blocks in pictures were drawn with the styles that there were.
    codeHooks.lookChanged.send();
  }

  private runUserscripts(): void {
    for (const entry of this.manifest.userscripts ?? []) {
      if (!this.holds(entry)) continue;
      const result = (this.resources[entry.url] as Userscript)(this.publicAPI);
      Promise.resolve(result).catch((error) => this.reportFailure(error));
    }
  }

  reportFailure(error: unknown): void {
    console.error(`The add-on ${this.id} has failed:`, error);
  }

  private getResource(path: string): string {
    const resource = this.resources[path.slice(1)];
    if (typeof resource !== "string") throw new Error(`Unknown asset: ${path}`);
    return resource;
  }

  updateAllStyles(): void {
    updateAllUserstyles();
    this.updateCssVariables();
  }

  settingsChanged(): void {
    this.updateAllStyles();
    this.settings.dispatchEvent(new CustomEvent("change"));
  }

  dynamicEnable(): void {
    this.setDisabled(false, "reenabled");
  }

  dynamicDisable(): void {
    this.setDisabled(true, "disabled");
  }

  private setDisabled(flag: boolean, event: string): void {
    if (this.loading) return;
    this.self.disabled = flag;
    this.updateAllStyles();
    this.self.dispatchEvent(new CustomEvent(event));
  }

  /** For scripts whose elements have gone from the page. */
  rerunUserscripts(): void {
    if (!this.loading) this.runUserscripts();
  }
}
