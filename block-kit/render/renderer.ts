/*
 * Draws blocks as SVG from measures that are read anew each time. Drawing and measuring both start
 * in `resize`, which hands the measures to the library's constants, lays the block out and stores
 * its size. Drawing then uses that one layout for the body, the fields and slots, and the
 * connections, while measuring sets only the connections and pulls attached commands into place. A
 * layout reads the sizes of the blocks inside, so those must have been through here first.
 */
import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { isMouth } from "../blocks/kept.ts";
import { Colours } from "../colours.ts";
import { type KitField, placeField } from "../fields/field-base.ts";
import { svg } from "../fields/popup.ts";
import { kit } from "../kit.ts";
import type { Geometry } from "./geometry.ts";
import { emptyLayout, type Item, type Layout, layOut } from "./layout.ts";
import { blockPath, type Shape, shapePath, sharpCorner } from "./outline.ts";
import { PathObject } from "./path-object.ts";

export const RENDERER = "zorbel";

/** Texts are 16 px high, as large as the line of a block that is 70 percent high can take. */
export class Constants extends Blockly.zelos.ConstantProvider {
  override FIELD_TEXT_FONTFAMILY = '"Helvetica Neue", "Segoe UI", Helvetica, Arial, sans-serif';
  override FIELD_TEXT_FONTWEIGHT = "500";
  override ADD_START_HATS = false;
  override FIELD_TEXT_BASELINE_CENTER = false;

  /** The library asks here for the few measures that its own parts need; ours change while the page runs. */
  follow(geometry: Geometry): void {
    // Copied by `resize` before each layout, so a changed measure reaches the library with the
    // next block that is drawn. The layout itself reads the geometry directly.
    this.NOTCH_HEIGHT = geometry.NOTCH_HEIGHT;
    this.NOTCH_WIDTH = geometry.NOTCH_WIDTH;
    this.CORNER_RADIUS = geometry.CORNER_RADIUS;
    this.MIN_BLOCK_HEIGHT = geometry.MIN_BLOCK_Y;
  }

  /**
   * Holds a usable id only after `createDom` has run.
   */
  stackGlowFilterId = "";

  override createDom(root: SVGElement, tagName: string, selector: string, injectionDiv?: HTMLElement): void {
    // Both are set before the call to the library, which builds its replacement filter from them.
    this.REPLACEMENT_GLOW_COLOUR = Colours.replacementGlow;
    this.REPLACEMENT_GLOW_SIZE = Colours.replacementGlowSize;
    super.createDom(root, tagName, selector, injectionDiv);
    // The random part keeps the filters of several workspaces on one page apart.
    this.stackGlowFilterId = `blocklyStackGlowFilter${this.randomIdentifier}`;
    root.append(glowFilter(this.stackGlowFilterId, Colours.stackGlow, Colours.stackGlowSize, Colours.stackGlowOpacity));
  }

  override getCSS_(): string[] {
    // No renderer styles are injected, so rules for the classes on blocks have to come from
    // elsewhere.
    return [];
  }

  /** Each block asks for the style without a name when it is made, and the library would mix its colours anew. */
  override getBlockStyle(name: string | null): Blockly.Theme.BlockStyle {
    // Blocks without a style name share this one object, so a change to it would reach all of
    // them.
    return name ? super.getBlockStyle(name) : (this.plainStyle ??= super.getBlockStyle(null));
  }

  private plainStyle: Blockly.Theme.BlockStyle | undefined;
}

/** A glow of even width around whatever has the filter. */
function glowFilter(id: string, colour: string, size: number, opacity: number): SVGElement {
  // Shares of the element's bounding box. The glow is cut off where this region ends: a block of
  // 200 by 50 leaves it 20 at each side and 10 above and below.
  const room = { x: "-10%", y: "-20%", width: "120%", height: "140%" };
  // The silhouette is widened and blurred into a halo, the halo cuts its form out of a plain
  // colour, and the element is painted last so that it lies on top of its glow.
  return svg(
    "filter",
    { id, ...room },
    svg("feMorphology", { in: "SourceAlpha", operator: "dilate", radius: size * 0.9 }),
    svg("feGaussianBlur", { stdDeviation: size / 3, result: "halo" }),
    svg("feFlood", { "flood-color": colour, "flood-opacity": opacity }),
    svg("feComposite", { in2: "halo", operator: "in", result: "glow" }),
    svg("feMerge", {}, svg("feMergeNode", { in: "glow" }), svg("feMergeNode", { in: "SourceGraphic" })),
  );
}

