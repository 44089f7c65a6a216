import { spawn } from "node:child_process";
import { logger } from "./logger.ts";

const ALLOWED = ["http:", "https:", "mailto:"];

/** Hands a web or mail address to the system. False, and nothing else, for any other. */
export function openExternal(url: string): boolean {
  if (!URL.canParse(url)) return false;
  const { protocol, href } = new URL(url);
  if (!ALLOWED.includes(protocol)) return false;
  openWithSystem(href);
  return true;
}

/** Shows a folder of ours in the system's file manager. */
export function openFolder(folder: string): void {
  openWithSystem(folder);
}

function openWithSystem(target: string): void {
  // The target is one argument and reaches no command line.
  const [program, ...args] =
    process.platform === "win32"
      ? ["rundll32", "url.dll,FileProtocolHandler", target]
      : process.platform === "darwin"
        ? ["open", target]
        : ["xdg-open", target];
  const child = spawn(program, args, { stdio: "ignore", detached: true });
  child.on("error", (error) => logger.warn("SYSTEM", `Nothing to open ${target} with`, error.message));
  child.unref();
}
