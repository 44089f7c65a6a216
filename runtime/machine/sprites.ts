import { successorOf } from "../model/deleted-variables.ts";
import { nameOf } from "../model/moved-variables.ts";
import { giveOwnIds } from "../model/own-ids.ts";
import { editScripts, followInScripts } from "../model/script-keeper.ts";
import type { RotationStyle, Target } from "../model/target.ts";
import { SCALAR, type Variable } from "../model/variable.ts";
import { linkVariables, missingVariables } from "../model/variable-references.ts";
import { variableCreated } from "../model/workspace-events.ts";
import {
  addExtensions,
  discardTarget,
  extensionsOfReturning,
  installMonitor,
  type LoadedSprites,
  loadExtensions,
  noExtensions,
  type ProjectExtensions,
  readSprite,
  saveSprite,
} from "../serialise/index.ts";
import { toBase64 } from "../util/base64.ts";
import { clamp } from "../util/numbers.ts";
import { uniqueName } from "../util/unique-name.ts";
import { MachineBase } from "./base.ts";

/** Menus use these as values of their own. */
export const reservedNames = ["_mouse_", "_stage_", "_edge_", "_myself_", "_random_"];

export type Restore = () => Promise<void>;
export const nothingToRestore: Restore = () => Promise.resolve();

export interface SpriteInfo {
  x?: number;
  y?: number;
  size?: number;
  direction?: number;
  visible?: boolean;
  rotationStyle?: RotationStyle;
  /** The sprite stands exactly there, whatever holds it back otherwise. */
  force?: boolean;
}

/** What the sprite pane does. An id that names no target does nothing. */
export class MachineSprites extends MachineBase {
  private draggedTarget: Target | null = null;

  /**
   * JSON text, a record, or archive bytes; settles when the sprite is in and is the editing target. `rename` may give it
   * another name than the one it comes with.
   */
  async addSprite(input: unknown, rename = (name: string) => name): Promise<void> {
    const isStillOpen = this.rememberProject();
    const { targets, extensions, damage } = await readSprite(input, this.runtime);
    // It was meant for the project that was there before.
    if (!isStillOpen()) return targets.forEach(discardTarget);
    if (damage.length > 0) this.runtime.emit("FILE_DAMAGED", damage, false);
    for (const target of targets) {
      target.sprite.name = rename(target.getName());
      this.makeVariables(() => linkVariables(Object.values(target.blocks._blocks), target));
      // All of them: in a room, somebody else may add the same file at this moment.
      giveOwnIds(target, [target]);
    }
    await this.installTargets(targets, extensions, false);
  }

  /** `make` gives variables that it has made for all sprites. */
  private makeVariables(make: () => Variable[]): void {
    const stage = this.runtime.getTargetForStage();
    if (stage) editScripts(stage.blocks, () => make().map((variable) => variableCreated(variable, stage)));
  }

  /**
   * Every way that adds targets goes through here. With `wholeProject` they take the place of the open project. One that
   * is added becomes the editing target, unless `isShown` is false: then nobody is led away from what is being edited.
   */
  async installTargets(
    targets: Target[],
    extensions: ProjectExtensions,
    wholeProject: boolean,
    isShown = true,
  ): Promise<void> {
    const { runtime } = this;
    if (wholeProject) {
      runtime.dispose();
      targets = [...targets].sort((a, b) => Number(b.isStage) - Number(a.isStage));
    }
    for (const target of targets) {
      if (!wholeProject) {
        target.sprite.name = this.freeSpriteName(target.getName(), target);
        giveOwnIds(target, this.originals());
      }
      runtime.addTarget(target);
      runtime.fireTargetWasCreated(target);
    }
    const shown = wholeProject ? (targets.find((target) => !target.isStage) ?? targets[0]) : targets.at(-1);
    if (shown && isShown) runtime.setEditingTarget(shown);
    if (wholeProject) return;
    addExtensions(runtime, extensions);
    this.emitTargetsUpdate();
    if (isShown) this.refreshWorkspace();
  }

  /** A sprite that somebody else has made. It keeps its ids, and nobody is led away from what is being edited. */
  admitTwin({ targets, extensions }: LoadedSprites): void {
    const { runtime } = this;
    const stage = runtime.getTargetForStage();
    for (const target of targets) {
      // Somebody may have deleted one at the same moment. Everybody makes the same ones, so nobody needs to be told.
      if (stage) followInScripts(stage.blocks, () => missingVariables(target));
      target.sprite.name = this.freeSpriteName(target.getName(), target);
      runtime.addTarget(target);
      // A monitor of it may have come first.
      runtime.monitors.rename("sprite", target.id, target.getName());
      runtime.fireTargetWasCreated(target);
    }
    addExtensions(runtime, extensions);
    this.emitTargetsUpdate();
  }

