import { get, type Writable } from "svelte/store";
import {
  DEFAULT_OPTIONS,
  getDefaultPackageNameFromFileName,
  getWindowTitleFromFileName,
  type PackagingOptions,
  usesUnsafeOptions,
} from "#packager/engine/options.ts";
import type { CloudMode } from "#runtime/packaged/settings.ts";
import { optionsMark } from "#runtime/serialise/stored-options.ts";
import { type FileStore, fileStore } from "./file-store.ts";
import { fileKeys, optionsKey, placeOf, unsavedProject } from "./kept-settings.ts";
import { isProjectFile, type ProjectSelection } from "./select-project.ts";
import { deepCopyKeepingBlobs, deserializeSettings, mergeSettings, serializeSettings } from "./settings-file.ts";
import { writablePersistentStore } from "./stores.ts";
import { canBeChosen } from "./targets.ts";

/** The list of other environments starts folded with these, also with those of them that stand in it. */
const targetsWithFoldedList = /^(html|zip|electron-win32|webview-mac|electron-linux64|node-cli-.*)$/;

function defaultsOf({ project, projectId, title, uniqueId }: ProjectSelection): PackagingOptions {
  const defaults = DEFAULT_OPTIONS();
  const { extensions, stageVariables } = project.analysis;
  defaults.projectId = projectId ?? `q5-${uniqueId}`;
  const { custom, mode } = defaults.cloudVariables;
  // Like all of them together: there may be no usual server.
  for (const { isCloud, name } of stageVariables) if (isCloud) custom[name] = mode as CloudMode;
  defaults.app.packageName = getDefaultPackageNameFromFileName(title);
  // Only files have an ending; a title may have a point of its own.
  defaults.app.windowTitle = getWindowTitleFromFileName(isProjectFile(title) ? title : `${title}.zb3`);
  defaults.extensions = extensions;
  return defaults;
}

/** Settings from elsewhere, with the defaults for what they lack and for an environment that is not to be had here. */
function adopt(settings: unknown, defaults: PackagingOptions): PackagingOptions {
  const options = mergeSettings(settings, deepCopyKeepingBlobs(defaults));
  if (!canBeChosen(options.target)) options.target = defaults.target;
  // Older versions had none, and made records of the extensions.
  options.compiler.obfuscateCompiledProjectLevel ||= defaults.compiler.obfuscateCompiledProjectLevel;
  options.extensions = (options.extensions as unknown[]).map((entry) =>
    typeof entry === "string" ? entry : String((entry as { url?: string } | null)?.url ?? ""),
  );
  return options;
}

function repair(stored: unknown, defaults: PackagingOptions): PackagingOptions {
  const options = adopt(stored, defaults);
  // Files are kept by themselves.
  options.app.icon = options.cursor.custom = options.loadingScreen.image = null;
  // Cloud variables that the project has lost may come back, or belong to another one of the same name.
  const chosen = (stored as Partial<PackagingOptions> | null)?.cloudVariables?.custom;
  options.cloudVariables.custom = { ...chosen, ...options.cloudVariables.custom };
  return options;
}

/** Names and extensions that nobody has chosen are not kept: they follow the project. */
function withoutGiven({ app, extensions, ...rest }: PackagingOptions, given: PackagingOptions): unknown {
  const isChosen = ([key, value]: [string, unknown]) =>
    !["packageName", "windowTitle"].includes(key) || value !== given.app[key as keyof typeof app];
  const hasOwnExtensions = JSON.stringify(extensions) !== JSON.stringify(given.extensions);
  return {
    ...rest,
    app: Object.fromEntries(Object.entries(app).filter(isChosen)),
    ...(hasOwnExtensions && { extensions }),
  };
}

function isAdvanced(options: PackagingOptions, defaults: PackagingOptions): boolean {
  const of = ({ bakeExtensions, compiler, custom, extensionsPrivateZorbelContext, ...rest }: PackagingOptions) => {
    const { maxTextureDimension, packagedRuntime } = rest;
    // The id from before the first save stays, for the sake of what is kept under it.
    const projectId = rest.projectId.startsWith(`q5-${unsavedProject("")}`) ? defaults.projectId : rest.projectId;
    return JSON.stringify([
      ...[compiler, custom, extensionsPrivateZorbelContext, bakeExtensions],
      ...[projectId, packagedRuntime, maxTextureDimension],
    ]);
  };
  return options.extensions.length > 0 || of(options) !== of(defaults);
}

