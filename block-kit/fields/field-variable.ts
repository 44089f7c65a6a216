import * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import type { DropdownItem } from "../menus/dropdown-menu.ts";
import { asOneStep } from "../one-step.ts";
import { BROADCAST_MESSAGE_VARIABLE_TYPE, LIST_VARIABLE_TYPE, mapOf } from "../variables.ts";
import { FieldDropdown, type MenuOption } from "./field-dropdown.ts";
import { byName, firstVariable, readVariable, variableName, variableOf, writeVariable } from "./variable-reference.ts";

declare module "../kit.ts" {
  interface Kit {
    FieldVariable: typeof FieldVariable;
    FieldVariableGetter: typeof FieldVariableGetter;
  }
}

const RENAME = "RENAME_VARIABLE_ID";
const DELETE = "DELETE_VARIABLE_ID";
const NEW_MESSAGE = "NEW_BROADCAST_MESSAGE_ID";

/** The variable, list or message behind a field: its value is the id, its text the name. */
export class FieldVariable extends FieldDropdown {
  readonly defaultType_: string;
  /** What a stored script has left open means no variable, however many there are by now. */
  private isStored = false;

  constructor(type = "") {
    super([], "");
    this.defaultType_ = type;
    this.menuGenerator_ = () => this.variableOptions();
  }

  private variableOptions(): MenuOption[] {
    const workspace = this.getSourceBlock()?.workspace;
    const found = workspace ? mapOf(workspace).getVariablesOfType(this.defaultType_).sort(byName) : [];
    return found.map((variable): MenuOption => [variable.name, variable.getId()]);
  }

  /** Entries of the open menu: the variables, then what can be done with the chosen one. */
  override dropdownCreate(): MenuOption[] {
    const { Msg } = Blockly;
    const options = this.getOptions();
    if (this.defaultType_ === BROADCAST_MESSAGE_VARIABLE_TYPE) {
      return [...options, [Msg.NEW_BROADCAST_MESSAGE, NEW_MESSAGE]];
    }
    if (!variableOf(this)) return options;
    const list = this.defaultType_ === LIST_VARIABLE_TYPE;
    const remove = (list ? Msg.DELETE_LIST : Msg.DELETE_VARIABLE).replace("%1", this.getText());
    return [...options, [list ? Msg.RENAME_LIST : Msg.RENAME_VARIABLE, RENAME], [remove, DELETE]];
  }

  /** The code area, also for a block in the palette. */
  private get mainWorkspace(): Blockly.WorkspaceSvg {
    const workspace = this.getSourceBlock()!.workspace as Blockly.WorkspaceSvg;
    return workspace.targetWorkspace ?? workspace;
  }

  /** Makes a variable, list or message and chooses it; one undo step. */
  chooseNew(name: string, isLocal = false): void {
    asOneStep(() => {
      const variable = mapOf(this.mainWorkspace).createVariable(name, this.defaultType_, null, isLocal);
      this.setValue(variable.getId());
    });
  }

  override onItemSelected(menu: unknown, item: DropdownItem): void {
    const main = this.mainWorkspace;
    const variable = variableOf(this);
    const choice = item.getValue();
    if (choice === RENAME && variable) kit.Variables.renameVariable(main, variable);
    else if (choice === DELETE && variable) main.deleteVariableById(variable.getId());
    else if (choice === NEW_MESSAGE) {
      kit.Variables.createVariable(main, (id) => id && this.setValue(id), this.defaultType_);
    } else super.onItemSelected(menu, item);
  }

  override initModel(): void {
    if (!this.isStored) this.value_ ||= firstVariable(this, this.defaultType_);
  }

  /** Whether the variable is gone, or none is shown although there is one by now. */
  isOutdated(): boolean {
    return !variableOf(this) && String(this.getValue() ?? "") !== firstVariable(this, this.defaultType_);
  }

  protected override getText_(): string {
    return variableName(this, this.defaultType_);
  }

  override fromXml(xml: Element): void {
    this.isStored = true;
    this.setValue(readVariable(this, xml, this.defaultType_));
  }

  override toXml(xml: Element): Element {
    return writeVariable(this, xml, this.defaultType_);
  }

  override referencesVariables(): boolean {
    return true;
  }

  override refreshVariableName(): void {
    this.forceRerender();
  }
}

/** The name of a variable in its reporter. */
export class FieldVariableGetter extends Blockly.FieldLabel {
  override SERIALIZABLE = true;
  readonly variableType: string;
  private isStored = false;

  constructor(type = "") {
    super("");
    this.variableType = type;
  }

  override initModel(): void {
    if (!this.isStored) this.value_ ||= firstVariable(this, this.variableType);
  }

  protected override getText_(): string {
    return variableName(this, this.variableType);
  }

  override fromXml(xml: Element): void {
    this.isStored = true;
    this.setValue(readVariable(this, xml, this.variableType));
  }

  override toXml(xml: Element): Element {
    return writeVariable(this, xml, this.variableType);
  }

  override referencesVariables(): boolean {
    return true;
  }

  override refreshVariableName(): void {
    this.forceRerender();
  }
}
