import type { Events } from "blockly/core";
import { blockCatalog, namesOneOf } from "#runtime/blocks/catalog.ts";
import type { NameChange } from "#runtime/events.ts";
import type { Target } from "#runtime/model/target.ts";

/** What steps hold of blocks: those that come or go, or one value of a field. */
interface Step extends Events.Abstract {
  xml?: Element;
  oldXml?: Element;
  blockId?: string;
  element?: string;
  name?: string | null;
  oldValue?: unknown;
  newValue?: unknown;
}

/** Whether a written block reads a variable by its name: "[name] of [its holder]". */
function readsVariable(block: Element, field: string, { holder, oldName }: NameChange): boolean {
  if (field !== "PROPERTY" || blockCatalog.sensing_of!.menus.PROPERTY!.values.includes(oldName)) return false;
  // Where another reporter covers the menu, it names nobody yet.
  const object = block.querySelector(':scope > [name="OBJECT"]')?.lastElementChild;
  return object?.querySelector(':scope > [name="OBJECT"]')?.textContent === holder;
}

/** Tells what a sprite, costume, sound or variable that a field names is called after some changes. */
function followNames(changes: readonly NameChange[]) {
  const changed = new Set<unknown>(changes.map(({ oldName }) => oldName));
  return (opcode: string, field: string, name: unknown, block?: Element) => {
    if (!changed.has(name)) return name;
    return changes.reduce<unknown>((last, change) => {
      const { source, oldName, newName } = change;
      if (last !== oldName) return last;
      const isMeant =
        source === "variables" ? block && readsVariable(block, field, change) : namesOneOf(source, opcode, field, last);
      return isMeant ? newName : last;
    }, name);
  };
}

/** Lets blocks that were written down name things as they are called by now. Returns the opcodes of all by their ids. */
export function renameInXml(scripts: readonly Element[], changes: readonly NameChange[]): Map<string, string> {
  const opcodes = new Map<string, string>();
  const nameNow = followNames(changes);
  for (const written of scripts) {
    for (const block of [written, ...written.querySelectorAll("block, shadow")]) {
      const opcode = block.getAttribute("type") ?? "";
      opcodes.set(block.getAttribute("id") ?? "", opcode);
      for (const field of block.children) {
        if (field.tagName.toLowerCase() !== "field") continue;
        const name = nameNow(opcode, field.getAttribute("name") ?? "", field.textContent, block);
        if (name !== field.textContent) field.textContent = String(name);
      }
    }
  }
  return opcodes;
}

/** Lets steps that can be undone bring back blocks that name a sprite, costume or sound as it is called by now. */
export function renameInSteps(steps: readonly Step[], target: Target, changes: readonly NameChange[]): void {
  const nameNow = followNames(changes);
  const opcodes = renameInXml(
    steps.flatMap(({ oldXml, xml }) => [xml ?? [], oldXml ?? []].flat()),
    changes,
  );
  for (const step of steps) {
    if (step.type !== "change" || step.element !== "field") continue;
    const id = step.blockId ?? "";
    const opcode = target.blocks._blocks[id]?.opcode ?? opcodes.get(id) ?? "";
    for (const side of ["oldValue", "newValue"] as const) step[side] = nameNow(opcode, step.name ?? "", step[side]);
  }
}
