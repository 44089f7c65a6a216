import * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import type { Geometry } from "../render/geometry.ts";
import { runsRightToLeft, setDirection } from "../render/text-direction.ts";
import { baselineShift, textWidth } from "../render/text-width.ts";

/** Members by which callers know every field, beside those of the library. */
export interface KitField extends Omit<Blockly.Field, never> {
  /** The text as drawn; clearing it makes the next drawing lay the field out anew. */
  text_: string;
  textElement_: SVGTextElement | null;
  fieldGroup_: SVGGElement | null;
  borderRect_: SVGRectElement | null;
  sourceBlock_: Blockly.BlockSvg | null;
  size_: Blockly.utils.Size;
  /** Where the text stands in the field. */
  textX_: number;
  textY_: number;
  readonly className_: string;
  argType_?: readonly string[];
  setText(text: string): void;
}

/** Members of the library's fields that it keeps for itself. */
interface Pressed {
  getClickTarget_(): Element | null;
  onMouseDown_(event: PointerEvent): void;
}

/** Space for the parts beside a field's text, such as the arrow of a menu. */
interface FieldBox {
  padding: number;
  minimum: number;
  after: number;
}

/** A large text makes the box around it larger. */
export const boxHeight = ({ FIELD_HEIGHT, TEXT_HEIGHT }: Geometry): number => Math.max(FIELD_HEIGHT, TEXT_HEIGHT);

const boxRadius = (geometry: Geometry): number =>
  Math.min(geometry.FIELD_DEFAULT_CORNER_RADIUS, geometry.CORNER_RADIUS, boxHeight(geometry) / 2);

/** A field in a coloured box has room around its text; a text on the bare block, or one that fills it, has none. */
export function boxOf(field: KitField, geometry: Geometry): FieldBox {
  const boxed = !!field.borderRect_ && !field.isFullBlockField();
  // Round ends would come too near to the text.
  const padding = Math.max(geometry.BOX_FIELD_PADDING, 0.75 * boxRadius(geometry));
  return { padding: boxed ? padding : 0, minimum: boxed ? geometry.FIELD_WIDTH : 0, after: 0 };
}

/** Labels are parts of the block's sentence and run as it does, also signs and words of another script. */
const isLabel = (field: KitField): boolean =>
  (field as unknown) instanceof Blockly.FieldLabel && !(field as unknown as Blockly.Field).SERIALIZABLE;

/** A sign that was chosen from a menu is a part of the sentence too. */
const isChosenSign = (field: KitField, text: string): boolean =>
  (field as unknown) instanceof kit.FieldDropdown && /^[<=>]+$/.test(text);

/** Whether nothing but its text is to be seen of a field. */
const isPlainText = (field: KitField): boolean =>
  (field as unknown) instanceof Blockly.FieldLabel ||
  ((field as unknown) instanceof Blockly.FieldTextInput && field.isFullBlockField());

function placeText({ textElement_, textX_, textY_ }: KitField, x: number, y: number): void {
  textElement_?.setAttribute("x", String(x + textX_));
  textElement_?.setAttribute("y", String(y + textY_));
}

/**
 * Puts a field on its block. A text is written where it stands: at each change of the page, the browser goes through all
 * that has been moved.
 */
export function placeField(field: KitField, x: number, y: number, resize: string): void {
  const group = field.fieldGroup_;
  if (!group) return;
  const isWritten = !resize && isPlainText(field);
  if (isPlainText(field)) placeText(field, isWritten ? x : 0, isWritten ? y : 0);
  if (!isWritten) group.setAttribute("transform", `translate(${x}, ${y})${resize}`);
  else if (group.hasAttribute("transform")) group.removeAttribute("transform");
}