  /** The name that a sprite gets when it is to have this one. The stage's is free: no block knows the stage by its name. */
  freeSpriteName(name: string, except?: Target): string {
    const sprites = this.originals().filter((target) => !target.isStage && target !== except);
    return uniqueName(name, [...reservedNames, ...sprites.map((target) => target.getName())]);
  }

  /** The copy becomes the editing target. It stands at the given place, or beside the original. */
  async duplicateSprite(id: string, place?: { x: number; y: number }): Promise<void> {
    const original = this.runtime.getTargetById(id);
    if (!original || original.isStage) return;
    const isStillOpen = this.rememberProject();
    await this.settleEdits();
    const copy = await original.duplicate();
    await Promise.all([this.showCostumes(copy), this.openSounds(copy)]);
    if (!isStillOpen()) return discardTarget(copy);
    // Right on top of the original it would look as if nothing had happened.
    const { x, y } = place ?? { x: original.x + 20, y: original.y - 20 };
    copy.setXY(x, y);
    await this.installTargets([copy], noExtensions(), false);
  }

  /** The sprite is gone when the call returns; the result brings it back. */
  deleteSprite(id: string): Restore {
    const { runtime } = this;
    const target = runtime.getTargetById(id)?.sprite.clones[0];
    if (!target || target.isStage) return nothingToRestore;
    runtime.flushWorkspace();
    const originals = this.originals();
    const index = originals.indexOf(target);
    const place = target.getLayerOrder();
    const monitors = [...runtime.getMonitorState().values()].filter((monitor) => monitor.targetId === target.id);
    const wasEdited = runtime.editingTarget === target;
    for (const clone of [...target.sprite.clones].reverse()) runtime.removeTarget(clone);
    runtime.monitors.removeOfTarget(target.id);
    target.sprite.freeSkins();
    if (wasEdited) runtime.setEditingTarget((originals[index + 1] ?? originals[index - 1])!);
    this.emitTargetsUpdate();
    if (wasEdited) this.refreshWorkspace();

    const namesSince = this.watchNames();
    let isBack = false;
    return async () => {
      if (isBack) return;
      isBack = true;
      const isStillOpen = this.rememberProject();
      const { menus, variables } = namesSince();
      for (const [source, names] of menus) target.blocks.replaceNames(source, names);
      for (const [holder, oldName, name] of variables) target.blocks.renameProperty(holder, oldName, name);
      target.sprite.revive(target);
      const extensions = extensionsOfReturning(Object.values(target.blocks._blocks), runtime);
      await loadExtensions(extensions, runtime);
      await Promise.all([this.showCostumes(target), this.openSounds(target)]);
      // Another project may be open by now. In a room, somebody else may have brought it back.
      if (!isStillOpen() || runtime.getTargetById(target.id)) {
        discardTarget(target);
        return;
      }
      const stage = runtime.getTargetForStage()!;
      this.makeVariables(() => missingVariables(target, (variableId) => successorOf(variableId, stage)));
      // Through the one way in, which also finds another name if the old one was taken meanwhile.
      await this.installTargets([target], extensions, false);
      target.goForwardLayers(place - target.getLayerOrder());
      this.moveTarget(this.originals().indexOf(target), index);
      for (const monitor of monitors) {
        installMonitor({ ...monitor.toObject(), spriteName: target.getName() }, runtime);
      }
      this.emitTargetsUpdate();
    };
  }

  /** The result tells later what has become of the names that sprites, backdrops and variables have now. */
  private watchNames() {
    const sprites = this.originals();
    const backdrops = [...(this.runtime.getTargetForStage()?.getCostumes() ?? [])];
    const read = () => ({
      sprites: sprites.map((sprite) => sprite.getName()),
      backdrops: backdrops.map(({ name }) => name),
    });
    const before = read();
    const variables = sprites.flatMap((holder) =>
      Object.values(holder.variables).map((variable) => ({ holder, variable, oldName: variable.name })),
    );
    return () => {
      const now = read();
      return {
        menus: (["sprites", "backdrops"] as const).map(
          (source) => [source, new Map(before[source].map((name, i) => [name, now[source][i]!]))] as const,
        ),
        variables: variables
          .filter(({ oldName, variable: { name, type } }) => type === SCALAR && name !== oldName)
          .map(({ holder, oldName, variable }) => [nameOf(holder), oldName, variable.name] as const),
      };
    };
  }

  /** Menus in blocks that name the sprite follow. */
  renameSprite(id: string, name: string): void {
    const { runtime } = this;
    const target = runtime.getTargetById(id);
    // A name of blanks only would leave nothing to see or to click.
    if (!target || target.isStage || name.trim() === "" || name === target.getName()) return;
    const oldName = target.getName();
    const original = target.sprite.clones[0]!;
    const newName = this.freeSpriteName(name, original);
    target.sprite.name = newName;
    const renamed = this.originals().filter(({ blocks }) => blocks.renameInMenus("sprites", oldName, newName));
    runtime.monitors.rename("sprite", original.id, newName);
    this.emitTargetsUpdate();
    this.showRenamed(renamed);
  }

