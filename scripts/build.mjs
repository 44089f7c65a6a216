// Builds what is stale into build/: the pages of each scheme, the bridge scripts and the main process.
// `node scripts/build.mjs --force` builds everything again.

import { createHash } from "node:crypto";
import fs from "node:fs";
import path from "node:path";
import { pathToFileURL } from "node:url";
import { buildPackaged } from "./build-packaged.mjs";
import { staticFiles } from "./static-files.mjs";
import { copyTranslatedTexts, translatedTexts } from "./translated-texts.mjs";

const root = path.dirname(import.meta.dirname);
const out = path.join(root, "build");

/** Window kinds with a bridge script; "dialog" is the shell's own. */
const bridges = ["addons", "editor", "data-preview", "dialog", "documentation", "migrate", "packager"];
/** Small pages, each with a bridge script and a scheme of its own. */
const smallPages = ["about", "desktop-settings", "file-access", "privacy", "security-prompt", "update"];

/** Each target is built again when a file below its sources has changed. */
const targets = [
  {
    name: "main process",
    sources: ["distribution", "src-main", "src-bridge", "src-renderer/shared", "package.json"],
    async build() {
      const options = { format: "esm", platform: "node", external: [/^node:/, "@napi-rs/keyring"] };
      await bundle("src-main/index.ts", "main/index.js", options);
      await bundle("src-main/shell/browser/find-browser.ts", "main/find-browser.js", options);
      for (const kind of [...bridges, ...smallPages]) {
        await bundle(`src-bridge/${kind}.ts`, `bridge/${kind}.js`, { format: "iife", platform: "browser" });
      }
      copyTranslatedTexts(path.join(root, "src-main/l10n/messages"), path.join(out, "main/messages"));
      copy("src-renderer/shared", "pages/pq-dialog");
      copy("src-main/shell/browser/dialog", "pages/pq-dialog");
    },
  },
  {
    name: "small pages",
    sources: ["distribution", "src-renderer"],
    async build() {
      // The last one fills the storage of the editor's origin, so it lies there.
      const folders = [...smallPages, "data-preview", "preview"].map((page) => [page, `pages/pq-${page}`]);
      for (const [page, folder] of [...folders, ["migrate", "pages/pq-editor/migrate"]]) {
        copy("src-renderer/shared", folder);
        copy(`src-renderer/${page}`, folder);
        await bundle("distribution/product.ts", `${folder}/product.js`, { format: "esm", platform: "browser" });
      }
    },
  },
  {
    name: "static files",
    sources: staticFiles.map((row) => row.from),
    build() {
      for (const { from, to } of staticFiles) copy(from, `pages/${to}`);
    },
  },
  {
    name: "library files",
    sources: ["library/files"],
    build() {
      fs.rmSync(path.join(out, "library"), { recursive: true, force: true });
      copy("library/files", "library");
    },
  },
  {
    name: "scripts of packaged projects",
    sources: ["distribution", "runtime", "types", "package-lock.json", "scripts/build-packaged.mjs"],
    async build() {
      const id = await buildPackaged(root, path.join(out, "pages/pq-packager/scaffolding"));
      fs.writeFileSync(path.join(out, "packaged-id"), id);
    },
  },
  {
    name: "packager page",
    sources: [
      "distribution",
      "packager",
      "runtime",
      "src-renderer/packager",
      "types",
      "package-lock.json",
      "scripts/build-packaged.mjs",
    ],
    async build() {
      const { build } = await import("vite");
      const { svelte } = await import("@sveltejs/vite-plugin-svelte");
      const id = fs.readFileSync(path.join(out, "packaged-id"), "utf8");
      const target = path.join(out, "pages/pq-packager");
      fs.rmSync(path.join(target, "assets"), { recursive: true, force: true });
      await build({
        configFile: false,
        root: path.join(root, "src-renderer/packager"),
        base: "./",
        logLevel: "warn",
        plugins: [svelte(), translatedTexts()],
        define: { "import.meta.env.BUILD_ID": JSON.stringify(id) },
        build: {
          outDir: target,
          emptyOutDir: false,
          target: "chrome120",
          chunkSizeWarningLimit: 10_000,
          // The obfuscator has one of its own.
          rolldownOptions: { onLog: (level, log, report) => log.code !== "EVAL" && report(level, log) },
        },
      });
    },
  },
  {
    name: "editor page",
    sources: [
      "distribution",
      "src-editor",
      "src-bridge",
      "zorbel-gui",
      "widgets",
      "block-kit",
      "paint-editor",
      "runtime",
      "types",
      "vite.config.ts",
      "package-lock.json",
    ],
    async build(stamp) {
      const { build } = await import("vite");
      const fresh = path.join(out, `editor-${process.pid}`);
      try {
        // One after the other: together they would share one first script, and each would load that of both.
        for (const page of ["editor", "addons"]) {
          await build({
            configFile: path.join(root, "vite.config.ts"),
            logLevel: "warn",
            define: { "import.meta.env.BUILD_ID": JSON.stringify(stamp.slice(0, 12)) },
            build: {
              outDir: fresh,
              emptyOutDir: false,
              rolldownOptions: { input: path.join(root, `src-editor/${page}.html`) },
            },
          });
        }
        replaceEditorPage(fresh, path.join(out, "pages/pq-editor"));
      } finally {
        fs.rmSync(fresh, { recursive: true, force: true });
      }
    },
  },
];

