import { createHash } from "node:crypto";
import { readFile } from "node:fs/promises";
import path from "node:path";
import postcss, { type Root } from "postcss";
import selectorParser from "postcss-selector-parser";
import type { Plugin } from "vite";

export const SUFFIX = ".module.css";
const VIRTUAL = "\0style-module:";
const ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";

/** The generated name of a local class: stem, local name and five characters that depend on the module's path. */
export function className(modulePath: string, localName: string): string {
  const stem = path.posix.basename(modulePath).slice(0, -SUFFIX.length);
  return `${stem}_${localName}_${fiveCharacters(`${modulePath}|${localName}`)}`;
}

function fiveCharacters(text: string): string {
  const digest = createHash("md5").update(text).digest();
  let number = digest.readUIntBE(0, 6);
  let result = "";
  for (let i = 0; i < 5; i++) {
    result += ALPHABET[number % ALPHABET.length];
    number = Math.floor(number / ALPHABET.length);
  }
  return result;
}

export interface StyleModule {
  css: string;
  /** Local name to generated name. */
  names: Map<string, string>;
  /** Relative addresses that the sheet refers to; each stands in `css` as `@@asset-N@@`. */
  assets: string[];
}

/** Renames classes and animations of a style module. `:global(...)` keeps a name as written. */
export function compileStyleModule(source: string, modulePath: string): StyleModule {
  const names = new Map<string, string>();
  const assets: string[] = [];
  const rename = (local: string) => {
    if (local.includes("_")) throw new Error(`${modulePath}: local class names have no underscores: ${local}`);
    let name = names.get(local);
    if (!name) names.set(local, (name = className(modulePath, local)));
    return name;
  };
  const sheet = postcss.parse(source, { from: modulePath });
  renameAnimations(sheet, modulePath);
  const selectors = selectorParser((root) => {
    root.walkPseudos((pseudo) => {
      if (pseudo.value === ":global") pseudo.replaceWith(...pseudo.nodes.flatMap((part) => markGlobal(part.nodes)));
    });
    root.walkClasses((node) => {
      if (!(node as { isGlobal?: boolean }).isGlobal) node.value = rename(node.value);
    });
  });
  sheet.walkRules((rule) => {
    if (rule.parent?.type === "atrule" && /keyframes$/.test((rule.parent as postcss.AtRule).name)) return;
    rule.selector = selectors.processSync(rule.selector);
  });
  sheet.walkDecls((declaration) => {
    declaration.value = declaration.value.replace(
      /url\(\s*(["']?)(\.{1,2}\/[^"')]+)\1\s*\)/g,
      (_all, _quote, address: string) => `url("@@asset-${assets.push(address) - 1}@@")`,
    );
  });
  return { css: sheet.toString(), names, assets };
}

function markGlobal(nodes: selectorParser.Node[]): selectorParser.Node[] {
  for (const node of nodes) {
    if (node.type === "class") (node as { isGlobal?: boolean }).isGlobal = true;
    if ("nodes" in node && node.nodes) markGlobal(node.nodes as selectorParser.Node[]);
  }
  return nodes;
}

function renameAnimations(sheet: Root, modulePath: string): void {
  const animations = new Map<string, string>();
  sheet.walkAtRules(/keyframes$/, (rule) => {
    const name = `${rule.params}-${fiveCharacters(`${modulePath}@${rule.params}`)}`;
    animations.set(rule.params, name);
    rule.params = name;
  });
  sheet.walkDecls(/^animation(-name)?$/, (declaration) => {
    declaration.value = declaration.value.replace(/[\w-]+/g, (word) => animations.get(word) ?? word);
  });
}

/**
 * Turns every `*.module.css` into a module that puts one style element of its own into the head, in import order,
 * and exports its class names in kebab and camel case. Page scripts look these names up, so they are the same in
 * every build and never merged or shortened.
 */
export function styleModules(projectFolder: string): Plugin {
  const owners = new Map<string, string>();
  return {
    name: "style-modules",
    enforce: "pre",
    async resolveId(source, importer) {
      if (!source.endsWith(SUFFIX) || source.startsWith(VIRTUAL)) return null;
      const found = await this.resolve(source, importer, { skipSelf: true });
      // The ending keeps the bundler's own style handling away from it.
      return found ? `${VIRTUAL}${found.id}.js` : null;
    },
    async load(id) {
      if (!id.startsWith(VIRTUAL)) return null;
      const file = id.slice(VIRTUAL.length, -".js".length);
      this.addWatchFile(file);
      const modulePath = path.relative(projectFolder, file).split(path.sep).join("/");
      const { css, names, assets } = compileStyleModule(await readFile(file, "utf8"), modulePath);
      const table: Record<string, string> = {};
      for (const [local, name] of names) {
        const owner = `${modulePath} .${local}`;
        const other = owners.get(name);
        if (other && other !== owner)
          this.error(`Two classes got the name ${name}: ${other} and ${owner}. Rename one.`);
        owners.set(name, owner);
        table[local] = name;
        table[local.replace(/-(\w)/g, (_all, letter: string) => letter.toUpperCase())] = name;
      }
      const imports = assets.map(
        (address, i) => `import asset${i} from ${JSON.stringify(path.resolve(path.dirname(file), address))};\n`,
      );
      const fill = assets.map((_address, i) => `.replace("@@asset-${i}@@", asset${i})`);
      return `${imports.join("")}
if (typeof document !== "undefined") {
  const style = document.createElement("style");
  style.textContent = ${JSON.stringify(css)}${fill.join("")};
  document.head.append(style);
}
export default ${JSON.stringify(table)};
`;
    },
  };
}
