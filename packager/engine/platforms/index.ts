import type { LargeAssetName } from "../assets/large-assets.ts";
import type { PackagingOptions } from "../options.ts";
import type { PageContent } from "../page/page.ts";
import type { LoadedProject } from "../project/index.ts";
import { addCordovaAndroid } from "./cordova-android.ts";
import { addElectron } from "./electron.ts";
import type { PackageFiles } from "./files.ts";
import { addNodeCLI } from "./node-cli.ts";
import { addNwJS } from "./nwjs.ts";
import { validatePackageName } from "./package-name.ts";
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

interface Writer {
  /** The beginning of the targets that it is for. */
  prefix: string;
  write(job: PlatformJob): Promise<PackageFiles>;
  /** Files are called like the package. */
  namesFiles: boolean;
}

const writers: readonly Writer[] = [
  { prefix: "nwjs-", write: addNwJS, namesFiles: true },
  { prefix: "electron-", write: addElectron, namesFiles: true },
  { prefix: "webview-mac", write: addWebViewMac, namesFiles: true },
  { prefix: "cordova-android", write: addCordovaAndroid, namesFiles: false },
  { prefix: "node-cli-", write: addNodeCLI, namesFiles: true },
];
const writerFor = ({ target }: PackagingOptions) => writers.find(({ prefix }) => target.startsWith(prefix));

/** To be called first: nobody should wait for a package that cannot be written. */
export function checkPlatform(options: PackagingOptions): void {
  if (writerFor(options)?.namesFiles) validatePackageName(options.app.packageName);
}

/** The page alone for targets that need no more. */
export const writePlatform = async (job: PlatformJob): Promise<PackageFiles> =>
  writerFor(job.options)?.write(job) ?? job.page;
