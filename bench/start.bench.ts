import { type ChildProcess, spawn } from "node:child_process";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { chromium } from "playwright-core";
import { exitOf, until } from "../e2e/driver.ts";
import { median, time } from "./run.ts";

const ROUNDS = 5;
const GOAL = 1500;
const root = path.dirname(import.meta.dirname);

/**
 * `npm start` until the palette stands and the project is there, against the same browser showing an empty window. The
 * browser keeps compiled code from the first start on, so the second one is as quick as all later ones.
 */
export default async function run(): Promise<void> {
  const times = { empty: [] as number[], second: [] as number[], later: [] as number[] };
  for (let round = 0; round < ROUNDS; round++) {
    const dataFolder = fs.mkdtempSync(path.join(os.tmpdir(), "kelvra-bench-"));
    try {
      await startEmptyWindow(dataFolder);
      await startEditor(dataFolder);
      times.second.push(await startEditor(dataFolder));
      times.empty.push(await startEmptyWindow(dataFolder));
      times.later.push(await startEditor(dataFolder));
    } finally {
      fs.rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 });
    }
  }
  const empty = median(times.empty);
  for (const start of ["second", "later"] as const) {
    const more = median(times[start]) - empty;
    const verdict = more <= GOAL ? "good" : "TOO SLOW";
    const figures = `${median(times[start]).toFixed(0)} ms against ${empty.toFixed(0)} ms`;
    console.log(
      `${start} start: ${more.toFixed(0)} ms more than an empty window (goal: at most ${GOAL}, ${verdict}; ${figures})`,
    );
  }
}

async function startEditor(dataFolder: string): Promise<number> {
  const env = { ...process.env, PQ_HEADLESS: "1", PQ_DEBUG_PORT: "0", PQ_DATA_FOLDER: dataFolder };
  let child!: ChildProcess;
  const elapsed = await time(async () => {
    child = spawn("npm", ["start"], { cwd: root, env, stdio: "ignore", detached: true });
    await withPage(path.join(dataFolder, "profile"), async (page) => {
      // The palette has its blocks and the loading screen has gone.
      await page.waitForFunction(
        "document.querySelector('.blocklyFlyout .blocklyDraggable') && !document.querySelector('[class*=loader_]')",
      );
    });
  });
  // npm does not hand the signal on, so the whole group gets it. The lock goes last.
  process.kill(-child.pid!, "SIGTERM");
  await until("the end of the application", () => !fs.existsSync(path.join(dataFolder, "instance.sock")));
  return elapsed;
}

async function startEmptyWindow(dataFolder: string): Promise<number> {
  const profile = path.join(dataFolder, "empty-profile");
  const flags = [
    "--headless=new",
    "--no-first-run",
    "--no-sandbox",
    "--remote-debugging-port=0",
    `--user-data-dir=${profile}`,
  ];
  let child!: ChildProcess;
  const elapsed = await time(async () => {
    child = spawn(process.env.PQ_BROWSER ?? "chromium", [...flags, "about:blank"], { stdio: "ignore" });
    await withPage(profile, async () => {});
  });
  child.kill("SIGTERM");
  await exitOf(child);
  return elapsed;
}

type Page = Awaited<ReturnType<typeof firstPage>>;

async function withPage(profile: string, work: (page: Page) => Promise<void>): Promise<void> {
  const portFile = path.join(profile, "DevToolsActivePort");
  fs.rmSync(portFile, { force: true });
  const port = await until(
    "the browser's port",
    () => fs.existsSync(portFile) && fs.readFileSync(portFile, "utf8").split("\n")[0],
  );
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { noDefaults: true });
  await work(await firstPage(browser));
  await browser.close();
}

function firstPage(browser: Awaited<ReturnType<typeof chromium.connectOverCDP>>) {
  return until("a page", () =>
    browser
      .contexts()[0]
      .pages()
      .find((page) => !page.url().includes("/.wait")),
  );
}
