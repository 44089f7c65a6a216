import type { VirtualMachine } from "#runtime/vm.ts";

const ids = new WeakMap<object, string>();

/** Stays the same until another project is opened. Begins with the time, by which old ones can be forgotten. */
export function unsavedId({ runtime }: VirtualMachine): string {
  const stage = runtime.getTargetForStage()!;
  const id = ids.get(stage) ?? `${Date.now()}-${crypto.randomUUID()}`;
  ids.set(stage, id);
  return id;
}
