import { Blocks } from "../model/blocks.ts";
import type { BlockRecord } from "../model/records.ts";

/** Records are replaced when something about them changes; it may be only their place. */
const doesSame = (a: BlockRecord, b: BlockRecord | undefined): boolean =>
  a === b ||
  (b !== undefined && a.next === b.next && a.fields === b.fields && a.inputs === b.inputs && a.mutation === b.mutation);

/** The blocks of a sprite as they were when scripts of it were compiled. */
class KeptBlocks {
  readonly blocks: Blocks;
  private comparedWith: Blocks["_cache"];
  /** By top block; many scripts may reach the same custom blocks. */
  private readonly changes = new Map<string, boolean>();

  constructor(private readonly container: Blocks) {
    this.blocks = new Blocks(container.runtime, true);
    Object.assign(this.blocks._blocks, container._blocks);
    this.comparedWith = container._cache;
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
    const { blocks, container } = this;
    const block = blocks.getBlock(id)!;
    if (!doesSame(block, container.getBlock(id))) return false;
    if (!block.opcode.startsWith("procedures_call")) return true;
    const code = String(block.mutation?.proccode);
    return blocks.getProcedureDefinition(code) === container.getProcedureDefinition(code);
  }
}

/** What a compiled script was made of. */
export class ScriptOrigin {
  private readonly kept: KeptBlocks;
  private comparedWith: Blocks["_cache"];
  private isChanged = false;

  /** @param scripts Ids of its top block, and of the definitions of all custom blocks that it reaches. */
  constructor(
    private readonly container: Blocks,
    private readonly scripts: readonly (string | null)[],
  ) {
    const { _cache } = container;
    _cache.kept ??= new KeptBlocks(container);
    this.kept = _cache.kept as KeptBlocks;
    this.comparedWith = _cache;
  }

  /** The blocks as they were then. */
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
