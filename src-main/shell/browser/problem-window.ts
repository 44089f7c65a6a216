import { spawn } from "node:child_process";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { findBrowser } from "./find-browser.ts";

const escaped = (text: string): string => text.replace(/[&<>]/g, (letter) => `&#${letter.charCodeAt(0)};`);

const pageOf = (title: string, text: string): string => `<!doctype html><title>${escaped(title)}</title><style>
:root { color-scheme: light dark; font: 16px/1.5 system-ui, sans-serif }
body { display: grid; place-content: center; min-height: 90vh; margin: 0 32px; overflow-wrap: anywhere }
</style><p dir="auto">${escaped(text)}</p>`;

/** What shows a text where there is none of our browsers. The text is one argument, and never part of a command. */
const messagePrograms: Partial<Record<NodeJS.Platform, (text: string) => string[][]>> = {
  linux: (text) => [
    ["zenity", "--error", "--no-markup", "--text", text],
    ["kdialog", "--error", text],
    ["xmessage", text],
  ],
  darwin: (text) => [["osascript", "-e", "on run texts", "-e", "display alert item 1 of texts", "-e", "end run", text]],
};

/** Resolves when the program has ended; false when it did not even start. */
function run([program, ...args]: string[]): Promise<boolean> {
  return new Promise((resolve) => {
    const child = spawn(program!, args, { stdio: "ignore" });
    child.once("error", () => resolve(false));
    child.once("exit", () => resolve(true));
  });
}

/** Shows a text before anything else works. Resolves when it has been read, or cannot be shown. */
export async function showProblem(title: string, text: string): Promise<void> {
  const browser = findBrowser();
  if (browser) {
    // The usual profile may be the very thing that cannot be written.
    const profile = fs.mkdtempSync(path.join(os.tmpdir(), "problem-"));
    const address = `data:text/html;charset=utf-8,${encodeURIComponent(pageOf(title, text))}`;
    const options = [`--user-data-dir=${profile}`, "--no-first-run", "--test-type", "--window-size=520,260"];
    if (process.getuid?.() === 0) options.push("--no-sandbox");
    const isShown = await run([browser, ...options, `--app=${address}`]);
    fs.rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
    if (isShown) return;
  }
  for (const command of messagePrograms[process.platform]?.(text) ?? []) if (await run(command)) return;
}
