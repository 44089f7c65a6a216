/*
 * Makes a macOS application from a ready-made bundle that shows the page. The bundle is renamed
 * while it is unpacked, then the page, the icon and a configuration with title, colour and window
 * size go into its resources. The property list is updated last within the bundle, under its new
 * path.
 */
import { hexToRgb } from "#runtime/util/colour.ts";
import { getAdapter } from "../adapter.ts";
import { coloursOf } from "../page/settings.ts";
import { computeWindowSize, getPlistPropertiesForPrimaryExecutable, macRunInstructions } from "./desktop.ts";
import { addFolder, openRuntime, type PackageFiles, replaceEnd, replaceFirst } from "./files.ts";
import { pngToIcns } from "./icns.ts";
import type { PlatformJob } from "./index.ts";
import { updatePlist } from "./plist.ts";

/** Puts the page into a small application that shows it with the system's own web view. */
export async function addWebViewMac({ fetchArchive, options, page }: PlatformJob): Promise<PackageFiles> {
  const { icon, packageName: name, windowTitle } = options.app;
  // Renames bundle and program: `WebView.app/Contents/MacOS/WebView` becomes `my
  // game.app/Contents/MacOS/my game`.
  const files = await openRuntime(await fetchArchive("webview-mac"), (path) =>
    replaceEnd(replaceFirst(path, "WebView.app", `${name}.app`), "WebView", name),
  );
  const contents = `${name}.app/Contents/`;
  const resources = `${contents}Resources/`;
  addFolder(files, resources, page);
  files.set(`${resources}AppIcon.icns`, await pngToIcns(await getAdapter().getAppIcon(icon)));
  // Holds the application's own icon, which would win.
  files.delete(`${resources}Assets.car`);
  // A background that `hexToRgb` cannot read would have to fail here, since the result is taken
  // apart at once.
  const { b, g, r } = hexToRgb(coloursOf(options).background)!;
  const config = { title: windowTitle, background: [r, g, b, 1], ...computeWindowSize(options) };
  files.set(`${resources}application_config.json`, JSON.stringify(config));
  await updatePlist(files, `${contents}Info.plist`, getPlistPropertiesForPrimaryExecutable(options));
  // Lies beside the bundle, where it can be read before the application is started.
  files.set(`How to run ${name}.txt`, macRunInstructions(options));
  return files;
}
