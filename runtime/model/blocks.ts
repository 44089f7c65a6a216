import { blockCatalog, type MenuSource, namesOneOf } from "../blocks/catalog.ts";
import { newId } from "../util/ids.ts";
import { blockToXml, freeCommentsToXml } from "./block-xml.ts";
import type { Comment } from "./comment.ts";
import type { RuntimeHost } from "./host.ts";
import { DISTANCE, isWithin, type Place, placeAt } from "./places.ts";
import { type BlockField, type BlockRecord, idMap, type Mutation } from "./records.ts";
import { followInScripts } from "./script-keeper.ts";
import type { Target } from "./target.ts";
import { applyWorkspaceEvent, type WorkspaceEvent } from "./workspace-events.ts";

export interface ProcedureParameters {
  names: string[];
  ids: string[];
  defaults: unknown[];
}

export interface Procedure extends ProcedureParameters {
  /** Id of the `procedures_definition`. */
  definition: string;
  /** The ids as they stand in the definition. */
  idText: unknown;
  /** Runs without screen refresh. */
  warp: boolean;
}

/** All that is worked out from blocks; dropped as a whole when any of them changes. */
class BlocksCache {
  /** Compiler: procedure variant -> `IntermediateScript`. */
  compiledProcedures: Record<string, unknown> = {};
  /** Compiler: further results by top block id. */
  compiledScripts = new Map<string, unknown>();
  /** Interpreter: what it has worked out per block. */
  plans = new Map<string, unknown>();
  /** Where blocks stand in their scripts, for those that wait. */
  paths = new Map<string, unknown>();
  scriptsByOpcode: Map<string, string[]> | null = null;
  procedures: Map<string, Procedure> | null = null;
  hatFields = new Map<string, Record<string, { value: unknown }>>();
  /** Engine: the scripts that were compiled, as they are now. */
  kept: unknown = null;
}

/** Runs without screen refresh: stored as truth value or text. */
export const isWarp = (mutation: Mutation | undefined): boolean => mutation?.warp === true || mutation?.warp === "true";

