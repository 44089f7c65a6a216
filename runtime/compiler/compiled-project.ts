import type { CompiledProjectData, CompiledTarget, StoredScript } from "../engine/compiled-data.ts";
import type { Runtime } from "../engine/runtime.ts";
import { Thread } from "../engine/thread.ts";
import type { Target } from "../model/target.ts";
import {
  extensionsOf,
  optionsMark,
  type StoredComment,
  type StoredProject,
  type StoredTarget,
} from "../serialise/index.ts";
import { compile } from "./compile.ts";
import { InputType } from "./input-type.ts";
import type { FactorySource } from "./intermediate.ts";

const keepsOptions = ({ text }: StoredComment): boolean => typeof text === "string" && text.includes(optionsMark);

/** A copy without blocks, which compiled scripts stand in for. Comments that hold the project's options stay. */
export function stripProjectForCompiledData(target: StoredTarget): StoredTarget {
  const { targetPaneOrder: _, ...copy } = structuredClone(target);
  const comments = Object.entries(copy.comments ?? {}).filter(([, comment]) => comment && keepsOptions(comment));
  return { ...copy, blocks: {}, comments: Object.fromEntries(comments) };
}

function compileTarget(target: Target, targetIndex: number, runtime: Runtime): CompiledTarget {
  const { blocks, isStage } = target;
  const scripts: Record<string, StoredScript> = {};
  const procedures: Record<string, StoredScript> = {};
  const hats: CompiledTarget["hats"] = [];
  // An extension may have started scripts already. Their custom blocks were kept as functions, which no file can hold.
  blocks.resetCache();
  for (const topBlockId of blocks.getScripts()) {
    const opcode = blocks.getBlock(topBlockId)?.opcode ?? "";
    // Nothing can start a script without a hat where there is no editor.
    if (!Object.hasOwn(runtime._hats, opcode)) continue;
    const result = compile.asSources(new Thread(runtime, topBlockId, target, blocks), InputType.ANY);
    scripts[topBlockId] = { ...(result.startingFunction as FactorySource), executableHat: result.executableHat };
    Object.assign(procedures, result.procedures);
    hats.push({ opcode, topBlockId, fieldsOfInputs: blocks.getHatFields(topBlockId) });
  }
  return { targetIndex, name: target.getName(), isStage, scripts, procedures, hats };
}

/** The project shows without an extension that is late or fails. Its scripts could then only be left out. */
async function awaitExtensions({ extensionManager: manager }: Runtime, stored: StoredProject): Promise<void> {
  const { ids, urls } = extensionsOf(stored.targets, { ...stored, extensions: [] });
  for (const id of ids) {
    const url = urls.get(id) ?? manager.extensionURLsById[id];
    if (url && !manager.isExtensionLoaded(id)) await manager.loadExtensionURL(url);
  }
}

/** All scripts of the open project as texts, with the project as it was stored but for its blocks. */
export async function compileProject(runtime: Runtime, stored: StoredProject): Promise<CompiledProjectData> {
  await awaitExtensions(runtime, stored);
  const originals = runtime.targets.filter((target) => target.isOriginal);
  const { monitors = [], meta, extensionURLs = {}, customFonts, extensionStorage } = stored;
  return {
    compiledTargets: Object.fromEntries(originals.map((target, i) => [target.id, compileTarget(target, i, runtime)])),
    targets: stored.targets.map(stripProjectForCompiledData),
    monitors,
    meta,
    extensionURLs,
    ...(customFonts && { customFonts }),
    ...(extensionStorage && { extensionStorage }),
  };
}
