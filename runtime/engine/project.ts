import type { ChangeOrigin, RuntimeEvents } from "../events.ts";
import type { ExtensionManager } from "../extensions/manager.ts";
import type { FontManager } from "../fonts/font-manager.ts";
import type { Blocks } from "../model/blocks.ts";
import type { Comment } from "../model/comment.ts";
import type {
  AddonBlock,
  AudioEngineLike,
  BitmapAdapterLike,
  RendererLike,
  RuntimeHost,
  StorageLike,
  VariableUsesLike,
} from "../model/host.ts";
import type { ScriptKeeper } from "../model/script-keeper.ts";
import type { Target } from "../model/target.ts";
import type { Variable, VariableType } from "../model/variable.ts";
import {
  type CompilerOptions,
  initialCompilerOptions,
  initialOptions,
  type ProjectOptions,
  type RuntimeOptions,
} from "../options.ts";
import { findOptionsComment, readStoredOptions, storeOptions } from "../serialise/stored-options.ts";
import { Emitter } from "../util/emitter.ts";
import { CoordinateGrid } from "./coordinate-grid.ts";

export const LARGEST_STAGE = 4096;

/** The open project with its settings, and what is attached from outside. */
export abstract class ProjectState extends Emitter<RuntimeEvents> implements RuntimeHost {
  storage: StorageLike | null = null;
  renderer: RendererLike | null = null;
  audioEngine: AudioEngineLike | null = null;
  v2BitmapAdapter: BitmapAdapterLike | null = null;
  // Set by the `VirtualMachine`, which puts the parts together.
  fontManager!: FontManager;
  extensionManager!: ExtensionManager;
  /** Free for extensions; saved with the project. */
  extensionStorage: Record<string, unknown> = {};

  stageWidth = initialOptions.width;
  stageHeight = initialOptions.height;
  turboMode = initialOptions.turbo;
  runtimeOptions = initialOptions.runtimeOptions;
  compilerOptions = initialCompilerOptions;
  /** The project's title, where the editor has set one. */
  metadata: { name?: string; [more: string]: unknown } = {};

  finishedAssetRequests = 0;
  totalAssetRequests = 0;

  editingTarget: Target | null = null;
  scriptKeeper: ScriptKeeper | null = null;
  /** Clones that exist now. */
  _cloneCounter = 0;
  /** Sprites and clones from back to front. */
  drawOrder: Target[] = [];
  private allTargets: Target[] = [];
  private readonly targetsById = new Map<string, Target>();
  private readonly addonBlocks = new Map<string, AddonBlock>();
  readonly coordinateGrid = new CoordinateGrid(this);

  /** Stage first, clones included. May be replaced as a whole. */
  get targets(): Target[] {
    return this.allTargets;
  }

  set targets(targets: Target[]) {
    this.allTargets = targets;
    this.targetsById.clear();
    const sprites = new Set(targets.filter((target) => !target.isStage));
    const known = this.drawOrder.filter((target) => sprites.delete(target));
    this.drawOrder = [...known, ...sprites];
  }

  getTargetById(id: string): Target | undefined {
    const known = this.targetsById.get(id);
    // Ids are plain fields and the list is open to others, so what was found once is checked.
    if (known?.id === id && known.sprite.clones.includes(known)) return known;
    const target = this.allTargets.find((each) => each.id === id);
    if (target) this.targetsById.set(id, target);
    else this.targetsById.delete(id);
    return target;
  }

  getTargetForStage(): Target | undefined {
    const first = this.allTargets[0];
    return first?.isStage ? first : this.allTargets.find((target) => target.isStage);
  }

  /** The original of that name. */
  getSpriteTargetByName(name: string): Target | undefined {
    return this.allTargets.find((target) => target.isOriginal && !target.isStage && target.getName() === name);
  }

  getEditingTarget(): Target | null {
    return this.editingTarget;
  }

  setEditingTarget(target: Target | null): void {
    if (this.editingTarget === target) return;
    this.editingTarget = target;
    this.emit("TOOLBOX_EXTENSIONS_NEED_UPDATE");
  }

  /** The target joins the list, in front of all others. */
  addTarget(target: Target): void {
    this.allTargets.push(target);
    if (!target.isStage) this.drawOrder.push(target);
    target.initDrawable();
  }

  /** The target leaves; its drawable and sounds are freed. */
  removeTarget(target: Target): void {
    const index = this.allTargets.indexOf(target);
    if (index < 0) return;
    this.allTargets.splice(index, 1);
    const place = this.drawOrder.indexOf(target);
    if (place >= 0) this.drawOrder.splice(place, 1);
    this.targetsById.delete(target.id);
    target.dispose();
    this.fireTargetWasRemoved(target);
  }

  /** All at once: one after another, each would be looked for among all others. */
  protected removeClones(): void {
    // The renderer finds the front-most at the end of its list.
    const clones = this.drawOrder.filter((target) => !target.isOriginal).reverse();
    const sprites = new Set(clones.map(({ sprite }) => sprite));
    for (const list of [this.allTargets, this.drawOrder, ...[...sprites].map((sprite) => sprite.clones)]) {
      const originals = list.filter((target) => target.isOriginal);
      list.splice(0, list.length, ...originals);
    }
    for (const clone of clones) {
      this.targetsById.delete(clone.id);
      clone.dispose();
      this.fireTargetWasRemoved(clone);
    }
  }

  clonesAvailable(_original?: Target): boolean {
    return this._cloneCounter < this.runtimeOptions.maxClones;
  }

  changeCloneCounter(by: number): void {
    this._cloneCounter += by;
  }

