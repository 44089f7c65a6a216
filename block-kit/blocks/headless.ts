import * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import type { BlockSvg } from "./block-svg.ts";
import { KitConnection } from "./connection.ts";
import type { BlockJson } from "./json.ts";
import { interpolate, jsonInit } from "./json-init.ts";
import { withDefinition } from "./placeholder.ts";

/** Lets definitions and stored scripts make blocks of workspaces that are never shown, for those who only read them. */
const members = {
  category_: null,

  jsonInit(this: BlockSvg, json: BlockJson): void {
    jsonInit(this, json);
  },
  interpolate_(this: BlockSvg, ...args: Parameters<BlockSvg["interpolate_"]>): void {
    interpolate(this, ...args);
  },
  getCategory(this: BlockSvg): string | null {
    return this.category_;
  },
  setCheckboxInFlyout(): void {},
  queueRender(): void {},
  translate(this: Blockly.Block, x: number, y: number): void {
    const before = this.getRelativeToSurfaceXY();
    this.moveBy(x - before.x, y - before.y);
  },
  /** As shown blocks do it: the library itself knows no transparent colours. */
  setColour(this: BlockSvg, colour: string | number): void {
    this.colour_ = String(colour);
  },
};

export function installHeadlessBlocks(): void {
  Object.assign(Blockly.Block.prototype, members);
  const { join, part } = KitConnection.prototype;
  Object.assign(Blockly.Connection.prototype, { join, part });
  Blockly.Workspace.prototype.newBlock = function (type: string, id?: string) {
    kit.Events.disable();
    try {
      return withDefinition(type, () => new Blockly.Block(this, type, id));
    } finally {
      kit.Events.enable();
    }
  };
}
