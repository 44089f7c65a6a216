/*
 * Records how variables are made, deleted, renamed and moved between sprites, so that each step
 * can be redone and undone. The constructors copy what they need from the variable, and run()
 * finds it again by id in the map of the event's workspace. Names pass through freeName before
 * they are applied. Because the blocks of other sprites may use a variable too, projectLists is
 * asked before a step would take it from them by undoing its creation or making it local.
 */
import { projectLists } from "./blocks/menus.ts";
import { KitEvent } from "./event-base.ts";
import { mapOf, type Variable } from "./variables.ts";

export abstract class VarEvent extends KitEvent {
  static override readonly fields: readonly string[] = ["varId", "varName", "varType", "isLocal", "isCloud"];
  declare varId: string;
  declare varName: string;
  declare varType: string;
  declare isLocal: boolean;
  declare isCloud: boolean;

  constructor(variable?: Variable) {
    super();
    if (!variable) return;
    this.workspaceId = variable.getWorkspace().id;
    this.varId = variable.getId();
    this.varName = variable.getName();
    this.varType = variable.getType();
    this.isLocal = variable.isLocal;
    this.isCloud = variable.isCloud;
  }

  /**
   * Creating reuses the old id, so that other steps, which look the variable up by varId, find it
   * again. Deleting one that has gone does nothing.
   */
  protected setExists(exists: boolean): void {
    // It may have become another sprite's own since. The project would know none of this name here.
    if (exists && projectLists.isOwnElsewhere(this.varId) && !this.isLocal) return;
    const map = mapOf(this.getEventWorkspace_());
    // The event itself describes the variable: it has the varId, varType and isLocal that
    // VarRename passes by hand.
    const name = map.freeName(this.varName, this);
    if (exists) return void map.createVariable(name, this.varType, this.varId, this.isLocal, this.isCloud);
    const variable = map.getVariableById(this.varId);
    if (variable) map.deleteVariable(variable);
  }
}

export class VarCreate extends VarEvent {
  static override readonly fields = [...VarEvent.fields, "copyOf"];
  override type = "var_create";
  declare copyOf?: string;

  constructor(variable?: Variable) {
    super(variable);
    // Stays undefined for a variable that is no copy, and toJson leaves undefined fields out.
    if (variable?.copyOf) this.copyOf = variable.copyOf;
  }

  override run(forward: boolean): void {
    // Scripts of others would lose their blocks.
    if (forward || !this.isUsed()) this.setExists(forward);
  }

  /**
   * Adds up the uses here and elsewhere: none here and 2 in other sprites make 2, so undo keeps
   * the variable.
   */
  private isUsed(): boolean {
    const here = mapOf(this.getEventWorkspace_()).getVariableUsesById(this.varId);
    return here.length + projectLists.countUsesElsewhere(this.varId) > 0;
  }
}

export class VarDelete extends VarEvent {
  static override readonly fields = [...VarEvent.fields, "replacedBy"];
  override type = "var_delete";
  /** Id of the one that its blocks use from now on. Without it, they are deleted too. */
  declare replacedBy?: string;

  constructor(variable?: Variable, replacedBy?: Variable) {
    super(variable);
    if (replacedBy) this.replacedBy = replacedBy.getId();
  }

  /**
   * Blocks are switched over only when going forward with both variables present. If the
   * replacement has gone, the variable is simply deleted. Undo creates it again in either case,
   * without regard to replacedBy.
   */
  override run(forward: boolean): void {
    const map = mapOf(this.getEventWorkspace_());
    const variable = map.getVariableById(this.varId);
    const other = map.getVariableById(this.replacedBy ?? "");
    if (forward && variable && other) map.replaceVariable(variable, other);
    else this.setExists(!forward);
  }
}

export class VarRename extends VarEvent {
  /**
   * Replaces the inherited list, so the JSON has neither type nor scope. run() therefore reads
   * both from the variable.
   */
  static override readonly fields = ["varId", "oldName", "newName"];
  override type = "var_rename";
  declare oldName: string;
  declare newName: string;

  constructor(variable?: Variable, newName?: string) {
    super(variable);
    // The old name is read from the variable, so the event must be made before the renaming.
    if (variable) Object.assign(this, { oldName: variable.getName(), newName });
  }

  override run(forward: boolean): void {
    const map = mapOf(this.getEventWorkspace_());
    const variable = map.getVariableById(this.varId);
    if (!variable) return;
    const { isLocal, type: varType } = variable;
    const name = map.freeName(forward ? this.newName : this.oldName, { varId: this.varId, varType, isLocal });
    map.renameVariable(variable, name);
  }
}

/** It belongs to all sprites from now on or to one, or it is a cloud variable or none. */
export class VarMove extends VarEvent {
  static override readonly fields = ["varId", "isLocal", "isCloud", "wasLocal", "wasCloud"];
  override type = "var_move";
  declare wasLocal: boolean;
  declare wasCloud: boolean;

  constructor(variable?: Variable, isLocal?: boolean, isCloud?: boolean) {
    super(variable);
    // super() has just stored the present flags in isLocal and isCloud. They are kept as the old
    // state and overwritten with the new one, so the event must be made before the move.
    if (variable) Object.assign(this, { wasLocal: variable.isLocal, wasCloud: variable.isCloud, isLocal, isCloud });
  }

  /**
   * What counts is the state to reach: redoing a move to one sprite and undoing a move to all
   * sprites are both dropped while others use the variable.
   */
  override run(forward: boolean): void {
    const map = mapOf(this.getEventWorkspace_());
    const variable = map.getVariableById(this.varId);
    const isLocal = forward ? this.isLocal : this.wasLocal;
    // Other sprites would lose it.
    if (!variable || (isLocal && projectLists.countUsesElsewhere(this.varId) > 0)) return;
    map.moveVariable(variable, isLocal, forward ? this.isCloud : this.wasCloud);
  }
}

export const variableEvents = { VarCreate, VarDelete, VarRename, VarMove };