  /** Menus in the blocks of these have changed. */
  protected showRenamed(targets: readonly Target[] = []): void {
    if (!this.editingTarget || !targets.includes(this.editingTarget)) return;
    this.emit("workspaceUpdate", { xml: this.workspaceXml(), isRenamed: true });
  }

  protected originals(): Target[] {
    return this.runtime.targets.filter((target) => target.isOriginal);
  }

  private moveTarget(from: number, to: number): boolean {
    const originals = this.originals();
    const target = originals[from];
    // The stage stays at the head.
    const place = clamp(to, 1, originals.length - 1);
    if (!target || target.isStage || !Number.isInteger(place) || place === from) return false;
    originals.splice(from, 1);
    originals.splice(place, 0, target);
    this.runtime.targets = [...originals, ...this.runtime.targets.filter((each) => !each.isOriginal)];
    return true;
  }

  /** Positions count originals only, the stage is 0. True when the order changed. */
  reorderTarget(from: number, to: number): boolean {
    const changed = this.moveTarget(from, to);
    if (changed) this.emitTargetsUpdate();
    return changed;
  }

  /** For the dragged sprite between `startDrag` and `stopDrag`, else for the edited one. */
  postSpriteInfo(info: SpriteInfo): void {
    const target = this.draggedTarget ?? this.editingTarget;
    if (!target || target.isStage) return;
    const { x, y, size, direction, visible, rotationStyle, force = false } = info;
    const isNumber = (value: unknown): value is number => typeof value === "number" && Number.isFinite(value);
    if (isNumber(x) || isNumber(y)) {
      target.setXY(isNumber(x) ? x : target.x, isNumber(y) ? y : target.y, force || target.dragging);
    }
    if (isNumber(size)) target.setSize(size);
    if (isNumber(direction)) target.setDirection(direction);
    if (typeof visible === "boolean") target.setVisible(visible);
    if (rotationStyle !== undefined) target.setRotationStyle(rotationStyle);
    const { force: _force, ...changed } = info;
    this.runtime.emit("SPRITE_INFO_CHANGED", target, changed);
    this.emitTargetsUpdate(!this.draggedTarget);
    if (this.draggedTarget) this.runtime.emitProjectChanged("stage");
  }

  /** While dragged, scripts do not move the sprite. */
  startDrag(id: string): void {
    const target = this.runtime.getTargetById(id);
    if (!target || target.isStage) return;
    if (this.draggedTarget) this.draggedTarget.dragging = false;
    this.draggedTarget = target;
    target.dragging = true;
  }

  /** Selects the dropped sprite. */
  stopDrag(id: string): void {
    if (this.draggedTarget) this.draggedTarget.dragging = false;
    this.draggedTarget = null;
    this.setEditingTarget(id);
  }

  getTargetIdForDrawableId(drawableId: number): string | null {
    return this.runtime.targets.find((target) => target.drawableID === drawableId)?.id ?? null;
  }

  async exportSprite(id: string): Promise<Blob>;
  async exportSprite(id: string, kind: "base64"): Promise<string>;
  async exportSprite(id: string, kind?: "base64"): Promise<Blob | string> {
    const target = this.runtime.getTargetById(id);
    if (!target) throw new Error("This sprite does not exist.");
    await this.settleEdits();
    const blob = new Blob(await saveSprite(target, this.runtime), { type: "application/zip" });
    return kind === "base64" ? toBase64(new Uint8Array(await blob.arrayBuffer())) : blob;
  }

  // ---- variables ----

  /** Without a target id the stage is meant. */
  getVariable(targetId: string | null | undefined, variableId: string): Variable | undefined {
    return this.variableHolder(targetId)?.lookupVariableById(variableId);
  }

  setVariableValue(targetId: string | null | undefined, variableId: string, value: unknown): void {
    const { runtime } = this;
    const variable = this.variableHolder(targetId)?.lookupVariableById(variableId);
    if (!variable) return;
    const former = variable.value;
    variable.value = value;
    if (variable.isCloud && variable.type === SCALAR) {
      runtime.ioDevices.cloud.requestUpdateVariable(variable.name, value);
    }
    // Without a running frame loop nobody else tells the stage.
    runtime.monitors.refresh();
    runtime.emit("VALUE_WRITTEN", variable, former);
    runtime.emitProjectChanged("stage");
  }

  private variableHolder(targetId: string | null | undefined): Target | undefined {
    return targetId ? this.runtime.getTargetById(targetId) : this.runtime.getTargetForStage();
  }
}
