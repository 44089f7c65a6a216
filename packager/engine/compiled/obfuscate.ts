import type { ObfuscatorOptions } from "javascript-obfuscator";
import type { CompiledProjectData, StoredScript } from "#runtime/engine/compiled-data.ts";
import type { ObfuscationLevel } from "../options.ts";

const common: ObfuscatorOptions = {
  compact: true,
  controlFlowFlattening: false,
  deadCodeInjection: false,
  debugProtection: false,
  disableConsoleOutput: false,
  identifierNamesGenerator: "hexadecimal",
  numbersToExpressions: true,
  // The runtime finds its functions by the names that stand in the text.
  renameGlobals: false,
  // Half an emoji, which cannot be encoded.
  reservedStrings: ["[\\ud800-\\udbff](?![\\udc00-\\udfff])|(?<![\\ud800-\\udbff])[\\udc00-\\udfff]"],
  selfDefending: false,
  simplify: true,
  splitStrings: true,
  splitStringsChunkLength: 8,
  stringArray: true,
  stringArrayCallsTransform: false,
  stringArrayEncoding: ["base64"],
  stringArrayIndexesType: ["hexadecimal-number"],
  stringArrayRotate: true,
  stringArrayShuffle: true,
  stringArrayWrappersCount: 1,
  stringArrayWrappersType: "function",
  stringArrayThreshold: 1,
  target: "browser",
  transformObjectKeys: false,
  unicodeEscapeSequence: false,
};

const presets: Readonly<Record<ObfuscationLevel, ObfuscatorOptions>> = {
  light: {
    ...common,
    numbersToExpressions: false,
    splitStrings: false,
    stringArrayEncoding: [],
    stringArrayThreshold: 0.75,
  },
  balanced: common,
  strong: {
    ...common,
    controlFlowFlattening: true,
    controlFlowFlatteningThreshold: 0.3,
    selfDefending: true,
    splitStringsChunkLength: 6,
    stringArrayEncoding: ["rc4"],
    stringArrayWrappersCount: 2,
  },
};

type Obfuscate = (code: string, options: ObfuscatorOptions) => { getObfuscatedCode(): string };
let loading: Promise<Obfuscate> | null = null;

async function loadObfuscator(): Promise<Obfuscate> {
  const module: any = await import("javascript-obfuscator");
  const obfuscate = module.obfuscate ?? module.default?.obfuscate;
  if (typeof obfuscate !== "function") throw new Error("Could not load precompiled JavaScript obfuscator.");
  return obfuscate;
}

const OUT = "__kv_factory_out__";

/** Names of functions say what a script does. */
const makeAnonymous = (source: string): string =>
  source.replace(/^\s*(async\s+)?function\s+[\w$]+\s*\(/, (_, isAsync = "") => `${isAsync}function(`);

export type ObfuscationProgress = { progress: number; current: number; total: number; level: string };

/** Makes the scripts hard to read, in place. They do what they did. */
export async function obfuscateScripts(
  data: CompiledProjectData,
  level: ObfuscationLevel,
  report: (progress: ObfuscationProgress) => void,
): Promise<void> {
  const scripts: StoredScript[] = Object.values(data.compiledTargets ?? {}).flatMap(
    ({ procedures = {}, scripts = {} }) => [...Object.values(scripts), ...Object.values(procedures)],
  );
  const total = scripts.length;
  if (total === 0) {
    report({ progress: 1, current: 0, total, level });
    return;
  }
  const obfuscate = await (loading ??= loadObfuscator());
  // The page shows each step.
  const tell = async (current: number) => {
    report({ progress: current / total, current, total, level });
    await new Promise((resolve) => setTimeout(resolve, 0));
  };
  await tell(0);
  for (const [i, script] of scripts.entries()) {
    const wrapped = `(()=>{const ${OUT}=${makeAnonymous(script.factorySource)};return ${OUT};})()`;
    const code = obfuscate(wrapped, presets[level] ?? presets.balanced).getObfuscatedCode();
    if (!code) throw new Error("Precompiled JavaScript obfuscation returned empty output.");
    script.factorySource = `eval(${JSON.stringify(code)})`;
    await tell(i + 1);
  }
  data.obfuscation = { mode: "javascript-obfuscator", version: 2, level };
}
