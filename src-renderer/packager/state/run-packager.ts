/*
 * Runs the engine on one project and makes its result ready to be offered. The events of the
 * engine are turned into texts by a table and passed to the task together with their progress,
 * while an abort goes the other way, from the task to the packager. The object URL in the result
 * is not released here: whoever keeps the result has to revoke it, as Packaging does in
 * resetResult.
 */
import type { PackagingOptions } from "#packager/engine/options.ts";
import type { PackageResult } from "#packager/engine/packager.ts";
import type { LoadedProject } from "#packager/engine/project/index.ts";
import { fillIn } from "#packager/locales/index.ts";
import { translate } from "./stores.ts";
import type { PackagerTask } from "./task.ts";

export interface OfferedResult extends PackageResult {
  blob: Blob;
  url: string;
}

/** What is downloaded, by the beginning of its name. */
const things: Readonly<Record<string, string>> = {
  "nwjs-": "NW.js",
  "electron-": "Electron",
  "webview-mac": "WKWebView",
  "steamworks.js": "Steamworks.js",
};

const levels: Readonly<Record<string, string>> = {
  light: "options.obfuscationLevelLight",
  strong: "options.obfuscationLevelStrong",
};

/** The text for each event of the engine; null leaves the one before. */
const progressTexts: Readonly<Record<string, (detail: any) => string | null>> = {
  "fetch-extensions": () => translate("progress.downloadingExtensions"),
  "zip-progress": () => translate("progress.compressingProject"),
  "obfuscating-compiled-project": ({ current, level, total }) =>
    fillIn(translate("progress.obfuscatingCompiledScripts"), {
      current: Number(current) || 0,
      total: Number(total) || 0,
      level: translate(levels[level] ?? "options.obfuscationLevelBalanced"),
    }),
  "large-asset-fetch": ({ asset }) => {
    // An asset whose name begins with "nwjs-" gives "NW.js"; one that no beginning fits gives null
    // below, and the text shown before stays.
    const thing = Object.entries(things).find(([start]) => asset.startsWith(start))?.[1];
    return thing ? fillIn(translate("progress.loadingLargeAsset"), { thing }) : null;
  },
};

export async function runPackager(
  task: PackagerTask,
  project: LoadedProject,
  options: PackagingOptions,
): Promise<OfferedResult> {
  task.setProgressText(translate("progress.loadingScripts"));
  const { Packager } = await import("#packager/engine/index.ts");
  const packager = new Packager();
  packager.options = options;
  packager.project = project;
  // This and the listeners below are in place before package() is called, or its first events
  // would go unheard.
  task.whenAbort(() => packager.abort());
  for (const [type, textOf] of Object.entries(progressTexts)) {
    packager.addEventListener(type, (event) => {
      const { detail } = event as CustomEvent;
      const text = textOf(detail);
      if (text !== null) task.setProgressText(text);
      // Set even when the text stays. An event without a usable progress puts it to 0, since NaN
      // falls through to the zero.
      task.setProgress(Number(detail.progress) || 0);
    });
  }
  const result = await packager.package();
  const blob = new Blob([result.data as Uint8Array<ArrayBuffer>], { type: result.type });
  return { ...result, blob, url: URL.createObjectURL(blob) };
}