/** Measures the text, sets the size and puts the text in its middle. */
export function sizeField(field: KitField, box: FieldBox): void {
  const geometry = kit.BlockSvg as Geometry;
  const text = field.textElement_;
  const boxed = !!field.borderRect_ && !field.isFullBlockField();
  const content = text ? textWidth(text, text.textContent ?? "") : 0;
  const width = Math.max(box.minimum, content + 2 * box.padding + box.after);
  const height = boxed ? boxHeight(geometry) : geometry.TEXT_HEIGHT;
  field.size_ = new Blockly.utils.Size(width, height);
  if (text) {
    const shown = text.textContent ?? "";
    const isPart = isLabel(field) || isChosenSign(field, shown);
    setDirection(text, isPart ? !!field.sourceBlock_?.RTL : runsRightToLeft(shown));
    const spare = width - content - box.after - 2 * box.padding;
    const start = box.padding + spare / 2;
    const x = field.sourceBlock_?.RTL ? width - start - content : start;
    field.textX_ = x;
    field.textY_ = height / 2 + baselineShift(text);
    if (!isPlainText(field)) placeText(field, 0, 0);
  }
  if (field.borderRect_) {
    const radius = boxRadius(geometry);
    const attributes = { width, height, rx: radius, ry: radius };
    for (const [name, value] of Object.entries(attributes)) field.borderRect_.setAttribute(name, String(value));
  }
}

/** As much of a text as anybody reads on a block or in a menu. Names may have megabytes. */
export const READABLE = 1000;

/** The whole text of a label, and as much of a typed one as it may show. */
function shownText(this: KitField): string {
  return displayText(this.getText(), this.EDITABLE ? this.maxDisplayLength : READABLE);
}

/** Shortens a text for display and keeps its blanks visible. */
export function displayText(text: string, longest: number): string {
  const shown = text.length > longest ? `${text.slice(0, longest - 1)}…` : text;
  return shown.replace(/\s/g, "\u00a0");
}

/** Gives all fields, the library's own too, the kit's measures and member names. */
export function installFieldBase(): void {
  const prototype = Blockly.Field.prototype as unknown as Record<string, unknown>;
  prototype.getDisplayText_ = shownText;
  prototype.updateSize_ = function (this: KitField) {
    sizeField(this, boxOf(this, kit.BlockSvg as Geometry));
  };
  // The library refuses blocks whose id contains "_field"; stored ids may have any form.
  const { setSourceBlock } = Blockly.Field.prototype;
  prototype.setSourceBlock = function (this: KitField, block: Blockly.Block) {
    const { id } = block;
    block.id = id.replaceAll("_field", "");
    try {
      setSourceBlock.call(this as never, block);
    } finally {
      block.id = id;
    }
  };
  const { updateEditable } = Blockly.Field.prototype;
  prototype.updateEditable = function (this: KitField) {
    updateEditable.call(this as never);
    const editable = !!this.sourceBlock_?.isEditable();
    this.fieldGroup_?.classList.toggle("blocklyEditableText", this.EDITABLE && editable);
    this.fieldGroup_?.classList.toggle("blocklyNonEditableText", this.EDITABLE && !editable);
  };
  /** Nobody presses a label, and tooltips bind themselves. */
  prototype.bindEvents_ = function (this: KitField & Pressed) {
    if (this instanceof Blockly.FieldLabel) return;
    const target = this.getClickTarget_();
    if (target) Blockly.browserEvents.conditionalBind(target, "pointerdown", this, this.onMouseDown_);
  };
  prototype.setText = function (this: KitField, text: string) {
    this.setValue(text);
    this.forceRerender();
  };
  Object.defineProperty(Blockly.FieldImage.prototype, "src_", {
    configurable: true,
    get(this: KitField) {
      return this.getValue();
    },
  });
  Object.defineProperty(prototype, "text_", {
    configurable: true,
    get(this: KitField) {
      return this.getText();
    },
    set(this: KitField) {
      this.markDirty();
    },
  });
  Object.defineProperty(prototype, "className_", {
    configurable: true,
    get(this: KitField) {
      return this.textElement_?.getAttribute("class") ?? "blocklyText";
    },
  });
}
