import { makePageOptions, type PageOptions } from "#runtime/packaged/settings.ts";
import { ACCENT_COLOR } from "../brand.ts";

export type DesktopRuntimeTarget =
  | `nwjs-${"win32" | "win64" | "mac" | "linux-x64"}`
  | `electron-${"win32" | "win64" | "win-arm" | "mac" | "linux64" | "linux-arm32" | "linux-arm64"}`;

export type Target =
  | "html"
  | "zip"
  | "zip-one-asset"
  | DesktopRuntimeTarget
  | "webview-mac"
  | "cordova-android"
  | `node-cli-${"win64" | "mac" | "linux64"}`;

/** Where the Steamworks extension can work. */
export const steamTargets: readonly Target[] = ["electron-win64", "electron-mac", "electron-linux64"];

export type ObfuscationLevel = PageOptions["compiler"]["obfuscateCompiledProjectLevel"];

/** In `maxClones`: as many as the project wants. */
export const INFINITE_CLONES = 9999999999;

/** Everything as it is unless somebody chooses otherwise, in the order of settings files. */
function makeDefaults() {
  // What the page itself reads is listed with it.
  const { controls, monitors, compiler, packagedRuntime, chunks, cloudVariables, ...others } = makePageOptions();
  const { extensionsPrivateZorbelContext, maxTextureDimension, ...general } = others;
  return {
    ...general,
    custom: { css: "", js: "" },
    appearance: { background: "#000000", foreground: "#ffffff", accent: ACCENT_COLOR },
    loadingScreen: {
      progressBar: true,
      text: "",
      imageMode: "normal" as "normal" | "stretch",
      image: null as File | null,
    },
    controls,
    monitors,
    compiler,
    packagedRuntime,
    target: "html" as Target,
    app: {
      icon: null as File | null,
      packageName: getDefaultPackageNameFromFileName(""),
      windowTitle: getWindowTitleFromFileName(""),
      windowMode: "window" as "window" | "maximize" | "fullscreen",
      version: "1.0.0",
      escapeBehavior: "unfullscreen-only" as "unfullscreen-only" | "unfullscreen-or-exit" | "exit-only" | "nothing",
      windowControls: "default" as "default" | "frameless",
    },
    chunks,
    cloudVariables,
    cursor: { type: "auto" as "auto" | "none" | "custom", custom: null as File | null, center: { x: 0, y: 0 } },
    steamworks: { appId: "480", onError: "warning" as "warning" | "ignore" | "error" },
    /** Only kept, for settings files that have it. */
    nodeCli: { exposeSystemAPIs: false },
    extensions: [] as string[],
    extensionsPrivateZorbelContext,
    bakeExtensions: true,
    maxTextureDimension,
  };
}

export type PackagingOptions = ReturnType<typeof makeDefaults>;

export const DEFAULT_OPTIONS = (): PackagingOptions => makeDefaults();

export function getDefaultPackageNameFromFileName(name: string): string {
  const letters = name.split(".")[0]!.replace(/[^a-z\- ]/gi, "");
  return letters.trim().replace(/ /g, "-").toLowerCase() || "packaged-project";
}

export function getWindowTitleFromFileName(name: string): string {
  const parts = name.split(".");
  if (parts.length > 1) parts.pop();
  return parts.join(".").trim() || "Packaged Project";
}

/** Whether the options run code that somebody else may have chosen. */
export function usesUnsafeOptions(options: PackagingOptions): boolean {
  const codeOf = ({ custom, extensions, cloudVariables }: PackagingOptions) =>
    JSON.stringify([custom.css, custom.js, extensions, Boolean(cloudVariables.unsafeCloudBehaviors)]);
  return codeOf(options) !== codeOf(makeDefaults());
}
