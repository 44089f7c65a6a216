/*
 * Turns an Electron runtime archive into a finished application by renaming its files and adding
 * the page with its start scripts. The target decides the layout: a bundle at the top for macOS, a
 * folder named after the package elsewhere. Everything gathers in one map by path, so the renaming
 * has to come first and later steps address the new paths.
 */
import { licences } from "#distribution/licences.ts";
import { getAdapter } from "../adapter.ts";
import { type DesktopRuntimeTarget, steamTargets } from "../options.ts";
import { getPlistPropertiesForPrimaryExecutable, macRunInstructions } from "./desktop.ts";
import { electronScripts } from "./electron-scripts.ts";
import { addFolder, openRuntime, type PackageFiles, readText, replaceEnd, replaceFirst, startScript } from "./files.ts";
import { pngToIcns } from "./icns.ts";
import type { PlatformJob } from "./index.ts";
import { buildLicensePage, packagerLicence } from "./licences.ts";
import { updatePlist } from "./plist.ts";

/** Parts of the runtime that an application does not need, or has in another form. */
const leftOut = ["LICENSE.txt", "LICENSES.chromium.html", "LICENSE", "version", "resources/default_app.asar"];

const helpers = ["Electron Helper", "Electron Helper (GPU)", "Electron Helper (Renderer)", "Electron Helper (Plugin)"];

const windowsReadme = (name: string): string => `1) Extract the whole zip

2) Open "${name}.exe" to start the app.

Open "licenses.html" for information regarding open source software used by the app.`;

/** Puts the page into a runtime whose main script opens the windows. */
export async function addElectron({ fetchArchive, options, page, project }: PlatformJob): Promise<PackageFiles> {
  const { icon, packageName: name, version } = options.app;
  const target = options.target as DesktopRuntimeTarget;
  const isMac = target.includes("mac");
  const isWindows = target.includes("win") && !isMac;
  const root = isMac ? "" : `${name}/`;
  const files = await openRuntime(await fetchArchive(target), (path) => {
    // Only a path that ends in "Electron" changes its end: "Electron.app/Contents/MacOS/Electron"
    // becomes "Game.app/Contents/MacOS/Game", while the helpers inside keep their file names.
    if (isMac) return replaceEnd(replaceFirst(path, "Electron.app", `${name}.app`), "Electron", name);
    return root + (isWindows ? replaceFirst(path, "electron.exe", `${name}.exe`) : replaceEnd(path, "electron", name));
  });

  // Has to be read before the loop below deletes it; readText throws if the runtime has no such
  // file.
  const ownLicences = await readText(files, `${root}LICENSES.chromium.html`);
  const added = buildLicensePage([packagerLicence, licences.blockPlatform, licences.desktopRuntime]);
  files.set(`${root}licenses.html`, ownLicences + added);
  for (const path of leftOut) files.delete(root + path);

  const contents = isMac ? `${name}.app/Contents/` : root;
  // Electron looks for an application in the `app` folder of its resources, which macOS spells
  // with a capital.
  const folder = `${contents}${isMac ? "Resources" : "resources"}/app/`;
  const iconPng = await getAdapter().getAppIcon(icon);
  files.set(`${folder}icon.png`, iconPng);
  files.set(`${folder}package.json`, JSON.stringify({ name, main: "electron-main.js", version }, null, 4));
  // The project must use Steamworks and the target must support it; otherwise the archive is not
  // even fetched.
  const hasSteam = project.analysis.usesSteamworks && steamTargets.includes(target);
  if (hasSteam) {
    // The archive keeps its files under `package/`; the new folder name is the one that the main
    // script requires.
    const steam = await openRuntime(await fetchArchive("steamworks.js"), (path) =>
      path.replace(/^package\//, "steamworks.js/"),
    );
    addFolder(files, folder, steam);
  }
  const { bridge, main } = electronScripts(options, hasSteam);
  files.set(`${folder}electron-main.js`, main);
  files.set(`${folder}electron-preload.js`, bridge);
  // The page shares the folder with the scripts, as the main script loads `index.html` from beside
  // itself. For an equal path the later file wins.
  addFolder(files, folder, page);

  if (isWindows) files.set(`${root}README.txt`, windowsReadme(name));
  else if (!isMac) files.set(`${root}start.sh`, await startScript(name));
  else {
    files.set(`How to run ${name}.txt`, macRunInstructions(options));
    const properties = getPlistPropertiesForPrimaryExecutable(options);
    await updatePlist(files, `${contents}Info.plist`, properties);
    for (const helper of helpers) {
      // The bundle keeps its path, and only the entries change: "Electron Helper (GPU)" is
      // displayed as "Game Helper (GPU)". All helpers share one identifier, derived from that of
      // the application.
      await updatePlist(files, `${contents}Frameworks/${helper}.app/Contents/Info.plist`, {
        CFBundleIdentifier: `${properties.CFBundleIdentifier}.helper`,
        CFBundleDisplayName: replaceFirst(helper, "Electron", name),
        CFBundleVersion: version,
        CFBundleShortVersionString: version,
      });
    }
    files.set(`${contents}Resources/electron.icns`, await pngToIcns(iconPng));
  }
  return files;
}
