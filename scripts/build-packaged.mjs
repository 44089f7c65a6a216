// Builds the scripts that run packaged projects: in pages of their own, and under Node.

import { createHash } from "node:crypto";
import fs from "node:fs";
import path from "node:path";

/** Nothing in a small script makes music. */
const withoutMusic = {
  name: "without-music",
  load: (id) => (id.endsWith("/builtin/music/index.ts") ? "export const Music = null;" : null),
};

/** The packager has packed their archives, so that nothing else has to be read. */
const withPlainArchives = {
  name: "with-plain-archives",
  load: (id) =>
    id.endsWith("/serialise/unusual-archive.ts")
      ? 'export const unusualFiles = () => { throw new Error("The archive is damaged or of an unusual kind."); };'
      : null,
};

const scripts = [
  { file: "scaffolding-full.js", input: "runtime/packaged/full.ts", name: "Scaffolding" },
  { file: "scaffolding-min.js", input: "runtime/packaged/index.ts", name: "Scaffolding", plugins: [withoutMusic] },
  { file: "addons.js", input: "runtime/packaged/addons/index.ts", name: "ScaffoldingAddons" },
  { file: "zorbel-vm.js", input: "runtime/packaged/node.ts", platform: "node" },
];

/** Ends each script; pages use only those that were built with them. */
const MARK = "=^..^=";

/** What a script says about the packages in it. */
function licencesOf(modules, root) {
  const folders = new Set();
  for (const module of modules) {
    const [, name] = /node_modules\/((?:@[^/]+\/)?[^/]+)\//.exec(module) ?? [];
    if (name) folders.add(name);
  }
  return [...folders].sort().map((name) => {
    const folder = path.join(root, "node_modules", name);
    const { license, version } = JSON.parse(fs.readFileSync(path.join(folder, "package.json"), "utf8"));
    const file = fs.readdirSync(folder).find((each) => /^licen[cs]e(\.(md|txt))?$/i.test(each));
    const text = file ? fs.readFileSync(path.join(folder, file), "utf8").trim() : "";
    return `${name} ${version} (${license})\n\n${text}`;
  });
}

/** Such text would end the element of a page that holds the script, or change how its end is found. */
const forPages = (code) => code.replace(/<(?=\/script|script|!--)/gi, "\\x3c");

/** Writes the scripts into the folder. Resolves to the id of this build, with which each ends. */
export async function buildPackaged(root, folder) {
  const { rolldown } = await import("rolldown");
  const built = [];
  for (const { file, input, name, platform = "browser", plugins = [] } of scripts) {
    const build = await rolldown({
      input: path.join(root, input),
      cwd: root,
      logLevel: "warn",
      platform,
      plugins: [withPlainArchives, ...plugins],
      moduleTypes: { ".woff2": "dataurl" },
      transform: { define: { "import.meta.url": "undefined", "import.meta.env": "undefined" } },
    });
    const { output } = await build.generate({
      format: platform === "node" ? "cjs" : "iife",
      name,
      codeSplitting: false,
      minify: true,
      // A single other letter makes browsers keep the whole page in a wider form, which they read more slowly.
      charset: "ascii",
    });
    await build.close();
    const [{ code, moduleIds }] = output;
    const licences = licencesOf(moduleIds, root).join("\n\n----\n\n").replaceAll("*/", "* /");
    built.push([file, `${licences && `/*!\n${licences}\n*/\n`}${forPages(code).trim()}`]);
  }
  const id = createHash("sha256").update(JSON.stringify(built)).digest("hex");
  fs.rmSync(folder, { recursive: true, force: true });
  fs.mkdirSync(folder, { recursive: true });
  for (const [file, text] of built) fs.writeFileSync(path.join(folder, file), `${text}\n// ${id} ${MARK}`);
  return id;
}