/** All settings of one project, which are kept as soon as they change. */
export class OptionsState {
  readonly defaults: PackagingOptions;
  readonly options: Writable<PackagingOptions>;
  readonly icon: FileStore;
  readonly cursor: FileStore;
  readonly loadingImage: FileStore;
  readonly cloudVariableNames: string[];
  /** The project brings settings of its own. */
  readonly hasStoredSettings: boolean;
  readonly startsAdvanced: boolean;
  readonly startsWithOtherTargets: boolean;
  private readonly unsubscribers: (() => void)[];

  constructor(readonly selection: ProjectSelection) {
    const { project, uniqueId } = selection;
    const { stageComments, stageVariables } = project.analysis;
    this.defaults = defaultsOf(selection);
    // Damaged projects may have two of one name, which share their mode.
    this.cloudVariableNames = [...new Set(stageVariables.flatMap(({ isCloud, name }) => (isCloud ? [name] : [])))];
    this.hasStoredSettings = stageComments.some((text) => text.split("\n").some((line) => line.endsWith(optionsMark)));
    this.options = writablePersistentStore(
      () => optionsKey(placeOf(uniqueId)),
      this.defaults,
      (options) => withoutGiven(options, this.defaults),
    );
    this.options.update((stored) => repair(stored, this.defaults));
    const options = get(this.options);
    this.startsAdvanced = isAdvanced(options, this.defaults);
    this.startsWithOtherTargets = !targetsWithFoldedList.test(options.target);

    const fileOf = (kind: keyof ReturnType<typeof fileKeys>) => fileStore(() => fileKeys(placeOf(uniqueId))[kind]);
    this.icon = fileOf("icon");
    this.cursor = fileOf("cursor");
    this.loadingImage = fileOf("loadingImage");
    const follow = (store: FileStore, put: (options: PackagingOptions, file: File | null) => File | null) =>
      store.subscribe((file) =>
        this.options.update((all) => {
          put(all, file);
          return all;
        }),
      );
    this.unsubscribers = [
      follow(this.icon, ({ app }, file) => (app.icon = file)),
      follow(this.cursor, ({ cursor }, file) => (cursor.custom = file)),
      follow(this.loadingImage, ({ loadingScreen }, file) => (loadingScreen.image = file)),
    ];
  }

  destroy(): void {
    for (const unsubscribe of this.unsubscribers) unsubscribe();
  }

  /** Puts what lies at these dotted paths back to what the project began with. */
  resetToDefaults(paths: readonly string[]): void {
    this.options.update((options) => {
      for (const path of paths) {
        const names = path.split(".");
        const last = names.pop()!;
        let [to, from]: any[] = [options, this.defaults];
        for (const name of names) [to, from] = [to[name], from[name]];
        to[last] = deepCopyKeepingBlobs(from[last]);
      }
      return options;
    });
  }

  private setFiles({ app, cursor, loadingScreen }: PackagingOptions): void {
    this.icon.set(app.icon);
    this.cursor.set(cursor.custom);
    this.loadingImage.set(loadingScreen.image);
  }

  resetAll(): void {
    this.resetToDefaults(Object.keys(get(this.options)));
    this.setFiles(this.defaults);
  }

  /** The content of a settings file. */
  async export(): Promise<string> {
    return JSON.stringify(await serializeSettings(get(this.options)));
  }

  /** False when the user does not trust the file. Rejects when it cannot be read; then nothing has changed. */
  async import(file: Blob, confirmUnsafe: () => boolean): Promise<boolean> {
    const settings: unknown = deserializeSettings(JSON.parse(await file.text()));
    if (settings === null) throw new Error("This file holds no settings");
    const merged = adopt(settings, this.defaults);
    if (usesUnsafeOptions(merged) && !confirmUnsafe()) return false;
    this.options.set(merged);
    this.setFiles(merged);
    return true;
  }
}
