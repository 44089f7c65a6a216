import { type LargeAsset, largeAssets } from "#packager/engine/assets/large-assets.ts";
import type { Target } from "#packager/engine/options.ts";

export interface TargetChoice {
  value: Target;
  /** A text of the catalogue; without one `text` stands as it is. */
  id?: string;
  /** Fills in "{type}"; see `id`. */
  text?: string;
}

const shell = (value: Target, id: string, text: string): TargetChoice => ({
  value,
  id: `options.application-${id}`,
  text,
});
const electron = (value: Target, id: string) => shell(value, id, "Electron");
const nwjs = (value: Target, id: string) => shell(value, id, "NW.js");

/** Those that are made out of an archive need one whose digest is known. */
const isOffered = (target: Target): boolean =>
  (largeAssets as Partial<Record<Target, LargeAsset>>)[target]?.sha256 !== "";
const offered = (groups: TargetChoice[][]): readonly TargetChoice[][] =>
  groups.map((group) => group.filter(({ value }) => isOffered(value))).filter((group) => group.length > 0);

/** What can be made, in groups. */
export const usualTargets = offered([
  [
    { value: "html", id: "options.html" },
    { value: "zip", id: "options.zip" },
  ],
  [
    electron("electron-win32", "win32"),
    shell("webview-mac", "mac", "WKWebView"),
    electron("electron-linux64", "linux64"),
  ],
]);

export const otherTargets = offered([
  [{ value: "zip-one-asset", id: "options.zip-one-asset" }],
  [{ value: "cordova-android", text: "Cordova Android APK" }],
  [
    electron("electron-win64", "win64"),
    electron("electron-win-arm", "win-arm"),
    electron("electron-mac", "mac"),
    electron("electron-linux-arm32", "linux-arm32"),
    electron("electron-linux-arm64", "linux-arm64"),
  ],
  [
    nwjs("nwjs-win32", "win32"),
    nwjs("nwjs-win64", "win64"),
    nwjs("nwjs-mac", "mac"),
    nwjs("nwjs-linux-x64", "linux64"),
  ],
  [
    { value: "node-cli-win64", text: "Node.js CLI (Windows 64-bit)" },
    { value: "node-cli-mac", text: "Node.js CLI (macOS)" },
    { value: "node-cli-linux64", text: "Node.js CLI (Linux 64-bit)" },
  ],
]);

/** Settings files of other versions may name something that this one does not make. */
export const canBeChosen = (target: string): boolean =>
  [...usualTargets, ...otherTargets].flat().some(({ value }) => value === target);
