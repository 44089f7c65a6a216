import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { kit } from "../kit.ts";
import type { Geometry } from "../render/geometry.ts";
import { SQUARE, sharpCorner } from "../render/outline.ts";
import { passWheelOn } from "../workspace/wheel.ts";
import { boxOf, type KitField, sizeField } from "./field-base.ts";

declare module "../kit.ts" {
  interface Kit {
    FieldTextInput: typeof FieldTextInput;
  }
}

/** A text that is typed in place. In a shadow it fills the whole block, elsewhere it stands in a box. */
export class FieldTextInput extends Blockly.FieldTextInput {
  /** The one into which the user is typing. */
  static edited: FieldTextInput | null = null;

  declare argType_: readonly string[];

  protected override render_(): void {
    const field = this as unknown as KitField;
    const text = this.getTextElement();
    text.textContent = this.getDisplayText_();
    sizeField(field, boxOf(field, kit.BlockSvg as Geometry));
    if (this.isBeingEdited_) this.htmlInput_?.classList.toggle("blocklyInvalidInput", !this.isTextValid_);
  }

  /** The editor covers a text in a box with the corners of that box. */
  protected override widgetCreate_(): HTMLInputElement | HTMLTextAreaElement {
    const input = super.widgetCreate_();
    FieldTextInput.edited = this;
    const { scale } = this.workspace_ as Blockly.WorkspaceSvg;
    const isFull = this.isFullBlockField();
    const isSquare = (this.getSourceBlock() as BlockSvg).outputShape_ === SQUARE;
    // Sheets of the page may have given the text another size.
    input.style.fontSize = `${Number.parseFloat(getComputedStyle(this.getTextElement()).fontSize) * scale}px`;
    // As the text runs on the block.
    input.dir = "auto";
    if (!isFull || isSquare) {
      const radius = isFull ? sharpCorner(kit.BlockSvg) : Number(this.borderRect_?.getAttribute("rx"));
      // The layer around it has a glow.
      for (const { style } of [input, kit.WidgetDiv.DIV!]) style.borderRadius = `${radius * scale}px`;
    }
    // It stays open while the user tries the project; whoever then comes back types a new value, as at first.
    input.addEventListener("pointerdown", () => {
      if (document.activeElement !== input) input.addEventListener("click", () => input.select(), { once: true });
    });
    passWheelOn(input, () => this.workspace_ as Blockly.WorkspaceSvg);
    return input;
  }

  /** Whether this can be typed here as it is. */
  accepts(text: string): boolean {
    return this.getValueFromEditorText_(text) === text;
  }

  /** Escape gives the old text back; those who were told of each key hear of that too. */
  protected override onHtmlInputKeyDown_(event: KeyboardEvent): void {
    // Enter chooses a word of Chinese or Japanese then, and the text goes on.
    if (event.isComposing) return;
    const typed = this.getValue();
    super.onHtmlInputKeyDown_(event);
    const block = this.getSourceBlock();
    if (event.key === "Escape" && block && typed !== this.getValue()) {
      kit.Events.fire(new kit.Events.BlockTyping(block, this.name, typed, this.getValue()));
    }
  }

  protected override widgetDispose_(): void {
    FieldTextInput.edited = null;
    super.widgetDispose_();
  }

  /**
   * Somebody else has written here. Who is typing at the moment goes on, and his text takes the place of that one; undo
   * then leads back to it.
   */
  takeFromOthers(value: string): void {
    const { htmlInput_: input } = this;
    const isTyping = this.isBeingEdited_ && this.value_ !== this.valueWhenEditorWasOpened_;
    const isSelected = input !== null && input.selectionStart === 0 && input.selectionEnd === input.value.length;
    if (this.isBeingEdited_) this.valueWhenEditorWasOpened_ = value;
    // Where Escape leads.
    input?.setAttribute("data-untyped-default-value", value);
    if (isTyping) return;
    this.setEditorValue_(value, false);
    if (isSelected) input.select();
  }

  /** The editor follows its block. */
  stayInPlace(): void {
    this.resizeEditor_();
  }

  /** The colours come from the block; only the box around a text on a bare block is painted here. */
  override applyColour(): void {
    const isFull = this.isFullBlockField();
    if (!isFull && !this.borderRect_) {
      super.createBorderRect_();
      this.fieldGroup_?.prepend(this.borderRect_!);
    }
    if (this.borderRect_) this.borderRect_.style.display = isFull ? "none" : "";
  }

  protected override createBorderRect_(): void {
    if (!this.isFullBlockField()) super.createBorderRect_();
  }

  override getSize(): Blockly.utils.Size {
    if (this.isDirty_) {
      this.render_();
      this.isDirty_ = false;
    }
    return this.isVisible() ? this.size_ : new Blockly.utils.Size(0, 0);
  }

  protected override get size_(): Blockly.utils.Size {
    return this.ownSize ?? new Blockly.utils.Size(0, 0);
  }

  protected override set size_(size: Blockly.utils.Size) {
    this.ownSize = size;
  }

  declare private ownSize: Blockly.utils.Size | undefined;
}
FieldTextInput.prototype.argType_ = ["text"];
