import * as Blockly from "blockly/core";
import { type Band, makeWhenAsked } from "../blocks/unread.ts";
import { mapOf } from "../variables.ts";
import type { CullingWorkspace } from "../workspace/culling.ts";
import type { BlockItem } from "./items.ts";

/** Of more variables or lists than these, only blocks near the view are made at once. */
const MANY = 100;

/** The blocks of a palette that are made when they come near the view, or when somebody asks for them. */
export class LateBlocks {
  private items: BlockItem[] = [];

  constructor(private readonly workspace: CullingWorkspace) {
    makeWhenAsked(workspace, this);
  }

  /** Makes the blocks of a new content, but for those that can wait. The first of each kind tells how high they are. */
  fill(items: readonly BlockItem[]): void {
    const { offscreenTopBlockCullingEnabled_: canWait } = this.workspace;
    const counts = new Map<string | null, number>();
    for (const { kind } of items) counts.set(kind, (counts.get(kind) ?? 0) + 1);
    const first = new Map<string | null, BlockItem>();
    this.items = items.filter((item) => {
      const { kind } = item;
      item.likeness = first.get(kind) ?? null;
      if (!canWait || !item.likeness || counts.get(kind)! <= MANY) item.complete();
      if (kind && !item.likeness) first.set(kind, item);
      return !item.isComplete;
    });
  }

  makeAll(): void {
    this.make(this.items);
  }

  makeOne(id: string): void {
    this.make(this.items.filter(({ monitorId }) => monitorId === id));
  }

  /** What comes into view gets its checkbox as well. */
  makeIn({ top, bottom }: Band): void {
    this.complete((item) => item.touches(top, bottom));
  }

  complete(isWanted: (item: BlockItem) => boolean): void {
    const wanted = this.items.filter(isWanted);
    if (!wanted.length) return;
    this.make(wanted);
    const made = new Set(wanted.filter(({ block }) => block));
    this.items = this.items.filter((item) => !made.has(item));
    for (const item of made) {
      item.complete();
      item.moveBack();
    }
  }

  private make(items: readonly BlockItem[]): void {
    const { workspace } = this;
    // One whose variable is gone would bring it back.
    const missing = items.filter(({ block, monitorId }) => !block && mapOf(workspace).getVariableById(monitorId));
    if (!missing.length) return;
    const { deferBlockRendering_: isDeferred } = workspace;
    workspace.deferBlockRendering_ = true;
    for (const item of missing) item.make();
    workspace.deferBlockRendering_ = isDeferred;
    // Places in the palette are no part of the project.
    Blockly.Events.disable();
    for (const item of missing) item.moveBack();
    Blockly.Events.enable();
  }
}