async function bundle(input, output, { format, platform, external = [] }) {
  const { rolldown } = await import("rolldown");
  const build = await rolldown({ input: path.join(root, input), platform, external, logLevel: "warn", cwd: root });
  await build.write({ file: path.join(out, output), format, codeSplitting: false, minify: false });
  await build.close();
}

function copy(from, to) {
  const source = path.join(root, from);
  if (fs.existsSync(source)) fs.cpSync(source, path.join(out, to), { recursive: true });
}

/** Open windows may still load parts of the page that they started with, so old parts stay for a day. */
function replaceEditorPage(fresh, target) {
  const assets = path.join(target, "assets");
  fs.mkdirSync(assets, { recursive: true });
  const yesterday = Date.now() - 24 * 3600 * 1000;
  for (const name of fs.readdirSync(assets)) {
    const file = path.join(assets, name);
    if (fs.statSync(file).mtimeMs < yesterday) fs.rmSync(file, { recursive: true });
  }
  fs.cpSync(path.join(fresh, "assets"), assets, { recursive: true });
  fs.cpSync(fresh, target, { recursive: true });
}

/** Changes whenever a source file of the target is added, removed or written. */
function fingerprint(sources) {
  const hash = createHash("md5");
  const visit = (file) => {
    const stat = fs.statSync(file, { throwIfNoEntry: false });
    if (!stat) return;
    if (!stat.isDirectory()) hash.update(`${file} ${stat.size} ${stat.mtimeMs}\n`);
    else
      for (const name of fs.readdirSync(file).sort()) {
        if (name !== "node_modules" && !name.includes(".test.")) visit(path.join(file, name));
      }
  };
  const scripts = ["scripts/build.mjs", "scripts/static-files.mjs", "scripts/translated-texts.mjs"];
  for (const source of [...scripts, ...sources]) visit(path.join(root, source));
  return hash.digest("hex");
}

/** The bundler leaves a mode of its own in the environment, and tests that are started next would run in it. */
async function inOwnMode(work) {
  const mode = process.env.NODE_ENV;
  try {
    await work();
  } finally {
    if (mode === undefined) delete process.env.NODE_ENV;
    else process.env.NODE_ENV = mode;
  }
}

/** Two builds at once would mix their files. A lock whose owner is gone is taken over. */
async function withLock(work) {
  const lock = path.join(out, "lock");
  fs.mkdirSync(out, { recursive: true });
  for (;;) {
    try {
      fs.writeFileSync(lock, String(process.pid), { flag: "wx" });
      break;
    } catch (error) {
      if (error.code !== "EEXIST") throw error;
      if (!isAlive(lock)) fs.rmSync(lock, { force: true });
      else await new Promise((resolve) => setTimeout(resolve, 200));
    }
  }
  try {
    return await work();
  } finally {
    fs.rmSync(lock, { force: true });
  }
}

function isAlive(lock) {
  try {
    const owner = Number(fs.readFileSync(lock, "utf8"));
    // The file is empty for a moment after its creation.
    if (!owner) return Date.now() - fs.statSync(lock).mtimeMs < 5000;
    process.kill(owner, 0);
    return true;
  } catch (error) {
    return error.code === "EPERM";
  }
}

/** Builds the stale targets. Resolves to the names of those that were built. */
export async function buildStale({ force = false, log = console.log } = {}) {
  const stampFile = path.join(out, "stamps.json");
  const readStamps = () => {
    try {
      return JSON.parse(fs.readFileSync(stampFile, "utf8"));
    } catch {
      return {};
    }
  };
  const isStale = (target) => readStamps()[target.name] !== fingerprint(target.sources);
  if (!force && !targets.some(isStale)) return [];
  return withLock(async () => {
    const built = [];
    for (const target of targets) {
      if (!force && !isStale(target)) continue;
      log(`Building the ${target.name} ...`);
      const stamp = fingerprint(target.sources);
      await inOwnMode(() => target.build(stamp));
      fs.writeFileSync(stampFile, JSON.stringify({ ...readStamps(), [target.name]: stamp }, null, 2));
      built.push(target.name);
    }
    return built;
  });
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  await buildStale({ force: process.argv.includes("--force") });
}
