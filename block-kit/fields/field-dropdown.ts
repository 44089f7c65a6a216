import * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import { type DropdownItem, showDropdownMenu } from "../menus/dropdown-menu.ts";
import type { Geometry } from "../render/geometry.ts";
import { boxHeight, boxOf, displayText, type KitField, sizeField } from "./field-base.ts";
import { svg } from "./popup.ts";

declare module "../kit.ts" {
  interface Kit {
    FieldDropdown: typeof FieldDropdown;
  }
}

/** A shown text and the value that is stored for it. */
export type MenuOption = [text: string, value: string];
export type MenuGenerator = MenuOption[] | ((this: FieldDropdown) => MenuOption[]);
/** An entry of the open menu that does something instead of being chosen. */
export interface MenuAction {
  value: string;
  text(): string;
  run(): void;
}

const ARROW_SIZE = 12;
/** Where an arrow stands in a line of that height; its point lies in the lower half of the picture. */
const middleOf = (height: number) => (height - ARROW_SIZE) / 2 + 1;

/**
 * A choice from a menu. A stored value that the menu lacks, such as the name of a deleted costume, stays
 * and is shown as its own text.
 */
export class FieldDropdown extends Blockly.Field {
  override SERIALIZABLE = true;
  menuGenerator_: MenuGenerator;
  declare arrow_: SVGElement | null;
  declare private chosenArrowY: number | undefined;

  private readonly actions: readonly MenuAction[];

  constructor(options: MenuGenerator, value?: string, actions: readonly MenuAction[] = []) {
    super(Blockly.Field.SKIP_SETUP);
    this.actions = actions;
    this.menuGenerator_ = options;
    this.value_ = value ?? this.getOptions()[0]?.[1] ?? "";
  }

  static override fromJson(json: Blockly.FieldConfig & { options?: MenuGenerator; value?: string }): Blockly.Field {
    return new kit.FieldDropdown(json.options ?? [], json.value);
  }

  getOptions(_useCache?: boolean): MenuOption[] {
    const options = typeof this.menuGenerator_ === "function" ? this.menuGenerator_() : this.menuGenerator_;
    return options.map(([text, value]) => [
      typeof text === "string" ? Blockly.utils.parsing.replaceMessageReferences(text) : text,
      value,
    ]);
  }

  protected override doClassValidation_(value?: string): string | null {
    return value == null ? null : String(value);
  }

  protected override getText_(): string {
    const value = this.getValue() ?? "";
    return this.getOptions(true).find(([, stored]) => stored === value)?.[0] ?? value;
  }

  protected override initView(): void {
    const block = this.getSourceBlock() as Blockly.BlockSvg;
    if (block.isShadow()) this.clickTarget_ = block.getSvgRoot();
    else this.createBorderRect_();
    this.createTextElement_();
    this.getTextElement().setAttribute("class", "blocklyText blocklyDropdownText");
    this.fieldGroup_?.classList.add("blocklyField", "blocklyDropdownField");
    this.arrow_ = svg("path", { class: "blocklyDropdownArrow", d: "m2.5 4.5 3.5 3.5 3.5-3.5" });
    this.fieldGroup_?.append(this.arrow_);
  }

  protected override render_(): void {
    const geometry = kit.BlockSvg as Geometry;
    const field = this as unknown as KitField;
    this.getTextElement().textContent = displayText(this.getText(), this.maxDisplayLength);
    const after = ARROW_SIZE + geometry.DROPDOWN_ARROW_PADDING;
    const box = boxOf(field, geometry);
    sizeField(field, { ...box, after });
    const { padding } = box;
    this.positionArrow(this.getSourceBlock()?.RTL ? padding : this.size_.width - padding - ARROW_SIZE);
  }

  /** The height at which the arrow stands in its box: the middle, unless somebody has set another one. */
  get arrowY_(): number {
    return this.chosenArrowY ?? middleOf(boxHeight(kit.BlockSvg as Geometry));
  }
  set arrowY_(y: number) {
    this.chosenArrowY = y;
  }

  positionArrow(x: number): number {
    const y = this.borderRect_ ? this.arrowY_ : middleOf(this.size_.height);
    this.arrow_?.setAttribute("transform", `translate(${x}, ${y})`);
    return ARROW_SIZE;
  }

  override applyColour(): void {
    const block = this.getSourceBlock() as Blockly.BlockSvg & { colourQuaternary_: string };
    this.borderRect_?.setAttribute("fill", block.colourQuaternary_);
    this.borderRect_?.setAttribute("stroke", block.getColourTertiary());
  }

  /** Entries of the open menu. */
  dropdownCreate(): MenuOption[] {
    return [...this.getOptions(), ...this.actions.map((action): MenuOption => [action.text(), action.value])];
  }

  override showEditor_(_event?: Event): void {
    showDropdownMenu(this, this.dropdownCreate(), (menu, item) => this.onItemSelected(menu, item));
  }

  /** A row of the open menu was chosen. */
  onItemSelected(_menu: unknown, item: DropdownItem): void {
    const action = this.actions.find(({ value }) => value === item.getValue());
    if (action) action.run();
    else this.setValue(item.getValue());
  }
}
