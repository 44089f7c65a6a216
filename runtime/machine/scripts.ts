import { blockToXml } from "../model/block-xml.ts";
import { copyBlocks, variableFieldsOf } from "../model/blocks.ts";
import { type BlockRecord, idMap } from "../model/records.ts";
import type { Target } from "../model/target.ts";
import { BROADCAST } from "../model/variable.ts";
import { extensionsOf, loadExtensions, type StoredBlock } from "../serialise/index.ts";
import { MachineAssets } from "./assets.ts";

/** Scripts that left a project: a list, or a record when they need extensions from addresses. */
export type StandaloneBlocks = BlockRecord[] | { blocks: BlockRecord[]; extensionURLs: Record<string, string> };

const extensionsUsed = (blocks: readonly BlockRecord[], urls: Record<string, string>) => {
  const stored = Object.fromEntries(blocks.map((block) => [block.id, block as unknown as StoredBlock]));
  const target = { isStage: false, name: "", costumes: [], sounds: [], blocks: stored };
  return extensionsOf([target], { extensionURLs: urls });
};

/** Scripts on their way between sprites and the backpack. */
export class MachineScripts extends MachineAssets {
  /** JSON-safe copies; variables go by name. */
  exportStandaloneBlocks(blocks: readonly BlockRecord[]): StandaloneBlocks {
    const copies = JSON.parse(JSON.stringify(blocks)) as BlockRecord[];
    for (const block of copies) {
      for (const { type, field } of variableFieldsOf(block)) {
        delete field.id;
        Object.assign(field, { variableType: type });
      }
    }
    const urls = this.extensionManager.getExtensionURLs();
    const used = [...extensionsUsed(copies, urls).ids].filter((id) => urls[id] !== undefined);
    if (used.length === 0) return copies;
    return { blocks: copies, extensionURLs: Object.fromEntries(used.map((id) => [id, urls[id]!])) };
  }

  /** Copies scripts to a target. Missing variables and messages are made; foreign extensions are asked about first. */
  async shareBlocksToTarget(payload: StandaloneBlocks, targetId: string, sourceTargetId?: string): Promise<void> {
    const { runtime } = this;
    const target = runtime.getTargetById(targetId);
    if (!target) return;
    const { blocks, extensionURLs } = Array.isArray(payload) ? { blocks: payload, extensionURLs: {} } : payload;
    await loadExtensions(extensionsUsed(blocks, extensionURLs), runtime);
    const copies = copyBlocks(blocks);
    const source = sourceTargetId ? runtime.getTargetById(sourceTargetId) : undefined;
    for (const block of copies) resolveVariables(block, target, source);
    for (const block of copies) target.blocks.createBlock(block);
    target.blocks.updateTargetSpecificBlocks(target.isStage);
    const records = Object.assign(idMap<BlockRecord>(), Object.fromEntries(copies.map((block) => [block.id, block])));
    const scripts = copies.filter((block) => block.topLevel).map((block) => blockToXml(records, block.id));
    runtime.emit("SCRIPT_SHARED", target, `<xml>${scripts.join("")}</xml>`);
    runtime.emitProjectChanged();
  }
}

/** Fields find their variable by name in the new target; one that is missing is made there. */
function resolveVariables(block: BlockRecord, target: Target, source?: Target): void {
  for (const { id, name, type, field } of variableFieldsOf(block)) {
    const stage = target.runtime.getTargetForStage() ?? target;
    if (type === BROADCAST) {
      const message = stage.lookupBroadcastByInputValue(name) ?? stage.createVariable(null, name, type);
      Object.assign(field, { id: message.id, value: message.name });
      continue;
    }
    const sameOne = id ? target.lookupVariableById(id) : undefined;
    let variable = sameOne?.type === type ? sameOne : target.lookupVariableByNameAndType(name, type);
    if (!variable) {
      variable = target.createVariable(null, name, type);
      const original = source?.lookupVariableByNameAndType(name, type);
      if (original) variable.value = structuredClone(original.value);
    }
    Object.assign(field, { id: variable.id, value: variable.name });
  }
}