const SHAPE_NAMES: Readonly<Record<Shape, string>> = { 1: "boolean", 2: "round", 3: "square" };

/** Whether the stack of a block stands in the mouth of another one. */
function isInMouth(block: BlockSvg): boolean {
  // Only the top block of a stack can hang in a mouth, so the search climbs there first. Reporters
  // have no previous connection and give false.
  const above = block.getTopStackBlock().previousConnection?.targetConnection;
  return !!above?.getParentInput();
}

/** Names of a block's shape for style sheets and pictures of scripts. */
function shapesOf(block: BlockSvg): string {
  const mouths = block.inputList.filter(isMouth).length;
  const names = [];
  // An output wins over mouths. A block with two mouths gets "c-block c-2"; a definition without
  // any still counts as one, "c-block c-1". "hat" is added to these or stands alone.
  if (block.outputConnection) names.push(block.isShadow() ? "argument" : "reporter", SHAPE_NAMES[block.outputShape_]);
  else if (mouths || block.type === "procedures_definition") names.push("c-block", `c-${mouths || 1}`);
  else if (!block.startHat_) names.push("stack");
  if (block.startHat_) names.push("hat");
  return names.join(" ");
}

/**
 * Draws a block in one pass: layout from the live geometry, one path, then the places of fields and connections.
 * Children are drawn before their parents, so that their sizes are known.
 */
export class Renderer extends Blockly.zelos.Renderer {
  protected override makeConstants_(): Constants {
    return new Constants();
  }

  override makePathObject(root: SVGElement, style: Blockly.Theme.BlockStyle): PathObject {
    return new PathObject(root, style, this.getConstants());
  }

  /** Empty slots glow by themselves; stacks show a marker where the block would land. */
  override shouldHighlightConnection(connection: Blockly.Connection): boolean {
    return connection.type === Blockly.ConnectionType.INPUT_VALUE;
  }

  override render(blockSvg: Blockly.BlockSvg): void {
    const block = blockSvg as BlockSvg;
    // The class itself carries the measures as static members, so they are fetched at every call
    // and not kept.
    const geometry = kit.BlockSvg as Geometry;
    const layout = this.resize(block, geometry);
    block.edgeShape_ = block.outputConnection ? block.outputShape_ : null;
    this.drawBody(block, layout, geometry);
    this.placeContents(block, layout, geometry);
    this.placeConnections(block, layout, geometry);
  }

  /** Sizes a block that is not drawn yet, and places the commands below and inside it. */
  measure(block: BlockSvg): void {
    const geometry = kit.BlockSvg as Geometry;
    // Offsets must be set before the loop, because tightening moves the attached blocks by them.
    this.placeConnections(block, this.resize(block, geometry), geometry);
    for (const connection of block.getConnections_(true)) {
      // Mouths have the same connection type as the lower end of a block, so this reaches commands
      // inside and below but no reporters in slots.
      if (connection.type === Blockly.ConnectionType.NEXT_STATEMENT) connection.tightenEfficiently();
    }
  }

  private resize(block: BlockSvg, geometry: Geometry): Layout {
    (this.getConstants() as Constants).follow(geometry);
    // A block with `unread_` keeps the height noted there and gets no lines; only its outer
    // connections can be placed.
    const layout = block.unread_ ? emptyLayout(block.unread_.height) : layOut(block, geometry);
    const notch = block.nextConnection ? geometry.NOTCH_HEIGHT : 0;
    // With a body 120 wide and a block of 200 in its mouth, `width` is 16 + 200 = 216 and
    // `childlessWidth` stays 120.
    block.width = layout.widthWithChildren;
    block.childlessWidth = layout.width;
    // The notch counts here but not in the layout; `layOutStatement` takes it off again when an
    // open stack fills a mouth.
    block.height = layout.height + notch;
    return layout;
  }

