import * as Blockly from "blockly/core";
import { blockCatalog } from "#runtime/blocks/catalog.ts";
import { uniqueName } from "#runtime/util/unique-name.ts";
import { ownerOf, projectLists, STAGE } from "./blocks/menus.ts";
import type { VarEvent } from "./events-variable.ts";
import { kit } from "./kit.ts";
import { asOneStep } from "./one-step.ts";

export const SCALAR_VARIABLE_TYPE = "";
export const LIST_VARIABLE_TYPE = "list";
export const BROADCAST_MESSAGE_VARIABLE_TYPE = "broadcast_msg";

/** What the user chose in the prompt for a new variable. */
export interface VariableOptions {
  scope?: "global" | "local";
  isCloud?: boolean;
}

type PromptCallback = (text: string, takenNames?: string[], options?: VariableOptions) => void;

declare module "./kit.ts" {
  interface Kit {
    SCALAR_VARIABLE_TYPE: string;
    LIST_VARIABLE_TYPE: string;
    BROADCAST_MESSAGE_VARIABLE_TYPE: string;
    Variables: typeof variables;
    /** Set by the blocks container. On cancel the callback is not called. `variable` is one that gets another name. */
    prompt?: (
      message: string,
      defaultText: string,
      callback: PromptCallback,
      title?: string,
      type?: string,
      variable?: Variable,
    ) => void;
  }
}

/** A variable, list or message of the edited sprite or the stage. */
export class Variable implements Blockly.IVariableModel<Blockly.IVariableState> {
  readonly workspace: Blockly.Workspace;
  readonly id_: string;
  name: string;
  type: string;
  isLocal: boolean;
  isCloud: boolean;
  /** Id of the variable whose value it begins with. */
  copyOf?: string;

  constructor(workspace: Blockly.Workspace, name: string, type = "", id?: string, isLocal = false, isCloud = false) {
    this.workspace = workspace;
    this.name = name;
    this.type = type;
    this.id_ = id || Blockly.utils.idGenerator.genUid();
    this.isLocal = isLocal;
    this.isCloud = isCloud;
  }

  getId(): string {
    return this.id_;
  }

  getName(): string {
    return this.name;
  }

  setName(name: string): this {
    this.name = name;
    return this;
  }

  getType(): string {
    return this.type;
  }

  setType(type: string): this {
    this.type = type;
    return this;
  }

  getWorkspace(): Blockly.Workspace {
    return this.workspace;
  }

  save(): Blockly.IVariableState {
    return { name: this.name, id: this.id_, type: this.type };
  }
}

/** The blocks "[score] of [Sprite1]" that read this variable by its name. */
function readersOf({ workspace, isLocal, name, type }: Variable): Blockly.Block[] {
  if (type !== SCALAR_VARIABLE_TYPE || blockCatalog.sensing_of.menus.PROPERTY.values.includes(name)) return [];
  const owner = isLocal ? projectLists.editedName() : STAGE;
  return workspace
    .getBlocksByType("sensing_of", false)
    .filter((block) => block.getFieldValue("PROPERTY") === name && ownerOf(block) === owner);
}

/**
 * The variables of a workspace by id. Names are compared with case, and equal names may stand side by side,
 * since stored projects have them.
 */
export class VariableMap implements Blockly.IVariableMap<Variable> {
  private readonly byId = new Map<string, Variable>();
  private readonly workspace: Blockly.Workspace;

  constructor(workspace: Blockly.Workspace) {
    this.workspace = workspace;
  }

  getVariableById(id: string): Variable | null {
    return this.byId.get(id) ?? null;
  }

  /** The sprite's own one comes before that of all sprites, as for its scripts. */
  getVariable(name: string, type = ""): Variable | null {
    const named = this.getVariablesOfType(type).filter((variable) => variable.name === name);
    return named.find(({ isLocal }) => isLocal) ?? named[0] ?? null;
  }

  get size(): number {
    return this.byId.size;
  }

