import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { Target } from "#runtime/model/target.ts";
import type { Variable } from "#runtime/model/variable.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../../lib/addon-hooks.ts";
import { codeHooks } from "../../../lib/editor-hooks/code.ts";

/** Cloud variables are known by the sign before their names. */
export const cloudName = (name: string): string => `☁ ${name.replace(/^☁\s*/, "")}`;

/** Names of all sprites' variables are taken in each sprite, too. */
function isTaken({ runtime }: VirtualMachine, { type }: Variable, target: Target, name: string): boolean {
  if (target.isStage) return runtime.getAllVarNamesOfType(type).includes(name);
  return target.lookupVariableByNameAndType(name, type) !== undefined;
}

/** Gives a variable another name in all scripts, unless the name is empty or taken. */
export function renameVariable(vm: VirtualMachine, variable: Variable, target: Target, typed: string): void {
  const plain = typed.trim();
  const name = variable.isCloud ? cloudName(plain) : plain;
  if (!plain || plain === "☁" || name === variable.name || isTaken(vm, variable, target, name)) return;
  const { id, name: oldName } = variable;
  // In the code area it can be undone, too.
  codeHooks.editTarget(target.isStage ? vm.editingTarget!.id : target.id, (workspace) => {
    if (workspace?.getVariableById(id)) {
      (workspace as CodeWorkspace).renameVariableById(id, name);
      AddonHooks.blockly!.Events.flush();
    } else target.blocks.blocklyListen({ type: "var_rename", varId: id, oldName, newName: name });
  });
}
