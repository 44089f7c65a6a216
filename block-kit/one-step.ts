import type { Workspace } from "blockly/core";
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

/** The same for a change of its own that may fail half-way. Then everything is as it was, and there is no step. */
export function asWholeStep(workspace: Workspace, change: () => void): void {
  const undone = [...workspace.getRedoStack()];
  let group = "";
  try {
    asOneStep(() => {
      group = kit.Events.getGroup();
      change();
    });
  } catch (error) {
    kit.Events.flush();
    if (workspace.getUndoStack().at(-1)?.group === group) workspace.undo(false);
    kit.Events.flush();
    workspace.getRedoStack().splice(0, Number.POSITIVE_INFINITY, ...undone);
    throw error;
  }
}

/** What is changed from a press to its release, however often, is one step for undo. */
export class PressStep {
  private group = "";

  begin(): void {
    const outer = kit.Events.getGroup();
    kit.Events.setGroup(true);
    this.group = kit.Events.getGroup();
    kit.Events.setGroup(outer);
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
