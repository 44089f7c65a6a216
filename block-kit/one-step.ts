import { kit } from "./kit.ts";

/** Runs `change` as one step for undo, or as part of the step that is under way. */
export function asOneStep<T>(change: () => T): T {
  const outer = kit.Events.getGroup();
  if (!outer) kit.Events.setGroup(true);
  try {
    return change();
  } finally {
    kit.Events.setGroup(outer);
  }
}