  getAllVarNamesOfType(type: VariableType): string[] {
    return this.allTargets
      .filter((target) => target.isOriginal)
      .flatMap((target) => target.getAllVariableNamesInScopeByType(type, true));
  }

  emitProjectChanged(origin: ChangeOrigin = "editor"): void {
    this.emit("PROJECT_CHANGED", origin);
  }

  resetProgress(): void {
    this.finishedAssetRequests = 0;
    this.totalAssetRequests = 0;
  }

  // ---- settings ----

  /** Merged into the present ones. */
  setRuntimeOptions(options: Partial<RuntimeOptions>): void {
    this.runtimeOptions = { ...this.runtimeOptions, ...options };
    this.updateRendererOptions();
    this.emit("RUNTIME_OPTIONS_CHANGED", this.runtimeOptions);
  }

  protected updateRendererOptions(): void {
    this.renderer?.setOffscreenTouching(!this.runtimeOptions.fencing);
    this.renderer?.setOffscreenDrawableCulling(this.runtimeOptions.offscreenDrawableCulling);
  }

  /** In force for scripts that start afterwards. */
  setCompilerOptions(options: Partial<CompilerOptions>): void {
    this.compilerOptions = { ...this.compilerOptions, ...options };
    for (const target of this.allTargets) if (target.isOriginal) target.blocks.resetCache();
    this.emit("COMPILER_OPTIONS_CHANGED", this.compilerOptions);
  }

  setTurboMode(flag: boolean): void {
    this.turboMode = Boolean(flag);
    this.emit(this.turboMode ? "TURBO_MODE_ON" : "TURBO_MODE_OFF");
  }

  /** Whole numbers up to 4096. What is no number or below 1, as an emptied field is, keeps the old value. */
  setStageSize(width: number, height: number): void {
    const side = (value: number, old: number): number =>
      Number.isFinite(value) && value >= 1 ? Math.min(Math.round(value), LARGEST_STAGE) : old;
    this.stageWidth = side(width, this.stageWidth);
    this.stageHeight = side(height, this.stageHeight);
    this.updateStageBounds();
    this.emit("STAGE_SIZE_CHANGED", this.stageWidth, this.stageHeight);
  }

  protected updateStageBounds(): void {
    const x = this.stageWidth / 2;
    const y = this.stageHeight / 2;
    this.renderer?.setStageBounds(-x, x, -y, y);
    this.v2BitmapAdapter?.setStageSize?.(this.stageWidth, this.stageHeight);
  }

  /** The settings that a project can keep. */
  abstract _generateAllProjectOptions(): ProjectOptions;
  protected abstract applyFrameOptions(options: ProjectOptions): void;

  findProjectOptionsComment(): Comment | null {
    return findOptionsComment(this.getTargetForStage()) ?? null;
  }

  /** Writes the present settings into the stage's comment, so that they are saved with the project. */
  storeProjectOptions(): void {
    const stage = this.getTargetForStage();
    if (!stage) return;
    storeOptions(stage, this._generateAllProjectOptions());
    this.emitProjectChanged();
  }

  /** Takes over the settings that the project keeps. */
  applyStoredOptions(): void {
    const options = readStoredOptions(this.getTargetForStage());
    if (options) this.applyOptions(options);
  }

  /** The settings of a project go with it. */
  protected resetOptions(): void {
    this.applyOptions(initialOptions);
  }

  /** They may come from a file or from somebody else, so each counts only when it has the right kind. */
  applyOptions(options: ProjectOptions): void {
    this.applyFrameOptions(options);
    if (typeof options.turbo === "boolean") this.setTurboMode(options.turbo);
    if (typeof options.hq === "boolean") this.renderer?.setUseHighQualityRender(options.hq);
    const { runtimeOptions } = options;
    if (typeof runtimeOptions === "object" && runtimeOptions !== null) {
      const known = Object.entries(this.runtimeOptions).flatMap(([name, old]) =>
        typeof runtimeOptions[name] === typeof old ? [[name, runtimeOptions[name]]] : [],
      );
      this.setRuntimeOptions(Object.fromEntries(known));
    }
    if (options.width !== undefined || options.height !== undefined) {
      this.setStageSize(Number(options.width ?? this.stageWidth), Number(options.height ?? this.stageHeight));
    }
  }

  // ---- renderer ----

  /** Another renderer knows nothing of what the last one had; the targets' drawables are made by the caller. */
  takeRenderer(renderer: RendererLike): void {
    this.renderer = renderer;
    this.updateStageBounds();
    this.updateRendererOptions();
    this.coordinateGrid.drawAnew();
  }

  // ---- add-on blocks ----

  /** Kept by code for the life of the page. */
  addAddonBlock(block: AddonBlock): void {
    this.addonBlocks.set(block.procedureCode, block);
    for (const target of this.allTargets) if (target.isOriginal) target.blocks.resetCache();
  }

  getAddonBlock(procedureCode: string): AddonBlock | undefined {
    return this.addonBlocks.get(procedureCode);
  }

  abstract requestRedraw(): void;
  abstract requestTargetsUpdate(target: Target): void;
  abstract fireTargetWasCreated(target: Target, original?: Target): void;
  abstract fireTargetWasRemoved(target: Target): void;
  abstract duplicateTarget(target: Target): Promise<Target>;
  abstract makeCloudVariable(variable: Variable): void;
  abstract readonly variableUses: VariableUsesLike;
  abstract clickScript(blockId: string, blocks: Blocks): void;
  abstract stopDeletedScripts(blocks: Blocks, deleted: readonly string[]): void;
}
