import type { VariableType } from "#runtime/model/variable.ts";
import type { VirtualMachine } from "#runtime/vm.ts";

/** Entries that do something instead of being chosen. They stand only in the whole menu. */
const actions = new Set([
  "RENAME_VARIABLE_ID",
  "DELETE_VARIABLE_ID",
  "NEW_BROADCAST_MESSAGE_ID",
  "RENAME_BROADCAST_MESSAGE_ID",
]);

/** How well an entry fits what was typed. Below 0 it is hidden. */
export function rate(text: string, value: string, query: string): number {
  if (actions.has(value)) return query === "" ? 0 : -1;
  if (query === "") return 1;
  const [name, part] = [text.toLowerCase(), query.toLowerCase()];
  if (name === part) return 2;
  if (name.startsWith(part)) return 1;
  return name.includes(part) ? 0 : -1;
}

/** An entry that makes something under the typed name. */
interface Creation {
  /** Also the key of its text. */
  id: string;
  type: VariableType;
  isLocal: boolean;
}

export const creations: readonly Creation[] = [
  { id: "createGlobalVariable", type: "", isLocal: false },
  { id: "createLocalVariable", type: "", isLocal: true },
  { id: "createGlobalList", type: "list", isLocal: false },
  { id: "createLocalList", type: "list", isLocal: true },
  { id: "createBroadcast", type: "broadcast_msg", isLocal: false },
];

/** Whether a name is free: for all sprites, no other sprite may have it either. */
export function isFree(name: string, { isLocal, type }: Creation, { editingTarget, runtime }: VirtualMachine): boolean {
  if (!isLocal) return !runtime.getAllVarNamesOfType(type).includes(name);
  return !editingTarget?.isStage && !editingTarget?.lookupVariableByNameAndType(name, type);
}
