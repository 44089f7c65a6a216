import type * as Blockly from "blockly/core";
import { READABLE } from "../fields/field-base.ts";
import { kit } from "../kit.ts";
import { Menu, type MenuRow } from "./menu.ts";

/** The chosen row, as `onItemSelected` of a field gets it. */
export interface DropdownItem {
  getValue(): string;
}

type Label = Exclude<Blockly.MenuOption, "separator">[0];

const contentOf = (label: Label): Node | undefined => {
  if (typeof label === "string") return undefined;
  if (label instanceof HTMLElement) return label;
  const image = new Image(label.width, label.height);
  image.src = label.src;
  image.alt = label.alt;
  return image;
};

/**
 * Opens the menu of a dropdown field in the colours of its block, the current value ticked.
 * `onAction` gets the chosen item after the menu has closed.
 */
export function showDropdownMenu(
  field: Blockly.Field,
  options: readonly Blockly.MenuOption[],
  onAction: (menu: Menu, item: DropdownItem) => void,
): Menu {
  const source = field.getSourceBlock() as Blockly.BlockSvg;
  // A menu block lies inside the block that gives the colour.
  const block = (source.isShadow() && source.getParent()) || source;
  const current = field.getValue();
  const rows: MenuRow[] = [];
  let border = false;
  for (const option of options) {
    if (option === "separator") {
      border = true;
      continue;
    }
    const [label, value] = option;
    rows.push({
      text: typeof label === "string" ? label.slice(0, READABLE) : "",
      content: contentOf(label),
      value,
      checked: value === current,
      border,
      run: () => {
        kit.DropDownDiv.hideWithoutAnimation();
        onAction(menu, { getValue: () => value });
      },
    });
    border = false;
  }
  const menu = new Menu(rows, { kind: "blocklyDropdownMenu", rtl: source.RTL });
  kit.DropDownDiv.hideWithoutAnimation();
  kit.DropDownDiv.clearContent();
  kit.DropDownDiv.getContentDiv().append(menu.element);
  kit.DropDownDiv.setColour(block.getColour(), block.getColourTertiary());
  kit.DropDownDiv.showPositionedByField(field);
  menu.focus();
  menu.highlightChecked();
  return menu;
}
