import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { refuseListeners } from "../blocks/tooltips.ts";
import { Colours } from "../colours.ts";
import { Face } from "./face.ts";

const { dom, Svg } = Blockly.utils;

/** Paints one block: its body in the block's own four colours, and the outlines of its empty slots. */
export class PathObject extends Blockly.zelos.PathObject {
  readonly slots = new Map<string, SVGPathElement>();
  private glow: string | null = null;
  private face: Face | null = null;

  constructor(...settings: ConstructorParameters<typeof Blockly.zelos.PathObject>) {
    super(...settings);
    refuseListeners(this.svgPath);
  }

  override applyColour(block: Blockly.BlockSvg): void {
    const { colour_, colourSecondary_, colourTertiary_ } = block as BlockSvg;
    const parent = block.getParent() as BlockSvg | null;
    const shadow = block.isShadow();
    if (block.isInsertionMarker()) {
      this.svgPath.setAttribute("fill", Colours.insertionMarker);
      this.svgPath.setAttribute("fill-opacity", String(Colours.insertionMarkerOpacity));
      this.svgPath.setAttribute("stroke", "none");
    } else {
      // A shadow is darker than the block that holds it; one inside another shadow stands out in the plain colour.
      const darker = shadow && !parent?.isShadow();
      this.svgPath.setAttribute("fill", darker ? colourSecondary_ : colour_);
      this.svgPath.setAttribute("stroke", shadow && parent ? parent.colourTertiary_ : colourTertiary_);
    }
    for (const slot of this.slots.values()) slot.setAttribute("fill", (block as BlockSvg).slotColour());
    this.face?.paint(colour_, colourTertiary_);
    this.setClass_("blocklyShadow", shadow);
    this.setClass_("blocklyDisabled", !block.isEnabled());
  }

  /** Draws a face on the hat, or takes it away. */
  showFace(isShown: boolean, block: BlockSvg): void {
    if (isShown === (this.face !== null)) return;
    this.face?.group.remove();
    this.face = isShown ? new Face() : null;
    if (!this.face) return;
    this.face.paint(block.colour_, block.colourTertiary_);
    if (block.RTL) this.face.group.setAttribute("transform", "scale(-1 1)");
    this.svgPath.after(this.face.group);
  }

  /** Draws the outline of an empty slot, or takes it away when there is none any more. */
  setSlot(name: string, path: string | null, transform = ""): SVGPathElement | undefined {
    let slot = this.slots.get(name);
    if (path === null) {
      slot?.remove();
      this.slots.delete(name);
      return undefined;
    }
    if (!slot) {
      slot = dom.createSvgElement<SVGPathElement>(Svg.PATH, { class: "blocklyOutlinePath blocklyNotch" });
      this.svgPath.after(slot);
      this.slots.set(name, slot);
    }
    slot.setAttribute("d", path);
    slot.setAttribute("transform", transform);
    return slot;
  }

  /** Forgets the outlines of slots that the block has lost. */
  keepSlots(names: ReadonlySet<string>): void {
    for (const name of [...this.slots.keys()]) if (!names.has(name)) this.setSlot(name, null);
  }

  override updateSelected(enable: boolean): void {
    this.setClass_("blocklySelected", enable);
  }

  /** Marks the block that a drop would push out of its slot. */
  override updateReplacementFade(enable: boolean): void {
    this.setFilter(this.svgPath, enable);
  }

  /** Marks the empty slot that a drop would fill. */
  override updateShapeForInputHighlight(connection: Blockly.Connection, enable: boolean): void {
    const slot = this.slots.get(connection.getParentInput()?.name ?? "");
    if (slot) this.setFilter(slot, enable);
  }

  /** Lights up the running script or block. */
  setGlow(filterId: string | null): void {
    this.glow = filterId;
    this.setFilterOf(this.svgRoot, filterId);
  }

  isGlowing(): boolean {
    return this.glow !== null;
  }

  private setFilter(element: SVGElement, enable: boolean): void {
    this.setFilterOf(element, enable ? this.constants.replacementGlowFilterId : null);
  }

  private setFilterOf(element: SVGElement, filterId: string | null): void {
    if (filterId) element.setAttribute("filter", `url(#${filterId})`);
    else element.removeAttribute("filter");
  }
}
