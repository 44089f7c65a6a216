/*
 * Builds a desktop application from an NW.js archive. The archive's files are renamed after the
 * package while they are unpacked, and the page, icon, manifest and main script are then added
 * where the runtime looks for them. That place is inside the application bundle on macOS and
 * beside the program elsewhere. Later steps use the new names, so the renaming has to come first.
 */
import { licences } from "#distribution/licences.ts";
import { getAdapter } from "../adapter.ts";
import type { DesktopRuntimeTarget } from "../options.ts";
import { computeWindowSize, macRunInstructions } from "./desktop.ts";
import { addFolder, openRuntime, type PackageFiles, readText, replaceEnd, replaceFirst, startScript } from "./files.ts";
import { pngToIcns } from "./icns.ts";
import type { PlatformJob } from "./index.ts";
import { buildLicensePage, packagerLicence } from "./licences.ts";

/**
 * The `open` event comes when the program is started again while it runs, so a second start opens
 * another window with the project.
 */
const mainScript = `"use strict";
const openProject = () => nw.Window.open("index.html", { position: "center", new_instance: true });
openProject();
nw.App.on("open", openProject);
`;

/** Puts the page into a runtime that reads what it shows from a \`package.json\`. */
export async function addNwJS({ fetchArchive, options, page }: PlatformJob): Promise<PackageFiles> {
  const { icon, packageName: name, version } = options.app;
  const target = options.target as DesktopRuntimeTarget;
  const isMac = target === "nwjs-mac";
  const isWindows = target.startsWith("nwjs-win");
  // The top folder takes the package's name in each path, then the program does: `nw.exe` becomes
  // `my game.exe` on Windows, `nwjs.app` becomes `my game.app` on macOS, and elsewhere a path
  // ending in `nw` ends in `my game`.
  const files = await openRuntime(await fetchArchive(target), (path, first) => {
    const moved = replaceFirst(path, first.split("/")[0]!, name);
    if (isWindows) return replaceFirst(moved, "nw.exe", `${name}.exe`);
    return isMac ? replaceFirst(moved, "nwjs.app", `${name}.app`) : replaceEnd(moved, "nw", name);
  });
  const iconPng = await getAdapter().getAppIcon(icon);
  let folder = `${name}/`;
  if (isMac) {
    files.set(`${name}/How to run ${name}.txt`, macRunInstructions(options));
    const resources = `${name}/${name}.app/Contents/Resources/`;
    files.set(`${resources}app.icns`, await pngToIcns(iconPng));
    folder = `${resources}app.nw/`;
  } else if (!isWindows) files.set(`${name}/start.sh`, await startScript(name));

  addFolder(files, folder, page);
  files.set(`${folder}icon.png`, iconPng);
  // The icon's path is relative to the folder of `package.json`, where the line above has put it.
  const window = { ...computeWindowSize(options), icon: "icon.png" };
  files.set(`${folder}package.json`, JSON.stringify({ name, main: "main.js", version, window }, null, 4));
  files.set(`${folder}main.js`, mainScript);
  // The runtime's own licences stay in front, as the new part is appended to the text that came
  // with the archive.
  const credits = `${name}/credits.html`;
  const added = buildLicensePage([packagerLicence, licences.blockPlatform]);
  files.set(credits, (await readText(files, credits)) + added);
  return files;
}
