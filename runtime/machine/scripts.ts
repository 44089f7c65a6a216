/*
 * Carries scripts out of a project and into a target. Exporting drops the variable ids from copied
 * blocks, so a reference travels by name, type and the `isLocal` mark. Importing loads the needed
 * extensions and copies the blocks. Sharing builds on importing: it links the copies to variables
 * of the target, adds blocks and comments within one `editScripts` call, and then announces the
 * result.
 */
import { copyBlocks } from "../model/blocks.ts";
import { putDownComments } from "../model/carried-comments.ts";
import type { BlockRecord } from "../model/records.ts";
import { editScripts } from "../model/script-keeper.ts";
import type { Variable, VariableType } from "../model/variable.ts";
import { linkVariables, nameOnStage, variableReferences } from "../model/variable-references.ts";
import { variableCreated } from "../model/workspace-events.ts";
import { addExtensions, asTarget, extensionsOf, loadExtensions, writeExtensionURLs } from "../serialise/index.ts";
import { MachineAssets } from "./assets.ts";

/** Scripts that left a project: a list, or a record when they need extensions from addresses. */
export type StandaloneBlocks = BlockRecord[] | { blocks: BlockRecord[]; extensionURLs: Record<string, string> };

/** Scripts on their way between sprites and the backpack. */
export class MachineScripts extends MachineAssets {
  /** JSON-safe copies; variables go by name, and `isLocal` tells which belong to one sprite only. */
  exportStandaloneBlocks(blocks: readonly BlockRecord[]): StandaloneBlocks {
    const copies = JSON.parse(JSON.stringify(blocks)) as BlockRecord[];
    const sprites = this.originals().filter(({ isStage }) => !isStage);
    for (const block of copies) {
      for (const { id, type, field } of variableReferences(block)) {
        delete field.id;
        // True as soon as one sprite holds the id; an id that no sprite holds gives false.
        Object.assign(field, { variableType: type, isLocal: sprites.some(({ variables }) => variables[id ?? ""]) });
      }
    }
    const { extensionURLs } = writeExtensionURLs(asTarget(copies), this.runtime);
    return extensionURLs ? { blocks: copies, extensionURLs } : copies;
  }

  /** Copies for this project, which gets the extensions that they need; foreign ones are asked about first. */
  async importBlocks(payload: StandaloneBlocks): Promise<BlockRecord[]> {
    const { runtime } = this;
    // Both shapes that the export returns are accepted; a plain list counts as one without
    // extension addresses.
    const { blocks, extensionURLs } = Array.isArray(payload) ? { blocks: payload, extensionURLs: {} } : payload;
    const extensions = extensionsOf([asTarget(blocks)], { extensionURLs });
    // If loading rejects, the import ends here: no extension is added and no copy is returned.
    await loadExtensions(extensions, runtime);
    addExtensions(runtime, extensions);
    return copyBlocks(blocks);
  }

  /** Copies scripts to a target. Missing variables and messages are made. */
  async shareBlocksToTarget(payload: StandaloneBlocks, targetId: string, sourceTargetId?: string): Promise<void> {
    const { runtime } = this;
    const target = runtime.getTargetById(targetId);
    // Checked before the import, so an unknown target causes no extension to be loaded.
    if (!target) return;
    const copies = await this.importBlocks(payload);
    const source = sourceTargetId ? runtime.getTargetById(sourceTargetId) : undefined;
    const sourceVariable = (name: string, type: VariableType) => source?.lookupVariableByNameAndType(name, type, true);
    const comments = putDownComments(copies);
    editScripts(target.blocks, () => {
      const originals = new Map<string, Variable | undefined>();
      const made = linkVariables(copies, target, ({ name, type, field }) => {
        const original = sourceVariable(name, type);
        if (field.isLocal !== true && !original) return null;
        const ownName = target.isStage ? nameOnStage(name, type, runtime.targets) : name;
        // Kept under the name used in the target, as the made variables are looked up by it below.
        // The type is in the key so that a variable and a list of the same name stay apart.
        originals.set(`${type} ${ownName}`, original);
        return ownName;
      });
      const variables = made.map((variable) => {
        const original = originals.get(`${variable.type} ${variable.name}`);
        // A deep copy, or a list would be shared and a change in one sprite would show in the
        // other.
        if (original) variable.value = structuredClone(original.value);
        return { ...variableCreated(variable, target), copyOf: original?.id };
      });
      for (const block of copies) {
        // As in all scripts that come from the code area.
        for (const field of Object.values(block.fields)) field.value = String(field.value ?? "");
        // `Object.values` has already taken its list, so deleting during the loop skips no input.
        for (const input of Object.values(block.inputs)) if (!input.block) delete block.inputs[input.name];
        target.blocks.createBlock(block);
      }
      Object.assign(target.comments, comments);
      target.blocks.updateTargetSpecificBlocks(target.isStage);
      return [...variables, { type: "create", ids: copies.map(({ id }) => id) }];
    });
    // One piece of XML per script: a single stack of five blocks gives one entry here, but five
    // ids in the event above.
    const scripts = copies.filter((block) => block.topLevel).map(({ id }) => target.blocks.blockToXML(id, comments));
    runtime.emitProjectChanged();
    runtime.emit("SCRIPT_SHARED", target, `<xml>${scripts.join("")}</xml>`);
  }
}
