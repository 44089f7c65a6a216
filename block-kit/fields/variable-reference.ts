import * as Blockly from "blockly/core";
import { projectLists } from "../blocks/menus.ts";
import { BROADCAST_MESSAGE_VARIABLE_TYPE, mapOf, type Variable } from "../variables.ts";

const names = new Intl.Collator(undefined, { numeric: true, sensitivity: "base" });

/** Whatever tells its block. */
type Placed = Pick<Blockly.Field, "getSourceBlock">;

/** The order in which menus and the palette list variables. */
export const byName = (a: Variable, b: Variable): number => names.compare(a.name, b.name);

export function variableOf(field: Blockly.Field): Variable | null {
  const workspace = field.getSourceBlock()?.workspace;
  return workspace ? mapOf(workspace).getVariableById(String(field.getValue() ?? "")) : null;
}

/** The variable that a field has had: it may be gone since, or another one may have taken its place. */
export function variableNow(field: Placed, id: string): Variable | null {
  const map = mapOf(field.getSourceBlock()!.workspace);
  // The project may not have heard yet that it is back.
  return map.getVariableById(id) ?? map.getVariableById(projectLists.successorOf(id));
}

/** The name behind a field. An unset message in the palette shows the one that a first use would make. */
export function variableName(field: Blockly.Field, type: string): string {
  const variable = variableOf(field);
  if (variable) return variable.name;
  return type === BROADCAST_MESSAGE_VARIABLE_TYPE ? Blockly.Msg.DEFAULT_BROADCAST_MESSAGE_NAME : "";
}

/** Only fields of copied scripts say whether their variable belongs to one sprite. */
const IS_LOCAL = "islocal";

/** Prepares a copied script for other sprites and projects. */
export function markOwnVariables(script: Element, workspace: Blockly.Workspace): void {
  for (const field of script.querySelectorAll("field[variabletype]")) {
    field.setAttribute(IS_LOCAL, String(mapOf(workspace).getVariableById(field.id)?.isLocal ?? false));
  }
}

/** The id for a stored field; a variable that is not there yet is made, but never by a mere palette. */
export function readVariable(field: Placed, xml: Element, type: string): string {
  const workspace = field.getSourceBlock()!.workspace;
  const map = mapOf(workspace);
  const id = xml.getAttribute("id");
  const known = id && variableNow(field, id);
  if (known) return known.getId();
  const name = xml.textContent ?? "";
  const storedType = xml.getAttribute("variabletype") ?? type;
  const isElsewhere = id !== null && projectLists.isOwnElsewhere(id);
  // Where a block came from elsewhere, the variable of that name is meant.
  const isCopy = isElsewhere || xml.hasAttribute(IS_LOCAL);
  const namesake = !id || isCopy ? map.getVariable(name, storedType) : null;
  if (namesake) return namesake.getId();
  if (!id && (workspace.isFlyout || !name)) return "";
  const isLocal = isElsewhere || xml.getAttribute(IS_LOCAL) === "true";
  // Under the id of a deleted one, all that went with that would come back too.
  if (!isLocal) return map.createVariable(name, storedType, isCopy ? null : id).getId();
  const isStage = projectLists.isStage();
  const ownName = isStage ? projectLists.nameOnStage(name, storedType) : name;
  const variable = map.createVariable(ownName, storedType, null, !isStage);
  if (isElsewhere) variable.copyOf = id;
  return variable.getId();
}

/** The same for the values that lie covered in a copied block, which has their text alone. */
export function readCoveredVariables(block: Blockly.Block, shadow: Element): void {
  for (const xml of shadow.querySelectorAll(`field[${IS_LOCAL}]`)) {
    const id = readVariable({ getSourceBlock: () => block }, xml, "");
    xml.setAttribute("id", id);
    xml.textContent = mapOf(block.workspace).getVariableById(id)?.name ?? xml.textContent;
    xml.removeAttribute(IS_LOCAL);
  }
}

export function writeVariable(field: Blockly.Field, xml: Element, type: string): Element {
  const variable = variableOf(field);
  if (variable) xml.setAttribute("id", variable.getId());
  xml.setAttribute("variabletype", variable?.type ?? type);
  xml.textContent = variableName(field, type);
  return xml;
}

/** An unset field takes the first variable of its type. */
export function firstVariable(field: Blockly.Field, type: string): string {
  const workspace = field.getSourceBlock()?.workspace;
  return workspace ? (mapOf(workspace).getVariablesOfType(type).sort(byName)[0]?.getId() ?? "") : "";
}