  /** New ones come last. */
  getAllVariables(): Variable[] {
    return [...this.byId.values()];
  }

  getVariablesOfType(type: string): Variable[] {
    return this.getAllVariables().filter((variable) => variable.type === (type ?? ""));
  }

  getTypes(): string[] {
    return [...new Set(this.getAllVariables().map(({ type }) => type))];
  }

  /** What a variable is called that comes back to a name which another one may have got since. */
  freeName(name: string, { varId, varType, isLocal }: Pick<VarEvent, "varId" | "varType" | "isLocal">): string {
    // Messages are the same by their name. What others do is settled before it is shown.
    if (varType === BROADCAST_MESSAGE_VARIABLE_TYPE || !kit.Events.isEnabled()) return name;
    const others = this.getVariablesOfType(varType).filter((other) => other.getId() !== varId);
    return uniqueName(
      name,
      others.filter((other) => other.isLocal === isLocal).map((other) => other.name),
    );
  }

  /** A known id gives that variable; it never throws. */
  createVariable(name: string, type?: string | null, id?: string | null, isLocal = false, isCloud = false): Variable {
    const known = id ? this.getVariableById(id) : this.getVariable(name, type ?? "");
    if (known) return known;
    const variable = new Variable(this.workspace, name, type ?? "", id ?? undefined, isLocal, isCloud);
    this.addVariable(variable);
    kit.Events.fire(new kit.Events.VarCreate(variable));
    return variable;
  }

  addVariable(variable: Variable): void {
    this.byId.set(variable.getId(), variable);
  }

  renameVariable(variable: Variable, name: string): Variable {
    if (variable.name === name) return variable;
    asOneStep(() => {
      const readers = readersOf(variable);
      kit.Events.fire(new kit.Events.VarRename(variable, name));
      variable.name = name;
      for (const block of this.workspace.getAllBlocks(false)) block.updateVarName(variable);
      for (const block of readers) block.setFieldValue(name, "PROPERTY");
    });
    return variable;
  }

  /** Gives it to the edited sprite alone or to all, and makes it a cloud variable or none. Blocks that use it stay. */
  moveVariable(variable: Variable, isLocal: boolean, isCloud: boolean): void {
    if (variable.isLocal === isLocal && variable.isCloud === isCloud) return;
    asOneStep(() => {
      const readers = readersOf(variable);
      kit.Events.fire(new kit.Events.VarMove(variable, isLocal, isCloud));
      Object.assign(variable, { isLocal, isCloud });
      const owner = isLocal ? projectLists.editedName() : STAGE;
      for (const block of readers) block.getInputTargetBlock("OBJECT")?.setFieldValue(owner, "OBJECT");
    });
  }

  changeVariableType(variable: Variable, type: string): Variable {
    return variable.setType(type);
  }

  /** Takes the variable away and leaves the blocks that use it alone. */
  deleteVariable(variable: Variable): void {
    if (this.byId.delete(variable.getId())) kit.Events.fire(new kit.Events.VarDelete(variable));
  }

  /** Takes the variable away. All blocks that use it use the other one from now on, in other sprites too. */
  replaceVariable(variable: Variable, other: Variable): void {
    const id = variable.getId();
    asOneStep(() => {
      for (const block of this.getVariableUsesById(id)) {
        for (const field of block.getFields()) if (field.getValue() === id) field.setValue(other.getId());
      }
      this.byId.delete(id);
      kit.Events.fire(new kit.Events.VarDelete(variable, other));
    });
  }

  getVariableUsesById(id: string): Blockly.Block[] {
    return this.workspace
      .getAllBlocks(false)
      .filter((block) => !block.isInsertionMarker() && block.getVars().includes(id));
  }

  /** Emptying a workspace only takes its blocks: the variables are the project's. */
  clear(): void {}

  /** Makes room for those of another sprite or project. */
  forgetAll(): void {
    this.byId.clear();
  }
}

