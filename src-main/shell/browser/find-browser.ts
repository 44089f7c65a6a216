/*
 * Lists the paths where a Chromium-based browser may lie on each system and takes the first that
 * exists.
 */
import fs from "node:fs";
import path from "node:path";

/**
 * Order is preference: on Linux a name further up wins from whatever folder it is found in.
 */
const NAMES = [
  "chromium",
  "chromium-browser",
  "google-chrome-stable",
  "google-chrome",
  "microsoft-edge-stable",
  "microsoft-edge",
];

/** The browser that shows the windows: `PQ_BROWSER`, else the first one found in the usual places; null without any. */
export function findBrowser(environment: NodeJS.ProcessEnv = process.env, platform = process.platform): string | null {
  // Taken as it is, without a look whether the file exists.
  if (environment.PQ_BROWSER) return environment.PQ_BROWSER;
  return usualPlaces(environment, platform).find((file) => fs.existsSync(file)) ?? null;
}

function usualPlaces(environment: NodeJS.ProcessEnv, platform: NodeJS.Platform): string[] {
  if (platform === "darwin") {
    const programs = ["Chromium", "Google Chrome", "Microsoft Edge"].map(
      (name) => `${name}.app/Contents/MacOS/${name}`,
    );
    const folders = ["/Applications", path.join(environment.HOME ?? "/", "Applications")];
    return folders.flatMap((folder) => programs.map((program) => path.join(folder, program)));
  }
  if (platform === "win32") {
    const programs = [
      "Chromium/Application/chrome.exe",
      "Google/Chrome/Application/chrome.exe",
      "Microsoft/Edge/Application/msedge.exe",
    ];
    const folders = [environment.LOCALAPPDATA, environment.PROGRAMFILES, environment["PROGRAMFILES(X86)"]];
    // A variable that is not set drops its folder.
    return folders.flatMap((folder) => (folder ? programs.map((program) => path.join(folder, program)) : []));
  }
  // Empty entries of PATH are filtered out below; they would else become paths relative to the
  // working directory.
  const folders = [...(environment.PATH ?? "").split(":"), "/usr/bin", "/usr/local/bin", "/opt/google/chrome"];
  // With PATH "/a:/b", "/b/chromium" comes before "/a/chromium-browser".
  return NAMES.flatMap((name) => folders.filter(Boolean).map((folder) => path.join(folder, name)));
}
