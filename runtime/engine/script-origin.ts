import { Blocks } from "../model/blocks.ts";
import type { BlockRecord } from "../model/records.ts";

/** Records are replaced when something about them changes; it may be only their place. */
const doesSame = (a: BlockRecord, b: BlockRecord | undefined): boolean =>
  a === b ||
  (b !== undefined && a.next === b.next && a.fields === b.fields && a.inputs === b.inputs && a.mutation === b.mutation);

/** The custom block that a block calls. */
const calledCode = ({ mutation, opcode }: BlockRecord): string | null =>
  opcode === "procedures_call" ? String(mutation?.proccode ?? "") : null;

/** Scripts of a sprite as they were when they were compiled. */
class KeptScripts {
  readonly blocks: Blocks;
  /** Of the custom blocks that they call, by code. */
  private readonly definitions = new Map<string, string | null>();
  private comparedWith: Blocks["_cache"];
  /** By top block; many scripts may reach the same custom blocks. */
  private readonly changes = new Map<string, boolean>();

  constructor(private readonly container: Blocks) {
    this.blocks = new Blocks(container.runtime, true);
    this.comparedWith = container._cache;
  }

  /** All that are added are of the same moment. */
  add(script: string): void {
    const { blocks, container, definitions } = this;
    if (blocks.getBlock(script)) return;
    for (const id of container.collectBlocks(script)) {
      const block = container.getBlock(id)!;
      const code = calledCode(block);
      blocks._blocks[id] = block;
      if (code !== null) definitions.set(code, container.getProcedureDefinition(code));
    }
    blocks.resetCache();
  }

  /** Whether this script now differs from what it was, or calls other custom blocks. */
  hasChanged(script: string): boolean {
    const { _cache } = this.container;
    if (this.comparedWith !== _cache) this.changes.clear();
    this.comparedWith = _cache;
    let hasChanged = this.changes.get(script);
    if (hasChanged === undefined) {
      hasChanged = this.blocks.collectBlocks(script).some((id) => !this.isSame(id));
      this.changes.set(script, hasChanged);
    }
    return hasChanged;
  }

  private isSame(id: string): boolean {
    const { blocks, container, definitions } = this;
    const block = blocks.getBlock(id)!;
    const code = calledCode(block);
    return (
      doesSame(block, container.getBlock(id)) &&
      (code === null || definitions.get(code) === container.getProcedureDefinition(code))
    );
  }
}

/** What a compiled script was made of. */
export class ScriptOrigin {
  private readonly kept: KeptScripts;
  private comparedWith: Blocks["_cache"];
  private isChanged = false;

  /** @param scripts Ids of its top block, and of the definitions of all custom blocks that it reaches. */
  constructor(
    private readonly container: Blocks,
    private readonly scripts: readonly (string | null)[],
  ) {
    const { _cache } = container;
    _cache.kept ??= new KeptScripts(container);
    this.kept = _cache.kept as KeptScripts;
    for (const id of scripts) if (id !== null) this.kept.add(id);
    this.comparedWith = _cache;
  }

  /** Its blocks as they were then. */
  get blocks(): Blocks {
    return this.kept.blocks;
  }

  /** Whether somebody has changed the script since. */
  get isOutdated(): boolean {
    const { _cache } = this.container;
    if (this.isChanged || this.comparedWith === _cache) return this.isChanged;
    this.comparedWith = _cache;
    this.isChanged = this.scripts.some((id) => id !== null && this.kept.hasChanged(id));
    return this.isChanged;
  }
}