/** The calls with which a workspace offers its variables. */
const workspaceMembers = {
  createVariable(this: Blockly.Workspace, ...args: Parameters<VariableMap["createVariable"]>) {
    return mapOf(this).createVariable(...args);
  },
  getVariable(this: Blockly.Workspace, name: string, type?: string) {
    return mapOf(this).getVariable(name, type);
  },
  getVariableById(this: Blockly.Workspace, id: string) {
    return mapOf(this).getVariableById(id);
  },
  getAllVariables(this: Blockly.Workspace) {
    return mapOf(this).getAllVariables();
  },
  getVariablesOfType(this: Blockly.Workspace, type: string) {
    return mapOf(this).getVariablesOfType(type);
  },
  getVariableTypes(this: Blockly.Workspace) {
    return mapOf(this).getTypes();
  },
  getVariableUsesById(this: Blockly.Workspace, id: string) {
    return mapOf(this).getVariableUsesById(id);
  },
  renameVariableById(this: Blockly.Workspace, id: string, name: string) {
    const variable = mapOf(this).getVariableById(id);
    if (variable) mapOf(this).renameVariable(variable, name);
  },
  /** Asks only when blocks use the variable, be it in this sprite or in others. */
  deleteVariableById(this: Blockly.Workspace, id: string) {
    const variable = mapOf(this).getVariableById(id);
    if (!variable) return;
    const uses = mapOf(this).getVariableUsesById(id).length + projectLists.countUsesElsewhere(id);
    const text =
      Blockly.Msg[variable.type === LIST_VARIABLE_TYPE ? "DELETE_LIST_CONFIRMATION" : "DELETE_VARIABLE_CONFIRMATION"];
    const question = text.replace("%1", String(uses)).replace("%2", variable.name);
    if (!uses || window.confirm(question)) (this as KitWorkspace).deleteVariableInternal_(variable);
  },
  /** Takes away the variable with all blocks that use it, unasked; one undo step. */
  deleteVariableInternal_(this: Blockly.Workspace, variable: Variable) {
    asOneStep(() => {
      for (const block of mapOf(this).getVariableUsesById(variable.getId())) if (!block.disposed) block.dispose(true);
      mapOf(this).deleteVariable(variable);
    });
  },
};

export interface KitWorkspace extends Blockly.Workspace {
  deleteVariableInternal_(variable: Variable): void;
}

/** The variables of a workspace, which are always the kit's own. */
export const mapOf = (workspace: Blockly.Workspace) => workspace.getVariableMap() as VariableMap;

const promptText = (type: string): { message: string; title: string } => {
  if (type === LIST_VARIABLE_TYPE) return { message: "NEW_LIST_TITLE", title: "LIST_MODAL_TITLE" };
  if (type === BROADCAST_MESSAGE_VARIABLE_TYPE)
    return { message: "NEW_BROADCAST_MESSAGE_TITLE", title: "BROADCAST_MODAL_TITLE" };
  return { message: "NEW_VARIABLE_TITLE", title: "VARIABLE_MODAL_TITLE" };
};

/** Stands before the name of each cloud variable, by which its users know it. */
const CLOUD_MARK = "☁ ";
const cloudName = (name: string): string => (name.startsWith(CLOUD_MARK) ? name : CLOUD_MARK + name);

/** Names that a new variable of this type would collide with. */
function isTaken(workspace: Blockly.Workspace, name: string, type: string, others: readonly string[] = []): boolean {
  return others.includes(name) || mapOf(workspace).getVariable(name, type) !== null;
}

function tellTaken(name: string, type: string): void {
  const key = type === LIST_VARIABLE_TYPE ? "LIST_ALREADY_EXISTS" : "VARIABLE_ALREADY_EXISTS";
  window.alert(Blockly.Msg[key].replace("%1", name));
}