  private drawBody(block: BlockSvg, layout: Layout, geometry: Geometry): void {
    // Must stay the same test as in `layOut`, so that the path fits the kind of layout. An output
    // block with a mouth is drawn like a command.
    const reporter = block.outputConnection && !layout.lines.some(({ mouth }) => mouth);
    const path = reporter
      ? shapePath(block.outputShape_ as Shape, layout.width, layout.height, sharpCorner(geometry))
      : blockPath(geometry, {
          width: layout.width,
          height: layout.height,
          hat: block.hatStyle(),
          previous: !!block.previousConnection,
          next: !!block.nextConnection,
          joinedAbove: !!block.previousConnection?.isConnected(),
          joinedBelow: !!block.getNextBlock() || isInMouth(block),
          bands: layout.lines,
          mouthX: layout.mouthX,
        });
    const pathObject = block.pathObject as PathObject;
    const { svgPath } = pathObject;
    svgPath.setAttribute("d", path);
    pathObject.showFace(block.hatStyle() === "ears" && !block.isInsertionMarker(), block);
    // Layout and path run left to right, and only here is the body mirrored. Fields and
    // connections are not mirrored with it and get negative x values instead.
    if (block.RTL) svgPath.setAttribute("transform", "scale(-1 1)");
    block.getSvgRoot().setAttribute("data-shapes", shapesOf(block));
  }

  private placeContents(block: BlockSvg, layout: Layout, geometry: Geometry): void {
    const marker = block.isInsertionMarker();
    const slots = new Set(block.inputList.map(({ name }) => name));
    // The loop below meets only inputs that still exist, so outlines of removed ones have to go
    // here.
    (block.pathObject as PathObject).keepSlots(slots);
    for (const line of layout.lines) {
      for (const item of line.items) {
        if (item.field) this.placeField(block, item, marker);
        else if (item.input) this.placeSlot(block, item, geometry);
      }
    }
  }

  private placeField(block: BlockSvg, item: Item, marker: boolean): void {
    if (!item.field) return;
    const flip = block.RTL && item.field?.getFlipRtl();
    // A field at 8 that is 40 wide must cover -48 to -8. Unflipped it starts at -48 and runs
    // right; flipped it starts at -8 and its negative scale runs left. `item.width` already
    // includes the scale.
    const x = block.RTL ? -(item.x + (flip ? 0 : item.width)) : item.x;
    const resize = flip || item.scale !== 1 ? ` scale(${flip ? -item.scale : item.scale}, ${item.scale})` : "";
    placeField(item.field as unknown as KitField, x, item.y, resize);
    // An insertion marker shows its body alone.
    if (marker) item.field.getSvgRoot()?.setAttribute("display", "none");
  }

  private placeSlot(block: BlockSvg, item: Item, geometry: Geometry): void {
    const input = item.input!;
    const { y } = item;
    // Left edge, half height: the same point as the output connection of the block that fills the
    // slot, so their edges meet.
    (input.connection as Blockly.RenderedConnection).setOffsetInBlock(
      block.RTL ? -item.x : item.x,
      y + item.height / 2,
    );
    // Null makes `setSlot` remove an outline left from when the slot was empty.
    const path =
      item.empty && !block.isInsertionMarker()
        ? shapePath(item.shape as Shape, item.width, item.height, sharpCorner(geometry))
        : null;
    const x = block.RTL ? -item.x : item.x;
    const pathObject = block.pathObject as PathObject;
    // The path is mirrored about its own left edge first and then moved: a slot at 50 that is 40
    // wide covers -90 to -50.
    const slot = pathObject.setSlot(input.name, path, `translate(${x},${y})${block.RTL ? " scale(-1 1)" : ""}`);
    // The outline may be new, and `applyColour` paints only those that exist when it runs.
    slot?.setAttribute("fill", block.slotColour());
    (input as Blockly.Input & { outlinePath?: SVGPathElement }).outlinePath = slot;
  }

  private placeConnections(block: BlockSvg, layout: Layout, geometry: Geometry): void {
    const side = block.RTL ? -1 : 1;
    const notchX = geometry.NOTCH_START_PADDING;
    const { height } = layout;
    block.outputConnection?.setOffsetInBlock(0, height / 2);
    block.previousConnection?.setOffsetInBlock(side * notchX, 0);
    // The body's height without the notch, so that the next block starts at the body's edge and
    // takes the notch into its top.
    block.nextConnection?.setOffsetInBlock(side * notchX, height);
    for (const line of layout.lines) {
      const connection = line.statement?.connection as Blockly.RenderedConnection | undefined;
      // The block inside has its own connection at `notchX`, which cancels out and leaves its left
      // edge at `mouthX`.
      connection?.setOffsetInBlock(side * (layout.mouthX + notchX), line.top);
    }
  }
}
