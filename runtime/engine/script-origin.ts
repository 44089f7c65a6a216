import type { Blocks } from "../model/blocks.ts";
import type { BlockRecord } from "../model/records.ts";

/** Records are replaced when something about them changes; it may be only their place. */
const doesSame = (a: BlockRecord, b: BlockRecord | undefined): boolean =>
  a === b ||
  (b !== undefined && a.next === b.next && a.fields === b.fields && a.inputs === b.inputs && a.mutation === b.mutation);

/** What a compiled script was made of. */
export class ScriptOrigin {
  /** The blocks as they were then. */
  readonly blocks: Blocks;
  private comparedWith: Blocks["_cache"];
  private isChanged = false;

  /** @param scripts Ids of its top block, and of the definitions of all custom blocks that it reaches. */
  constructor(
    private readonly container: Blocks,
    private readonly scripts: readonly (string | null)[],
  ) {
    this.blocks = container.keep();
    this.comparedWith = container._cache;
  }

  /** Whether somebody has changed the script since. */
  get isOutdated(): boolean {
    const { _blocks, _cache } = this.container;
    if (this.isChanged || this.comparedWith === _cache) return this.isChanged;
    this.comparedWith = _cache;
    const ids = this.scripts.flatMap((id) => this.blocks.collectBlocks(id ?? ""));
    this.isChanged = ids.some((id) => !doesSame(this.blocks.getBlock(id)!, _blocks[id]));
    return this.isChanged;
  }
}
