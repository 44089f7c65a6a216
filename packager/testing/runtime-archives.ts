/*
 * Packs tiny archives in memory and puts them into the global asset table, under the `src` that
 * the engine's list of large assets gives for each name. A test awaits `provideStandInArchives`
 * before it packages for a desktop target, and nothing is downloaded then.
 */
import { joinPieces, packFile, placeFiles } from "#runtime/serialise/index.ts";
import { largeAssets } from "../engine/assets/large-assets.ts";

const encode = (text: string): Uint8Array => new TextEncoder().encode(text);

const plist = `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0"><dict><key>CFBundleExecutable</key><string>old</string><key>Kept</key><array><true/></array></dict></plist>`;

/**
 * Unix modes in octal, file type first: 0o100000 is a regular file, here with the right to
 * execute, and 0o120000 a symbolic link, whose content is the path it points to.
 */
const PROGRAM = 0o100755;
const LINK = 0o120777;

type Files = Record<string, [content: string, mode?: number]>;

const electronHelpers = [
  "Electron Helper",
  "Electron Helper (GPU)",
  "Electron Helper (Renderer)",
  "Electron Helper (Plugin)",
];
const electronFiles: Files = { "LICENSES.chromium.html": ["their licences"], LICENSE: [""], version: ["22"] };

/** As small as they can be, with the paths, modes and links of the real ones. */
const archives: Record<string, Files> = {
  "nwjs-win64": { "nwjs-v1/nw.exe": ["program"], "nwjs-v1/credits.html": ["theirs"] },
  "nwjs-linux-x64": { "nwjs-v1/nw": ["program", PROGRAM], "nwjs-v1/credits.html": ["theirs"] },
  "nwjs-mac": { "nwjs-v1/nwjs.app/Contents/MacOS/nwjs": ["program", PROGRAM], "nwjs-v1/credits.html": ["theirs"] },
  "electron-win64": { ...electronFiles, "electron.exe": ["program"], "resources/default_app.asar": [""] },
  "electron-linux64": { ...electronFiles, electron: ["#!/bin/sh\necho started", PROGRAM] },
  "electron-mac": {
    ...electronFiles,
    "Electron.app/Contents/MacOS/Electron": ["program", PROGRAM],
    "Electron.app/Contents/Info.plist": [plist],
    "Electron.app/Contents/Frameworks/Some.framework/Some": ["Versions/Current/Some", LINK],
    ...Object.fromEntries(
      electronHelpers.map((name) => [`Electron.app/Contents/Frameworks/${name}.app/Contents/Info.plist`, [plist]]),
    ),
  },
  "webview-mac": {
    "WebView.app/Contents/MacOS/WebView": ["program", PROGRAM],
    "WebView.app/Contents/Info.plist": [plist],
    "WebView.app/Contents/Resources/Assets.car": [""],
  },
  "steamworks.js": { "package/index.js": ["module.exports = {}"] },
};

/** Lets the engine find these archives in place of those that are downloaded. */
export async function provideStandInArchives(): Promise<void> {
  // Entries that are there stay. `provideBuiltScripts` assigns a whole new table, so it has to run
  // before this, or the archives are lost.
  const table = (globalThis.__ASSETS__ ??= {});
  for (const [name, files] of Object.entries(archives)) {
    // `mode` comes after the spread, so it wins over one that `packFile` may set. Without a mode,
    // an entry is a regular file that cannot be executed.
    const packed = Object.entries(files).map(
      async ([path, [content, mode = 0o100644]]) =>
        [path, { ...(await packFile(path, encode(content))), mode }] as const,
    );
    // The cast hides a wrong name from the type checker: one that `largeAssets` lacks throws here.
    const { src } = largeAssets[name as keyof typeof largeAssets];
    table[String(src)] = joinPieces(placeFiles(await Promise.all(packed)));
  }
}
