// `npm run types`: the type check, Svelte files included.

import fs from "node:fs";
import { SourceMap } from "node:module";
import path from "node:path";
import { VERSION } from "svelte/compiler";
import { createTsgoFacade, svelte2tsx } from "svelte2tsx/tsgo";
import { root, runBeside } from "./set-up.mjs";

const PAGE = "src-renderer/packager";
/** Here the compiler finds each Svelte file as the script that it stands for. */
const SCRIPTS = "build/svelte";
const SUFFIX = ".tsx";

await writeSvelteScripts();
const { status, output } = await runBeside("tsc", ["-b", ".", `${PAGE}/tsconfig.svelte.json`, "--pretty", "false"]);
const errors = output.split(/\n(?=\S)/).flatMap((error) => inOneLine(inSvelteFile(error.trimEnd())) || []);
// What is bound in a Svelte file stands twice in its script.
const withoutColumn = (error) => error.replace(/,\d+\)/, ")");
const distinct = new Map(errors.reverse().map((error) => [withoutColumn(error), error]));
if (errors.length > 0) console.log([...distinct.values()].reverse().join("\n"));
process.exitCode = status;

async function writeSvelteScripts() {
  const files = fs.readdirSync(path.join(root, PAGE), { recursive: true }).filter((file) => file.endsWith(".svelte"));
  const scripts = new Map();
  const typescript = await createTsgoFacade();
  const translate = async (file) => {
    const source = fs.readFileSync(path.join(root, PAGE, file), "utf8");
    const { code, map } = await svelte2tsx(source, { filename: file, isTsFile: true, version: VERSION, typescript });
    scripts.set(file + SUFFIX, code).set(`${file}.map`, JSON.stringify(map));
  };
  await Promise.all(files.map(translate));
  typescript.dispose();

  const folder = path.join(root, SCRIPTS);
  fs.mkdirSync(folder, { recursive: true });
  for (const name of fs.readdirSync(folder, { recursive: true })) {
    const file = path.join(folder, name);
    if (!scripts.has(name) && fs.statSync(file).isFile()) fs.rmSync(file);
  }
  for (const [name, text] of scripts) {
    const file = path.join(folder, name);
    fs.mkdirSync(path.dirname(file), { recursive: true });
    // Untouched scripts aren't checked again.
    if (!fs.existsSync(file) || fs.readFileSync(file, "utf8") !== text) fs.writeFileSync(file, text);
  }
}

/** An error in such a script, told of the Svelte file. */
function inSvelteFile(error) {
  const [all, name, line, column] = /^build\/svelte\/(.*)\.tsx\((\d+),(\d+)\)/.exec(error) ?? [];
  if (!all) return error;
  const map = new SourceMap(JSON.parse(fs.readFileSync(path.join(root, SCRIPTS, `${name}.map`), "utf8")));
  const { originalLine = 0, originalColumn = 0 } = map.findEntry(line - 1, column - 1);
  return `${PAGE}/${name}(${originalLine + 1},${originalColumn + 1})${error.slice(all.length)}`;
}

/**
 * An import that no reference allows brings a whole folder along, and each file of it is an error. Only the import
 * itself counts.
 */
function inOneLine(error) {
  const [all, place, file, imported, project] =
    /^((.*)\(\d+,\d+\)): error TS6307: File '(.*)' is not listed .* of project '(.*)\/[^/]*\.json'/.exec(error) ?? [];
  if (!all) return error;
  const folder = path.relative(root, project).replaceAll(path.sep, "/");
  const target = path.relative(root, imported).replaceAll(path.sep, "/");
  if (!file.startsWith(`${folder}/`)) return null;
  return target.startsWith(`${folder}/`)
    ? error
    : `${place}: error: ${folder}/ may not import ${target}, see docs/architecture.md`;
}