export const variables = {
  /**
   * Asks for a name, creates the variable, shows its monitor, and calls back with the id; nothing for a bad name. One that is
   * taken can be changed right away.
   */
  createVariable(workspace: Blockly.WorkspaceSvg, callback?: ((id?: string) => void) | null, type = ""): void {
    const { message, title } = promptText(type);
    const answer: PromptCallback = (text, taken, options = {}) => {
      const typed = variables.trimName_(text);
      if (!typed) return callback?.();
      const name = options.isCloud ? cloudName(typed) : typed;
      if (isTaken(workspace, name, type, taken)) {
        const known = type === BROADCAST_MESSAGE_VARIABLE_TYPE && mapOf(workspace).getVariable(name, type);
        if (known) return callback?.(known.getId());
        tellTaken(name, type);
        callback?.();
        return ask(typed);
      }
      const isLocal = options.scope === "local" && type !== BROADCAST_MESSAGE_VARIABLE_TYPE;
      asOneStep(() => {
        const variable = mapOf(workspace).createVariable(name, type, null, isLocal, !!options.isCloud);
        if (type !== BROADCAST_MESSAGE_VARIABLE_TYPE) {
          (workspace.getFlyout() as { setCheckboxState?(id: string, flag: boolean): void } | null)?.setCheckboxState?.(
            variable.getId(),
            true,
          );
        }
        callback?.(variable.getId());
      });
    };
    const ask = (name: string) => kit.prompt?.(Blockly.Msg[message], name, answer, Blockly.Msg[title], type);
    ask("");
  },

  /** What `callback` does belongs to the same step. It gets what the user chose beside the name. */
  renameVariable(
    workspace: Blockly.WorkspaceSvg,
    variable: Variable,
    callback?: (id?: string, options?: VariableOptions) => void,
  ): void {
    const list = variable.type === LIST_VARIABLE_TYPE;
    const message = Blockly.Msg[list ? "RENAME_LIST_TITLE" : "RENAME_VARIABLE_TITLE"];
    const title = Blockly.Msg[list ? "RENAME_LIST_MODAL_TITLE" : "RENAME_VARIABLE_MODAL_TITLE"];
    const answer: PromptCallback = (text, taken, options = {}) => {
      const typed = variables.trimName_(text);
      const name = typed && variable.isCloud ? cloudName(typed) : typed;
      const isNew = name !== "" && name !== variable.name;
      const isRefused = isNew && isTaken(workspace, name, variable.type, taken);
      if (isRefused) tellTaken(name, variable.type);
      asOneStep(() => {
        const isRenamed = isNew && !isRefused;
        if (isRenamed) mapOf(workspace).renameVariable(variable, name);
        callback?.(isRenamed ? variable.getId() : undefined, options);
      });
      if (isRefused) ask(typed);
    };
    const ask = (name: string) =>
      kit.prompt?.(message.replace("%1", variable.name), name, answer, title, variable.type, variable);
    ask(variable.name);
  },

  /** What a variable is called as a cloud variable, or as none. */
  nameFor_({ name, isCloud }: Variable, inCloud: boolean): string {
    if (inCloud === isCloud) return name;
    return inCloud ? cloudName(name) : name.replace(CLOUD_MARK, "");
  },

  getAddedVariables(workspace: Blockly.Workspace, before: readonly Variable[]): Variable[] {
    const known = new Set(before);
    return mapOf(workspace)
      .getAllVariables()
      .filter((variable) => !known.has(variable));
  },

  trimName_(text: string | null | undefined): string {
    return (text ?? "").replace(/[\s\u00a0]+/g, " ").trim();
  },
};

export function installVariables(): void {
  const { Type, register } = Blockly.registry;
  register(Type.VARIABLE_MAP, Blockly.registry.DEFAULT, VariableMap, true);
  register(Type.VARIABLE_MODEL, Blockly.registry.DEFAULT, Variable as never, true);
  Object.assign(Blockly.Workspace.prototype, workspaceMembers);
  Object.assign(kit, { SCALAR_VARIABLE_TYPE, LIST_VARIABLE_TYPE, BROADCAST_MESSAGE_VARIABLE_TYPE });
  kit.Variables = variables;
}
