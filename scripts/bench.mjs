// Runs the benchmarks in bench/: `npm run bench [-- NAME ...]`. See bench/run.ts.

import fs from "node:fs";
import path from "node:path";
import { setUp } from "./set-up.mjs";

/**
 * This has to come before the import below: run.mjs loads rolldown from node_modules, which setUp
 * installs when needed.
 */
const browserProgram = await setUp();
const { runFile } = await import("./run.mjs");
const root = path.dirname(import.meta.dirname);
const folder = path.join(root, "bench");
const wanted = process.argv.slice(2);

/**
 * A name matches when any argument occurs in it, so `load` picks `load-project.bench.ts`; without
 * arguments all benchmarks run.
 */
const files = fs
  .readdirSync(folder)
  .filter((name) => name.endsWith(".bench.ts"))
  .filter((name) => wanted.length === 0 || wanted.some((text) => name.includes(text)))
  .map((name) => path.join(folder, name));

let failures = 0;
for (const file of files) {
  try {
    // The marker must be the file's very first characters. Either way the benchmark is the default
    // export, called without arguments.
    if (fs.readFileSync(file, "utf8").startsWith("// @bench page")) await runInPage(file);
    else await (await runFile(file)).default();
  } catch (error) {
    // The loop goes on after a failure, but a single one makes the exit code 1.
    failures++;
    console.error(`${path.basename(file)} failed:`, error);
  }
}
process.exit(failures > 0 ? 1 : 0);

/**
 * Bundles a generated page that imports the benchmark and opens it in a browser. An error here
 * reaches the caller's catch.
 */
async function runInPage(file) {
  const [{ build }, { chromium }] = await Promise.all([import("vite"), import("playwright-core")]);
  const work = path.join(root, `build/bench-${process.pid}`);
  const output = path.join(work, "page");
  fs.mkdirSync(work, { recursive: true });
  fs.writeFileSync(
    path.join(work, "index.html"),
    `<!doctype html><body><script type="module" src="./entry.ts"></script>`,
  );
  fs.writeFileSync(path.join(work, "entry.ts"), `import run from ${JSON.stringify(file)};\nwindow.finished = run();\n`);
  try {
    await build({
      configFile: path.join(root, "vite.config.ts"),
      root: work,
      logLevel: "warn",
      build: {
        outDir: output,
        // Joined into one file as for the editor, packages that load parts of themselves would wait for themselves.
        rolldownOptions: { input: path.join(work, "index.html"), output: { codeSplitting: true } },
      },
    });
    const browser = await chromium.launch({
      executablePath: browserProgram,
      // Some clear away what was only there to be compared with.
      args: ["--no-sandbox", "--disable-gpu", "--enable-unsafe-swiftshader", "--js-flags=--expose-gc"],
    });
    try {
      const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
      page.on("console", (message) => console.log(message.text()));
      page.on("pageerror", (error) => console.error(error));
      // Requests are answered from disk, the benchmark's own output first. `/` becomes
      // `index.html`; a path found in neither folder gets a 404.
      await page.route("http://bench.localhost/**", (route) => {
        const { pathname } = new URL(route.request().url());
        // What lies beside the editor's page, such as the pictures on blocks, is there too.
        const found = [output, path.join(root, "build/pages/pq-editor")]
          .map((folder) => path.join(folder, pathname === "/" ? "index.html" : pathname))
          .find((file) => fs.existsSync(file));
        return route.fulfill(found ? { path: found } : { status: 404 });
      });
      await page.goto("http://bench.localhost/");
      // `finished` holds what the benchmark returned, normally a promise. This line waits until it
      // is set, the next until it settles, and a rejection throws there.
      await page.waitForFunction("!!window.finished");
      await page.evaluate("window.finished");
    } finally {
      await browser.close();
    }
  } finally {
    fs.rmSync(work, { recursive: true, force: true });
  }
}
