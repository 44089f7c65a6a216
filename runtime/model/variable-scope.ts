import type { Blocks } from "./blocks.ts";
import { Comment } from "./comment.ts";
import type { RuntimeHost } from "./host.ts";
import { idMap } from "./records.ts";
import type { Sprite } from "./sprite.ts";
import { BROADCAST, LIST, SCALAR, Variable, type VariableType } from "./variable.ts";

/** The variables, lists, messages and comments of a target. Those of the stage are in reach of all. */
export abstract class VariableScope {
  /** Own variables, lists and messages by id, in order of creation. */
  variables: Record<string, Variable> = idMap();
  comments: Record<string, Comment> = idMap();

  abstract readonly runtime: RuntimeHost;
  abstract readonly sprite: Sprite;
  abstract readonly blocks: Blocks;
  abstract isStage: boolean;
  abstract isOriginal: boolean;

  createVariable(id: string | null, name: string, type: VariableType = SCALAR, isCloud = false): Variable {
    const known = id ? this.variables[id] : undefined;
    if (known) return known;
    const variable = new Variable(id, name, type, false);
    this.variables[variable.id] = variable;
    if (isCloud && this.isStage && type === SCALAR) this.runtime.makeCloudVariable(variable);
    return variable;
  }

  /** One that blocks name. They know it by its id, so it gets another one where that of a different target has this. */
  createMissingVariable(id: string | null, name: string, type: VariableType): Variable {
    return this.createVariable(id !== null && this.isTakenElsewhere(id) ? null : id, name, type);
  }

  private isTakenElsewhere(id: string): boolean {
    return this.runtime.targets.some(
      ({ isOriginal, sprite, variables }) => isOriginal && sprite !== this.sprite && id in variables,
    );
  }

  /** Under the same ids. */
  copyVariablesFrom(original: VariableScope): void {
    for (const { id, name, type, value } of Object.values(original.variables)) {
      this.createVariable(id, name, type).value = Array.isArray(value) ? value.slice() : value;
    }
  }

  deleteVariable(id: string): void {
    const variable = this.variables[id];
    if (!variable) return;
    delete this.variables[id];
    this.runtime.variableUses.deleted(variable);
  }

  /** Blocks and monitors that show the variable follow. */
  renameVariable(id: string, name: string): void {
    const variable = this.variables[id];
    if (!variable || variable.name === name) return;
    const oldName = variable.name;
    variable.name = name;
    if (variable.type === BROADCAST) variable.value = name;
    for (const target of this.isStage ? this.runtime.targets : [this]) {
      if (target.isOriginal && target.lookupVariableById(id) === variable) target.blocks.renameVariable(id, name);
    }
    if (variable.type === SCALAR) {
      const holder = this.isStage ? "_stage_" : this.sprite.name;
      for (const target of this.runtime.targets) {
        if (target.isOriginal) target.blocks.renameProperty(holder, oldName, name);
      }
    }
    this.runtime.variableUses.renamed(variable, oldName);
  }

  /** Own ones and the stage's. */
  lookupVariableById(id: string): Variable | undefined {
    return this.variables[id] ?? (this.isStage ? undefined : this.runtime.getTargetForStage()?.variables[id]);
  }

  lookupVariableByNameAndType(name: string, type: VariableType = SCALAR, skipStage = false): Variable | undefined {
    for (const id in this.variables) {
      const variable = this.variables[id]!;
      if (variable.name === name && variable.type === type) return variable;
    }
    if (skipStage || this.isStage) return undefined;
    return this.runtime.getTargetForStage()?.lookupVariableByNameAndType(name, type);
  }

  /** The variable of a field: by id, else by name; a missing one is made here. */
  lookupOrCreateVariable(id: string | null | undefined, name: string, type: VariableType = SCALAR): Variable {
    const known = (id ? this.lookupVariableById(id) : undefined) ?? this.lookupVariableByNameAndType(name, type);
    if (known) return known;
    // A damaged block names none; what it does has no effect.
    if (!id && name === "") return new Variable(null, name, type);
    // Clones share their sprite's scripts, so the variable belongs where the next clone finds it too.
    const variable = this.createMissingVariable(id ?? null, name, type);
    if (!this.isOriginal) this.sprite.clones[0]?.createVariable(variable.id, name, type);
    return variable;
  }

  lookupOrCreateList(id: string | null | undefined, name: string): Variable {
    return this.lookupOrCreateVariable(id, name, LIST);
  }

  /** Messages are told apart without regard to case. */
  lookupBroadcastByInputValue(name: string): Variable | undefined {
    const wanted = name.toLowerCase();
    const { variables } = this.runtime.getTargetForStage() ?? this;
    for (const id in variables) {
      const variable = variables[id]!;
      if (variable.type === BROADCAST && variable.name.toLowerCase() === wanted) return variable;
    }
    return undefined;
  }

  getAllVariableNamesInScopeByType(type: VariableType, skipStage = false): string[] {
    const own = Object.values(this.variables)
      .filter((variable) => variable.type === type)
      .map(({ name }) => name);
    const stage = this.isStage || skipStage ? undefined : this.runtime.getTargetForStage();
    return stage ? own.concat(stage.getAllVariableNamesInScopeByType(type)) : own;
  }

  createComment(
    id: string | null,
    blockId: string | null,
    text: string,
    x: number | null,
    y: number | null,
    width: number,
    height: number,
    minimized: boolean,
  ): Comment {
    const comment = new Comment(id, blockId, text, x, y, width, height, minimized);
    this.comments[comment.id] ??= comment;
    if (blockId) this.blocks.update(blockId, { comment: comment.id });
    return this.comments[comment.id]!;
  }
}