/** A list in a mutation, which is stored as text; a broken one counts as empty. */
export const readList = (text: unknown): unknown[] => {
  if (Array.isArray(text)) return text;
  try {
    const list: unknown = JSON.parse(String(text ?? "[]"));
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
};

/** The blocks of a sprite (clones share them), of the palette or of the monitors. */
export class Blocks {
  /**
   * By id, in order of creation. A block that changes gets another record, so whoever has kept the old one still sees what
   * was. After writing to it or to `_scripts`, call `resetCache`.
   */
  _blocks: Record<string, Readonly<BlockRecord>> = idMap();
  /** Ids of top blocks. */
  _scripts: string[] = [];
  _cache = new BlocksCache();
  /** The sprite's original target; none for palette and monitors. */
  owner: Target | null = null;

  constructor(
    readonly runtime: RuntimeHost | null = null,
    /** These blocks are not on screen, so they never light up. */
    public forceNoGlow = false,
  ) {}

  resetCache(): void {
    this._cache = new BlocksCache();
  }

  clear(): void {
    this._blocks = idMap();
    this._scripts = [];
    this.resetCache();
  }

  getBlock(id: string): Readonly<BlockRecord> | undefined {
    return this._blocks[id];
  }

  getScripts(): string[] {
    return this._scripts;
  }

  getNextBlock(id: string): string | null {
    return this._blocks[id]?.next ?? null;
  }

  /** First block in the n-th mouth, counted from 1. */
  getBranch(id: string, branch = 1): string | null {
    return this._blocks[id]?.inputs[branch === 1 ? "SUBSTACK" : `SUBSTACK${branch}`]?.block ?? null;
  }

  getTopLevelScript(id: string): string | null {
    let block = this._blocks[id];
    // A damaged file may hold a circle of parents.
    for (let steps = 0; block?.parent && steps < 1e6; steps++) block = this._blocks[block.parent];
    return block?.id ?? null;
  }

  /** Top blocks with this opcode, in the order of `_scripts`. */
  getScriptsByOpcode(opcode: string): readonly string[] {
    let scripts = this._cache.scriptsByOpcode;
    if (!scripts) {
      scripts = new Map();
      for (const id of this._scripts) {
        const block = this._blocks[id];
        if (!block) continue;
        const list = scripts.get(block.opcode);
        if (list) list.push(id);
        else scripts.set(block.opcode, [id]);
      }
      this._cache.scriptsByOpcode = scripts;
    }
    return scripts.get(opcode) ?? [];
  }

  /** What tells a hat from others of its kind: its own fields and those of the menus in its slots. */
  getHatFields(id: string): Record<string, { value: unknown }> {
    const known = this._cache.hatFields.get(id);
    if (known) return known;
    const block = this._blocks[id];
    const fields: Record<string, { value: unknown }> = { ...block?.fields };
    for (const input of Object.values(block?.inputs ?? {}))
      Object.assign(fields, this._blocks[input.block ?? ""]?.fields);
    this._cache.hatFields.set(id, fields);
    return fields;
  }

  /** A custom block that is defined here; nothing for add-on blocks. */
  getProcedure(code: string): Procedure | undefined {
    let procedures = this._cache.procedures;
    if (!procedures) {
      procedures = new Map();
      for (const block of Object.values(this._blocks)) {
        if (block.opcode !== "procedures_definition") continue;
        const mutation = this._blocks[block.inputs.custom_block?.block ?? ""]?.mutation;
        if (typeof mutation?.proccode !== "string" || procedures.has(mutation.proccode)) continue;
        procedures.set(mutation.proccode, {
          definition: block.id,
          warp: isWarp(mutation),
          names: readList(mutation.argumentnames).map(String),
          ids: readList(mutation.argumentids).map(String),
          idText: mutation.argumentids,
          defaults: readList(mutation.argumentdefaults),
        });
      }
      this._cache.procedures = procedures;
    }
    return procedures.get(code);
  }

  getProcedureDefinition(code: string): string | null {
    return this.getProcedure(code)?.definition ?? null;
  }

  /** Also answers for add-on blocks. The mutation of a `call` names its slots. */
  getProcedureParameters(code: string, call?: Mutation): ProcedureParameters | null {
    const addon = this.runtime?.getAddonBlock(code);
    if (addon) {
      const ids = readList(call?.argumentids);
      const names = [...addon.arguments];
      return { names, ids: names.map((name, i) => String(ids[i] ?? name)), defaults: names.map(() => "") };
    }
    const procedure = this.getProcedure(code);
    if (!procedure || !call?.argumentids || call.argumentids === procedure.idText) return procedure ?? null;
    const own = readList(call.argumentids).map(String);
    if (own.some((id) => procedure.ids.includes(id))) return procedure;
    // Made for another definition with the same code, as in a script from another sprite: its values stand in the same order.
    return { ...procedure, ids: procedure.ids.map((id, i) => own[i] ?? id) };
  }

  createBlock(block: BlockRecord): void {
    if (this._blocks[block.id]) return;
    this._blocks[block.id] = block;
    if (block.topLevel) this._scripts.push(block.id);
    this.resetCache();
  }

  /** Puts a changed record in the place of the old one. */
  update(id: string, changes: Partial<BlockRecord>): void {
    const block = this._blocks[id];
    if (block) this._blocks[id] = { ...block, ...changes };
  }

  /**
   * Removes the block with all inside and below it. With `ids`, only those of them go that still hang there, and what
   * has come there since that list was made stays. Returns what is gone.
   */
  deleteBlock(id: string, ids?: readonly string[]): string[] {
    const { x, y } = placeAt(this, id);
    let released = 0;
    const there = this.collectBlocks(id);
    const listed = new Set(ids ?? there).add(id);
    const gone = new Set<string>();
    // Parents come before their children.
    for (const each of there) {
      const { parent, shadow } = this._blocks[each]!;
      const isBelowGone = parent !== null && gone.has(parent);
      if (listed.has(each) || (shadow && isBelowGone)) {
        if (!isBelowGone) this.detach(each);
        gone.add(each);
      } else if (isBelowGone) this.release(each, { x, y: y + DISTANCE * released++ });
    }
    for (const each of gone) delete this._blocks[each];
    this._scripts = this._scripts.filter((script) => !gone.has(script));
    this.resetCache();
    return [...gone];
  }

  /** Ids of the block and of all inside and below it, covered shadows included. */
  collectBlocks(id: string): string[] {
    const found = new Set<string>();
    const waiting = [id];
    while (waiting.length > 0) {
      const next = waiting.pop()!;
      const block = this._blocks[next];
      if (!block || found.has(next)) continue;
      found.add(next);
      if (block.next) waiting.push(block.next);
      for (const input of Object.values(block.inputs).reverse()) {
        if (input.shadow) waiting.push(input.shadow);
        if (input.block) waiting.push(input.block);
      }
    }
    return [...found];
  }

  /** Takes the block out of its parent or out of the list of top blocks; the covered shadow shows again. */
  private detach(id: string): void {
    const parent = this._blocks[this._blocks[id]?.parent ?? ""];
    if (parent?.next === id) this.update(parent.id, { next: null });
    const input = Object.values(parent?.inputs ?? {}).find(({ block, shadow }) => block === id || shadow === id);
    if (parent && input) {
      const shadow = input.shadow === id ? null : input.shadow;
      const block = input.block === id ? shadow : input.block;
      this.update(parent.id, { inputs: { ...parent.inputs, [input.name]: { ...input, block, shadow } } });
    }
    this.update(id, { parent: null });
    const index = this._scripts.indexOf(id);
    if (index >= 0) this._scripts.splice(index, 1);
  }

  /** Makes the block a script of its own. */
  release(id: string, place: Place): void {
    this.detach(id);
    this.update(id, { topLevel: true, ...place });
    this._scripts.push(id);
    this.resetCache();
  }

  /**
   * Puts the block into a slot or mouth of another one, or below it. Who was there becomes a script of its own. False if
   * that is no place for it: the other one is gone, or hangs in this block.
   */
  connect(id: string, parentId: string, inputName?: string | null): boolean {
    if (!this._blocks[id] || !this._blocks[parentId] || isWithin(this, parentId, id)) return false;
    this.detach(id);
    const isShadow = this._blocks[id]!.shadow;
    const slot = () => {
      const { inputs, next } = this._blocks[parentId]!;
      if (!inputName) return { block: next, shadow: null };
      return Object.hasOwn(inputs, inputName) ? inputs[inputName]! : { block: null, shadow: null };
    };
    const former = this._blocks[slot().block ?? ""];
    if (former && !former.shadow && !isShadow) this.release(former.id, placeAt(this, parentId, DISTANCE));
    const { block: inside, shadow } = slot();
    this.update(id, { parent: parentId, topLevel: false, x: undefined, y: undefined });
    if (!inputName) this.update(parentId, { next: id });
    else {
      const isCovered = isShadow && inside !== null && inside !== shadow;
      const input = { name: inputName, block: isCovered ? inside : id, shadow: isShadow ? id : shadow };
      this.update(parentId, { inputs: { ...this._blocks[parentId]!.inputs, [inputName]: input } });
      if (isShadow && shadow) this.deleteBlock(shadow);
    }
    this.resetCache();
    return true;
  }

  /** After an edit of a custom block: slots that it no longer has go. What was put into them stands free. */
  dropFormerSlots(id: string): void {
    const { inputs, mutation } = this._blocks[id] ?? {};
    if (!inputs || typeof mutation?.argumentids !== "string") return;
    const ids = new Set(readList(mutation.argumentids));
    for (const { name, block, shadow } of Object.values(inputs)) {
      if (ids.has(name)) continue;
      if (block && block !== shadow) this.release(block, placeAt(this, id, DISTANCE));
      if (shadow) this.deleteBlock(shadow);
      const { [name]: _former, ...left } = this._blocks[id]!.inputs;
      this.update(id, { inputs: left });
    }
  }

  /** Takes one event of the workspace, or a plain record of the same form. */
  blocklyListen(event: WorkspaceEvent): void {
    applyWorkspaceEvent(this, event);
  }

  /** Changes one block, as the `change` event does. */
  changeBlock(change: { id: string; element: string; name?: string; value: unknown }): void {
    this.blocklyListen({
      type: "change",
      blockId: change.id,
      element: change.element,
      name: change.name,
      newValue: change.value,
    });
  }

  setField(id: string, field: BlockField): void {
    this.update(id, { fields: { ...this._blocks[id]!.fields, [field.name]: field } });
  }

  /** A hat for clicks bears another name on the stage. */
  updateTargetSpecificBlocks(isStage: boolean): void {
    const [from, to] = isStage
      ? ["event_whenthisspriteclicked", "event_whenstageclicked"]
      : ["event_whenstageclicked", "event_whenthisspriteclicked"];
    for (const { id, opcode } of Object.values(this._blocks)) if (opcode === from) this.update(id, { opcode: to });
    this.resetCache();
  }

  /** Menus that name the renamed sprite, costume, backdrop, sound or message follow. True when one did. */
  renameInMenus(source: MenuSource, oldName: string, newName: string): boolean {
    let changed = false;
    followInScripts(this, () => {
      changed = this.replaceNames(source, new Map([[oldName, newName]]));
    });
    if (this.owner) this.runtime?.emit("NAME_CHANGED", this.owner, { source, oldName, newName });
    return changed;
  }

  /** The same for scripts that are no part of the project now. */
  replaceNames(source: MenuSource, newNames: ReadonlyMap<string, string>): boolean {
    let changed = false;
    for (const block of Object.values(this._blocks)) {
      for (const field of Object.values(block.fields)) {
        const value = newNames.get(String(field.value));
        if (value === undefined || !namesOneOf(source, block.opcode, field.name, field.value)) continue;
        this.setField(block.id, { ...field, value });
        changed = true;
      }
    }
    if (changed) this.resetCache();
    return changed;
  }

  /** Fields that name this variable by its id follow its new name. */
  renameVariable(id: string, newName: string): void {
    followInScripts(this, () => {
      for (const block of Object.values(this._blocks)) {
        for (const field of Object.values(block.fields)) {
          if (field.id === id) this.setField(block.id, { ...field, value: newName });
        }
      }
      this.resetCache();
    });
  }

  /** The blocks that read this variable of a sprite or the stage by its name, and those in which that is chosen. */
  private *readersOf(holder: string, name: string): Generator<[reader: BlockRecord, object: BlockRecord]> {
    if (blockCatalog.sensing_of!.menus.PROPERTY!.values.includes(name)) return;
    for (const block of Object.values(this._blocks)) {
      if (block.opcode !== "sensing_of" || block.fields.PROPERTY?.value !== name) continue;
      // Another reporter may stand in the slot; whom it names shows only when it runs.
      const object = this._blocks[block.inputs.OBJECT?.block ?? ""] ?? block;
      if (object.fields.OBJECT?.value === holder) yield [block, object];
    }
  }

  /** They follow when it has another name. */
  renameProperty(holder: string, oldName: string, newName: string): void {
    followInScripts(this, () => {
      for (const [{ id, fields }] of [...this.readersOf(holder, oldName)]) {
        this.setField(id, { ...fields.PROPERTY!, value: newName });
        this.resetCache();
      }
    });
    if (this.owner) this.runtime?.emit("NAME_CHANGED", this.owner, { source: "variables", holder, oldName, newName });
  }

  /** They follow when it belongs to somebody else. */
  moveProperty(name: string, oldHolder: string, newHolder: string): void {
    followInScripts(this, () => {
      for (const [, { id, fields }] of [...this.readersOf(oldHolder, name)]) {
        this.setField(id, { ...fields.OBJECT!, value: newHolder });
        this.resetCache();
      }
    });
  }

  /** The field values that tell a monitored reporter from others with its opcode. */
  getMonitorParams(id: string): Record<string, unknown> {
    const params: Record<string, unknown> = {};
    for (const field of Object.values(this._blocks[id]?.fields ?? {})) params[field.name] = field.value;
    return params;
  }

  /** All blocks and free comments; the same text as long as nothing changes. */
  toXML(comments: Record<string, Comment> = {}): string {
    return this._scripts.map((id) => this.blockToXML(id, comments)).join("") + freeCommentsToXml(comments);
  }

  blockToXML(id: string, comments: Record<string, Comment> = {}): string {
    return blockToXml(this._blocks, id, comments);
  }
}

/** Deep copies with fresh ids and without comments; what refers to a block outside the list points to nothing. */
export function copyBlocks(blocks: readonly BlockRecord[]): BlockRecord[] {
  const ids = new Map(blocks.map((block) => [block.id, newId()]));
  const follow = (id: string | null | undefined): string | null => (id ? (ids.get(id) ?? null) : null);
  return blocks.map((original) => {
    const block = structuredClone(original);
    block.id = ids.get(original.id)!;
    block.next = follow(original.next);
    block.parent = follow(original.parent);
    for (const input of Object.values(block.inputs)) {
      input.block = follow(input.block);
      input.shadow = follow(input.shadow);
    }
    delete block.comment;
    return block;
  });
}
