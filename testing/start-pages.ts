import fs from "node:fs";
import http from "node:http";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { type BrowserServer, chromium } from "playwright-core";
import { build, type Plugin } from "vite";
import { staticFiles } from "../scripts/static-files.mjs";

const root = path.dirname(import.meta.dirname);
const types: Record<string, string> = {
  ".html": "text/html",
  ".js": "text/javascript",
  ".ts": "text/javascript",
  ".tsx": "text/javascript",
  ".css": "text/css",
  ".svg": "image/svg+xml",
};

/** The file behind an address. As in the application, pages find static files in `static/` beside them. */
function fileAt(address: string): string {
  const [, name] = /\/(static\/.+)/.exec(address) ?? [];
  const copied = staticFiles.find(({ to }) => `pq-editor/${name}`.startsWith(`${to}/`));
  return path.join(root, copied ? copied.from + `pq-editor/${name}`.slice(copied.to.length) : address);
}

/** Starts a browser, and a server with the files of the project, whose scripts it bundles. */
export async function startPages(): Promise<{ browser: BrowserServer; address: string; stop(): Promise<void> }> {
  const server = http.createServer(async ({ url }, response) => {
    if (url === "/favicon.ico") return void response.writeHead(204).end();
    const file = fileAt(decodeURIComponent(new URL(url!, "http://localhost").pathname));
    try {
      const content = await (/\.tsx?$/.test(file) ? script(file) : fs.promises.readFile(file));
      const type = types[path.extname(file)] ?? "application/octet-stream";
      // The browser keeps what it has loaded, and compiled.
      response.writeHead(200, { "Content-Type": type, "Cache-Control": "max-age=3600" }).end(content);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "ENOENT") console.error(error);
      response.writeHead(404).end();
    }
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const browser = await chromium.launchServer({
    executablePath: process.env.PQ_BROWSER ?? "/usr/bin/chromium",
    args: [
      "--no-sandbox",
      "--disable-gpu",
      "--enable-unsafe-swiftshader",
      "--use-fake-device-for-media-stream",
      "--use-fake-ui-for-media-stream",
    ],
  });
  return {
    browser,
    // A name that counts as safe, since other pages may not use the microphone.
    address: `http://localhost:${(server.address() as AddressInfo).port}/`,
    async stop() {
      await browser.close();
      server.closeAllConnections();
      server.close();
    },
  };
}

const scripts = new Map<string, Promise<string>>();

/** A script with all that it imports, made once. */
function script(file: string): Promise<string> {
  let code = scripts.get(file);
  if (!code) scripts.set(file, (code = bundle(file)));
  return code;
}

/**
 * Add-ons speak English in Arabic pages too: tests choose that language for its direction, and find things by their English
 * names.
 */
const englishAddons: Plugin = {
  name: "english-addons",
  enforce: "pre",
  load: (id) => (id.endsWith("/addons/messages/ar.json") ? "{}" : null),
};

async function bundle(file: string): Promise<string> {
  const result = await build({
    configFile: path.join(root, "vite.config.ts"),
    root,
    logLevel: "error",
    plugins: [englishAddons],
    // React's, which tells what it is used wrongly for.
    define: { "process.env.NODE_ENV": JSON.stringify("development") },
    build: {
      write: false,
      minify: false,
      assetsInlineLimit: Number.POSITIVE_INFINITY,
      rolldownOptions: { input: file, preserveEntrySignatures: "strict", output: { codeSplitting: false } },
    },
  });
  const [output] = Array.isArray(result) ? result : [result];
  return (output as { output: { code: string }[] }).output[0]!.code;
}
