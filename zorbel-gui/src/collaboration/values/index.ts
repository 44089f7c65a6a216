import { LIST } from "#runtime/model/variable.ts";
import { VirtualMachine } from "#runtime/vm.ts";
import type { Collaboration } from "../room/room.ts";

/** Moving a slider changes a value many times a second. */
const PAUSE = 50;
/** More than the runtime lets any list have. */
const MOST_ITEMS = 1_000_000;

const isValue = (value: unknown): boolean =>
  typeof value === "string" || typeof value === "boolean" || (typeof value === "number" && !Number.isNaN(value));

/**
 * What people write into variables and lists by hand: with sliders, in the lists on the stage and from files. What scripts
 * compute stays in the window where they run.
 */
export function installValues({ vm, edits }: Collaboration): void {
  const { runtime } = vm;
  /** Changes that are still to be told. */
  const changed = new Map<string, string | null>();
  /** The last edit that told a value, by variable. */
  const numbers = new Map<string, number>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const holderOf = (targetId: string | null) =>
    targetId ? runtime.getTargetById(targetId) : runtime.getTargetForStage();

  const tell = () => {
    clearTimeout(timer);
    timer = undefined;
    for (const [variableId, targetId] of changed) {
      const variable = holderOf(targetId)?.lookupVariableById(variableId);
      if (!variable) continue;
      edits.publish("value-change", { targetId, variableId, value: structuredClone(variable.value) });
      numbers.set(variableId, edits.made);
    }
    changed.clear();
  };
  edits.localWork.push({ flush: tell });
  runtime.on("PROJECT_LOADED", () => numbers.clear());

  vm.setVariableValue = (targetId, variableId, value) => {
    // Add-ons may have replaced the method of the class.
    VirtualMachine.prototype.setVariableValue.call(vm, targetId, variableId, value);
    changed.set(variableId, targetId ?? null);
    timer ??= setTimeout(tell, PAUSE);
  };

  edits.register("value-change", ({ targetId, variableId, value }) => {
    // This user's own value comes later in the host's order.
    if (changed.has(variableId) || (numbers.get(variableId) ?? 0) > edits.confirmed) return;
    const variable = holderOf(targetId)?.lookupVariableById(variableId);
    const isList = Array.isArray(value) && value.length <= MOST_ITEMS && value.every(isValue);
    if (!variable || !(variable.type === LIST ? isList : isValue(value))) return;
    variable.value = value;
    runtime.monitors.refresh();
    runtime.emitProjectChanged();
  });
}
