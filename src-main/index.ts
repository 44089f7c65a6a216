import { spawn } from "node:child_process";
import fs from "node:fs";
import path from "node:path";
import { APP_NAME } from "#distribution/product.ts";
import { settleWriters } from "./atomic-write.ts";
import { distribution, parseCommandLine } from "./command-line.ts";
import { settleDownloads } from "./downloads.ts";
import { translate } from "./l10n/index.ts";
import { logger } from "./logger.ts";
import { migrateData } from "./migrate.ts";
import { type OpenedFile, parseOpenedFile } from "./opened-files.ts";
import { bridgeFolder, dataFolder, pagesFolder } from "./paths.ts";
import { handleScheme, schemes } from "./schemes.ts";
import { settings } from "./settings.ts";
import { BrowserShell, isHeadless } from "./shell/browser/index.ts";
import { showProblem } from "./shell/browser/problem-window.ts";
import { describeStartProblem } from "./start-problem.ts";
import { removeUnfinished } from "./unfinished-files.ts";
import { checkForUpdates } from "./update-check.ts";
import { AppWindow } from "./windows/app-window.ts";
import { DesktopSettingsWindow } from "./windows/desktop-settings-window.ts";
import { EditorWindow } from "./windows/editor-window.ts";

async function main(): Promise<void> {
  const argv = process.argv.slice(2);
  logger.info("STARTUP", `${APP_NAME} starts${distribution && ` (${distribution})`}`);
  const shell = new BrowserShell({
    appName: APP_NAME,
    dataFolder,
    dialogFolder: path.join(pagesFolder, "pq-dialog"),
    dialogBridge: fs.readFileSync(path.join(bridgeFolder, "dialog.js"), "utf8"),
    graphicsAcceleration: settings.get("graphicsAcceleration"),
    plainScheme: "pq-preview",
    translate,
    log: (message, data) => logger.warn("SHELL", message, data),
  });
  if (!(await shell.lockInstance(argv, process.cwd()))) {
    logger.info("STARTUP", "Another instance runs and opens the projects");
    return;
  }
  let isRestarting = false;
  let isQuitting = false;
  const quit = async () => {
    if (isQuitting) return;
    isQuitting = true;
    // Whoever shuts the computer down may have saved just before.
    await shell.quit(settleWriters());
    await settleWriters();
    if (isRestarting) spawn(process.execPath, process.argv.slice(1, 2), { detached: true, stdio: "ignore" }).unref();
    process.exit(0);
  };
  // The signal may come twice, from the terminal and from the parent; the browser needs its time all the same.
  for (const signal of ["SIGINT", "SIGTERM"]) process.on(signal, () => void quit());
  // Whoever closes a terminal may have forgotten what was started from it, and is asked about unsaved work.
  process.on("SIGHUP", async () => {
    if (await AppWindow.closeAll()) await quit();
  });
  // A test that started the application takes it along when it ends.
  process.on("disconnect", () => void quit());
  shell.on("exit", async () => {
    isQuitting = true;
    logger.error("SYSTEM", "The browser has ended");
    await settleWriters();
    process.exit(1);
  });
  shell.on("second-instance", async (otherArgv, cwd) => {
    await ready;
    await openProjects(otherArgv, cwd);
  });
  DesktopSettingsWindow.restart = async () => {
    isRestarting = true;
    isRestarting = await AppWindow.closeAll();
  };

  const ready = prepare(shell);
  await ready;
  if ((await openProjects(argv, process.cwd())) === 0) return quit();
  // There is work in the windows now.
  process.on("uncaughtException", (error) => logger.error("SYSTEM", "Something failed unnoticed", error));
  AppWindow.onLastClosed = async () => {
    await settleDownloads();
    // Meanwhile another one may have been opened.
    if (AppWindow.list(AppWindow).length === 0) await quit();
  };
  await Promise.all([removeUnfinished(), checkForUpdates()]);
}

/** Everything that has to stand before the first window opens. */
async function prepare(shell: BrowserShell): Promise<void> {
  for (const name of Object.keys(schemes)) shell.handleScheme(name, (request) => handleScheme(name, request));
  AppWindow.setShell(shell);
  await shell.start();
  if (shell.isHeadless) logger.info("STARTUP", "There is no display: the windows are not shown");
  await EditorWindow.setPermissions(shell);
  await migrateData();
}

/** One editor window for each project, or one with the default project. Resolves to the number of windows. */
async function openProjects(argv: string[], cwd: string): Promise<number> {
  const { projects, fullscreen } = parseCommandLine(argv);
  const files: (OpenedFile | null)[] = [];
  for (const text of projects) {
    try {
      files.push(parseOpenedFile(text, cwd));
    } catch (error) {
      logger.warn("STARTUP", `Skipped ${text}`, (error as Error).message);
    }
  }
  if (projects.length === 0) files.push(null);
  await Promise.all(files.map((file) => new EditorWindow(file, { fullscreen }).open()));
  return files.length;
}

// Options of this process are plain records. Nothing that a page sends may ever add to all of them at once.
Object.preventExtensions(Object.prototype);

process.on("unhandledRejection", (error) => logger.error("SYSTEM", "Something failed unnoticed", error));

main().catch(async (error) => {
  const problem = describeStartProblem(error);
  logger.fatal(problem, error);
  if (!isHeadless()) await showProblem(APP_NAME, problem).catch(() => {});
  process.exit(1);
});
