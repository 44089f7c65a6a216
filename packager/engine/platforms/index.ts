import type { LargeAssetName } from "../assets/large-assets.ts";
import type { PackagingOptions } from "../options.ts";
import type { PageContent } from "../page/page.ts";
import type { LoadedProject } from "../project/index.ts";
import { addCordovaAndroid } from "./cordova-android.ts";
import { addElectron } from "./electron.ts";
import type { PackageFiles } from "./files.ts";
import { addNodeCLI } from "./node-cli.ts";
import { addNwJS } from "./nwjs.ts";
import { addWebViewMac } from "./webview-mac.ts";

export type { PackageFiles } from "./files.ts";

/** What a platform makes its package out of. */
export interface PlatformJob extends Pick<PageContent, "allowedCode" | "extensions"> {
  options: PackagingOptions;
  project: LoadedProject;
  /** The page, its script and the project's files. */
  page: PackageFiles;
  fetchArchive(name: LargeAssetName): Promise<Uint8Array>;
  fetchScript(name: LargeAssetName): Promise<string>;
}

/** By the beginning of the target. */
const writers: readonly [prefix: string, write: (job: PlatformJob) => Promise<PackageFiles>][] = [
  ["nwjs-", addNwJS],
  ["electron-", addElectron],
  ["webview-mac", addWebViewMac],
  ["cordova-android", addCordovaAndroid],
  ["node-cli-", addNodeCLI],
];

/** The page alone for targets that need no more. */
export async function writePlatform(job: PlatformJob): Promise<PackageFiles> {
  const writer = writers.find(([prefix]) => job.options.target.startsWith(prefix));
  return writer ? writer[1](job) : job.page;
}
