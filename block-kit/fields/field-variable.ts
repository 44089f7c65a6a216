import * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import { FieldDropdown, type MenuOption, type MenuRow } from "./field-dropdown.ts";

declare module "../kit.ts" {
  interface Kit {
    FieldVariable: typeof FieldVariable;
    FieldVariableGetter: typeof FieldVariableGetter;
  }
}

/** The variable, list or message behind a field: the field stores its id and shows its name. */
export class FieldVariable extends FieldDropdown {
  readonly defaultType_: string;

  constructor(type = "") {
    super(() => this.dropdownCreate(), "");
    this.defaultType_ = type;
  }

  /** Entries of the open menu. */
  dropdownCreate(): MenuOption[] {
    const workspace = this.getSourceBlock()?.workspace;
    if (!workspace) return [];
    return workspace
      .getVariableMap()
      .getVariablesOfType(this.defaultType_)
      .map((variable): MenuOption => [variable.getName(), variable.getId()]);
  }

  override onItemSelected(menu: unknown, item: MenuRow): void {
    super.onItemSelected(menu, item);
  }
}

/** The name of a variable in its reporter. */
export class FieldVariableGetter extends Blockly.FieldLabel {
  readonly variableType: string;

  constructor(type = "") {
    super("");
    this.variableType = type;
  }
}

export const makeVariable = (type: unknown) => new kit.FieldVariable(String(type ?? ""));
