import { type ChildProcess, spawn } from "node:child_process";
import path from "node:path";
import { exitOf } from "../e2e/driver.ts";

/** The least that any program with pages needs: the same browser, showing an empty one. */
export function openEmptyWindow(profile: string, pin: string[] = []): ChildProcess {
  const [program, ...args] = [
    ...pin,
    process.env.PQ_BROWSER ?? "chromium",
    "--headless=new",
    "--no-first-run",
    "--no-sandbox",
    "--remote-debugging-port=0",
    `--user-data-dir=${profile}`,
    "about:blank",
  ];
  return spawn(program, args, { stdio: "ignore" });
}

export async function closeEmptyWindow(child: ChildProcess): Promise<void> {
  child.kill("SIGTERM");
  await exitOf(child);
}

/** Where its browser writes the port by which it is driven. */
export const portFileOf = (profile: string): string => path.join(profile, "DevToolsActivePort");
