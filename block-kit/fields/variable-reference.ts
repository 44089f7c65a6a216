import * as Blockly from "blockly/core";
import { BROADCAST_MESSAGE_VARIABLE_TYPE, mapOf, type Variable } from "../variables.ts";

/** The order in which menus and the palette list variables. */
export const byName = (a: Variable, b: Variable): number =>
  a.name.localeCompare(b.name, undefined, { numeric: true, sensitivity: "base" });

export function variableOf(field: Blockly.Field): Variable | null {
  const workspace = field.getSourceBlock()?.workspace;
  return workspace ? mapOf(workspace).getVariableById(String(field.getValue() ?? "")) : null;
}

/** The name behind a field. An unset message in the palette shows the one that a first use would make. */
export function variableName(field: Blockly.Field, type: string): string {
  const variable = variableOf(field);
  if (variable) return variable.name;
  return type === BROADCAST_MESSAGE_VARIABLE_TYPE ? Blockly.Msg.DEFAULT_BROADCAST_MESSAGE_NAME : "";
}

/** The id for a stored field; a variable that is not there yet is made, but never by a mere palette. */
export function readVariable(field: Blockly.Field, xml: Element, type: string): string {
  const workspace = field.getSourceBlock()!.workspace;
  const map = mapOf(workspace);
  const id = xml.getAttribute("id");
  const name = xml.textContent ?? "";
  const storedType = xml.getAttribute("variabletype") ?? type;
  const known = id ? map.getVariableById(id) : map.getVariable(name, storedType);
  if (known) return known.getId();
  if (!id && (workspace.isFlyout || !name)) return "";
  return map.createVariable(name, storedType, id).getId();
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
