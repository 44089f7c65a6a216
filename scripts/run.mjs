// Runs a TypeScript file under Node.js: `node scripts/run.mjs FILE [ARGUMENTS]`.
// Its imports of our own code are bundled, packages are loaded from node_modules.

import fs from "node:fs";
import path from "node:path";
import { pathToFileURL } from "node:url";
import { rolldown } from "rolldown";

const root = path.dirname(import.meta.dirname);

/** In the bundle each file still sees the folder that it lies in. */
const keepFolders = {
  name: "keep-folders",
  transform: (code, id) =>
    code.includes("import.meta.dirname")
      ? { code: code.replaceAll("import.meta.dirname", JSON.stringify(path.dirname(id))), map: null }
      : null,
};

export async function runFile(file) {
  const output = path.join(root, "build/run", `${path.basename(file, ".ts")}-${process.pid}.mjs`);
  // Letters come along as in the pages.
  const isPackage = /^(?![./#]|[a-z]:[\\/]|\0).*(?<!\.woff2)$/i;
  const build = await rolldown({
    input: path.resolve(file),
    cwd: root,
    platform: "node",
    external: isPackage,
    logLevel: "warn",
    plugins: [keepFolders],
    moduleTypes: { ".svg": "text", ".css": "text", ".woff2": "dataurl" },
  });
  await build.write({ file: output, format: "esm", codeSplitting: false, sourcemap: "inline" });
  await build.close();
  try {
    return await import(pathToFileURL(output).href);
  } finally {
    fs.rmSync(output, { force: true });
  }
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  process.argv.splice(1, 1);
  await runFile(process.argv[1]);
}
