import os from "node:os";
import path from "node:path";
import { FILE_PREFIX } from "#distribution/product.ts";
import packageFile from "../package.json" with { type: "json" };

export const { version } = packageFile;

/** Everything that the build made; the main process lies in its folder `main`. */
const buildFolder = path.dirname(import.meta.dirname);
export const pagesFolder = path.join(buildFolder, "pages");
export const bridgeFolder = path.join(buildFolder, "bridge");
export const installationFolder = path.dirname(buildFolder);

/** Library files: costumes and sounds of the built-in catalogues, each packed under its name and ".br". */
export const libraryFolder = path.join(buildFolder, "library");
/** Extension files, samples and documentation that come with the application. */
export const extensionFolder = path.join(buildFolder, "extensions");

export const dataFolder = path.resolve(
  process.env.PQ_DATA_FOLDER || path.join(applicationData(), `${FILE_PREFIX}-desktop`),
);

function applicationData(): string {
  const home = os.homedir();
  if (process.platform === "win32") return process.env.APPDATA ?? path.join(home, "AppData/Roaming");
  if (process.platform === "darwin") return path.join(home, "Library/Application Support");
  return process.env.XDG_CONFIG_HOME || path.join(home, ".config");
}
