import { utils } from "blockly/core";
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

/** What is changed from a press to its release, however often, is one step for undo. */
export class PressStep {
  private group = "";

  begin(): void {
    this.group = utils.idGenerator.genUid();
  }

  change(change: () => void): void {
    const outer = kit.Events.getGroup();
    kit.Events.setGroup(outer || this.group);
    try {
      change();
    } finally {
      kit.Events.setGroup(outer);
    }
  }
}
