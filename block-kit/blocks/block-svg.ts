import * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import { defaultGeometry, type Geometry } from "../render/geometry.ts";
import type { Hat, Shape } from "../render/outline.ts";
import type { BlockArgument, BlockJson } from "./json.ts";
import { interpolate, jsonInit } from "./json-init.ts";

declare module "../kit.ts" {
  interface Kit {
    BlockSvg: typeof BlockSvg & Geometry;
  }
}

/** The members of a block that its drawing reads. */
export type PaintedBlock = BlockSvg;

/** A block as the kit draws it: four colours of its own, and a shape that follows the live geometry. */
export class BlockSvg extends Blockly.BlockSvg {
  declare colour_: string;
  declare colourSecondary_: string;
  declare colourTertiary_: string;
  declare colourQuaternary_: string;
  declare outputShape_: Shape;
  /** 1 hexagonal, 2 round; anything else has straight edges. */
  declare edgeShape_: Shape | null;
  declare startHat_: boolean;
  /** Event hats of this block wear ears. */
  declare CAT_BLOCKS: boolean;
  declare category_: string | null;
  declare checkboxInFlyout_: boolean;
  /** Begins with the picture of its extension. */
  declare extensionIcon_: boolean;
  declare defaultExtensionColors_: boolean;

  getId(): string {
    return this.id;
  }

  getCategory(): string | null {
    return this.category_;
  }

  hatStyle(): Hat {
    if (!this.startHat_) return "none";
    if (this.type === "procedures_definition") return "define";
    return this.CAT_BLOCKS ? "ears" : "event";
  }

  override getColour(): string {
    return this.colour_;
  }

  override getColourSecondary(): string {
    return this.colourSecondary_;
  }

  override getColourTertiary(): string {
    return this.colourTertiary_;
  }

  /** A missing colour takes the one before it. */
  override setColour(primary: string | number, secondary?: string, tertiary?: string, quaternary?: string): void {
    this.colour_ = String(primary);
    this.colourSecondary_ = secondary || this.colour_;
    this.colourTertiary_ = tertiary || this.colourSecondary_;
    this.colourQuaternary_ = quaternary || this.colourTertiary_;
    if (this.initialized) this.updateColour();
  }

  /** Paints from the four colour fields. */
  updateColour(): void {
    this.applyColour();
  }

  setCheckboxInFlyout(flag: boolean): void {
    this.checkboxInFlyout_ = flag;
  }

  override jsonInit(json: BlockJson): void {
    jsonInit(this, json);
  }

  /** Adds the texts, fields and inputs of one message. */
  interpolate_(message: string, args: readonly BlockArgument[], align?: string): void {
    interpolate(this, message, args, align);
  }
}

// On the prototype, since a definition's `init` runs before the class's own initialisers would.
Object.assign(BlockSvg.prototype, {
  edgeShape_: null,
  startHat_: false,
  CAT_BLOCKS: false,
  category_: null,
  checkboxInFlyout_: false,
  extensionIcon_: false,
  defaultExtensionColors_: false,
});

/** Puts the class behind every block that a workspace makes, and the geometry on it. */
export function installBlocks(): void {
  kit.BlockSvg = Object.assign(BlockSvg, structuredClone(defaultGeometry));
  Blockly.WorkspaceSvg.prototype.newBlock = function (type: string, id?: string) {
    return new kit.BlockSvg(this, type, id);
  };
}
