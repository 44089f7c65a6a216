import { newId } from "../util/ids.ts";

export type VariableType = "" | "list" | "broadcast_msg";

export const SCALAR = "";
export const LIST = "list";
export const BROADCAST = "broadcast_msg";

/** A variable, a list or a message. It stays the same object for its whole life. */
export class Variable {
  id: string;
  name: string;
  type: VariableType;
  isCloud: boolean;
  /** A number, text or truth value; an array for lists. */
  value: any;

  constructor(id: string | null, name: string, type: VariableType = SCALAR, isCloud = false) {
    this.id = id || newId();
    this.name = name;
    this.type = type;
    this.isCloud = isCloud;
    this.value = type === LIST ? [] : type === BROADCAST ? name : 0;
  }
}

/** The items of a list; a value that is no array is made one. */
export function listItems(variable: Variable): unknown[] {
  const { value } = variable;
  if (Array.isArray(value)) return value;
  variable.value = value === undefined || value === null || value === "" ? [] : [value];
  return variable.value;
}
