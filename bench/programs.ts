import { type ChildProcess, spawn } from "node:child_process";
import fs from "node:fs";
import path from "node:path";
import { chromium, type Page } from "playwright-core";
import { exitOf, until } from "../e2e/driver.ts";

/** The application or an empty browser, with the page that it shows. */
export interface Program {
  process: ChildProcess;
  /** Does something with the page; whoever drives it leaves then, since that keeps it busy. */
  withPage<Result>(work: (page: Page) => Promise<Result>): Promise<Result>;
  end(): Promise<void>;
}

const root = path.dirname(import.meta.dirname);

/** Starts the application as its users do. `pin` are the words before a command that limit it to some processors. */
export function startApplication(dataFolder: string, pin: string[] = []): Program {
  const profile = path.join(dataFolder, "profile");
  const env = { ...process.env, PQ_HEADLESS: "1", PQ_DEBUG_PORT: "0", PQ_DATA_FOLDER: dataFolder };
  const child = start(profile, [...pin, "npm", "start"], { cwd: root, env, detached: true });
  return {
    process: child,
    withPage: (work) => withPage(profile, work),
    async end() {
      // npm does not hand the signal on, so the whole group gets it. The lock goes last.
      process.kill(-child.pid!, "SIGTERM");
      await until("the end of the application", () => !fs.existsSync(path.join(dataFolder, "instance.sock")));
    },
  };
}

/** The least that any program with pages needs: the same browser, showing an empty window. */
export function startEmptyBrowser(dataFolder: string, pin: string[] = []): Program {
  const profile = path.join(dataFolder, "empty-profile");
  const flags = ["--headless=new", "--no-first-run", "--no-sandbox", "--remote-debugging-port=0"];
  const browser = process.env.PQ_BROWSER ?? "chromium";
  const child = start(profile, [...pin, browser, ...flags, `--user-data-dir=${profile}`, "about:blank"], {});
  return {
    process: child,
    withPage: (work) => withPage(profile, work),
    async end() {
      child.kill("SIGTERM");
      await exitOf(child);
    },
  };
}

/** In which the browser writes the port by which it is driven. */
const portFileOf = (profile: string): string => path.join(profile, "DevToolsActivePort");

function start(profile: string, [program, ...args]: string[], options: object): ChildProcess {
  fs.rmSync(portFileOf(profile), { force: true });
  return spawn(program!, args, { ...options, stdio: "ignore" });
}

async function withPage<Result>(profile: string, work: (page: Page) => Promise<Result>): Promise<Result> {
  const file = portFileOf(profile);
  const port = await until(
    "the browser's port",
    () => fs.existsSync(file) && fs.readFileSync(file, "utf8").split("\n")[0],
  );
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { noDefaults: true });
  try {
    const pages = () => browser.contexts()[0]!.pages();
    return await work(await until("a page", () => pages().find((page) => !page.url().includes("/.wait"))));
  } finally {
    await browser.close();
  }
}
