import type { Costume } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import { contextOf } from "../assets/context.ts";
import { originalsOf } from "../assets/items.ts";
import { OwnValues } from "../edits/own-values.ts";
import type { TargetState } from "../messages.ts";
import type { Collaboration } from "../room/room.ts";
import { type Pose, type PoseField, poseFields, poseOf } from "./poses.ts";
import { readLayers } from "./target-state.ts";

/** Sprites are told to the others no more often than this, in milliseconds: about 30 times a second. */
const PAUSE = 33;

interface Change {
  byScripts: boolean;
  /** What the user has set in the sprite pane or by dragging. */
  byHand: Set<PoseField>;
}

/** Tells the room how the sprites of this window stand and what they wear, whoever moves them. */
export class OwnPoses {
  /** Scripts run in this window. */
  isRunning: boolean;
  readonly #known = new WeakMap<Target, Partial<Pose> & { costume?: Costume }>();
  readonly #changed = new Map<Target, Change>();
  readonly #own: OwnValues;
  #layers: string[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;
  #lastTime = 0;

  constructor(private readonly collaboration: Collaboration) {
    const { runtime } = collaboration.vm;
    this.#own = new OwnValues(collaboration);
    collaboration.edits.localWork.push({ flush: () => this.#changed.size > 0 && this.#tell() });
    this.isRunning = runtime.threads.some((thread) => !thread.updateMonitor);
    runtime.on("PROJECT_RUN_START", () => {
      this.isRunning = true;
    });
    runtime.on("PROJECT_RUN_STOP", () => {
      this.isRunning = false;
    });
    this.#rememberAll();
    collaboration.events.on("room-created", () => this.#rememberAll());
    runtime.on("PROJECT_LOADED", () => this.#rememberAll());
    runtime.on("targetWasCreated", (target) => {
      if (!target.isOriginal) return;
      this.#remember(target);
      // Whoever makes a sprite, it begins in front of all others.
      if (!target.isStage) this.#layers = [...this.#layers, target.id];
    });
    runtime.on("targetWasRemoved", ({ id }) => {
      this.#layers = this.#layers.filter((other) => other !== id);
    });
    runtime.on("TARGET_VISUAL_CHANGE", (target) => {
      if (target.isOriginal) this.#note(target);
    });
    runtime.on("SPRITE_INFO_CHANGED", (target, changed) => {
      // The others have no clones, and the sprite itself has not moved.
      if (target.isOriginal) this.#note(target, Object.keys(changed) as PoseField[]);
    });
  }

  #note(target: Target, byHand: PoseField[] = []): void {
    const { edits, room } = this.collaboration;
    const change = this.#changed.get(target);
    if (edits.isApplying) {
      // The others know this. What the user has changed at the same time is still to be told.
      if (!change) this.#remember(target);
      if (this.#changed.size === 0) this.#layers = readLayers(this.collaboration.vm);
      return;
    }
    if (!room.isMember) return;
    this.#changed.set(target, {
      byScripts: this.isRunning && (change?.byScripts ?? true),
      byHand: new Set([...(change?.byHand ?? []), ...byHand]),
    });
    // Never at once: a script may be in the middle of a move.
    this.#timer ??= setTimeout(() => this.#tell(), Math.max(0, this.#lastTime + PAUSE - performance.now()));
  }

  /** The others get all that is here now with the project. */
  #rememberAll(): void {
    const { vm } = this.collaboration;
    for (const target of originalsOf(vm)) this.#remember(target);
    this.#layers = readLayers(vm);
  }

  #remember(target: Target): void {
    this.#known.set(target, { ...poseOf(target), costume: target.getCurrentCostume() });
  }

  #tell(): void {
    const { known } = contextOf(this.collaboration);
    // A sprite or costume is told of before anything about it.
    if (known.isTelling) return;
    known.tell(true);
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#lastTime = performance.now();
    const timestamp = Date.now();
    const { edits, vm } = this.collaboration;
    const there = new Set(originalsOf(vm));
    const changes = [...this.#changed].filter(([target]) => there.has(target));
    this.#changed.clear();
    const updates: TargetState[] = [];
    const moved: Target[] = [];
    for (const [target, { byHand, byScripts }] of changes) {
      const known = this.#known.get(target) ?? {};
      const pose = poseOf(target);
      const isNew = (field: PoseField) => !target.isStage && known[field] !== pose[field];
      const set = [...byHand].filter(isNew);
      if (set.length > 0) {
        const changedProps = Object.fromEntries(set.map((field) => [field, pose[field]]));
        const name = { targetName: target.getName(), targetId: target.id };
        edits.publish("sprite-info-changed", { ...name, changedProps, timestamp });
        this.#noteOwn(target, set);
      }
      if (poseFields.some((field) => isNew(field) && !byHand.has(field))) {
        updates.push({ targetId: target.id, ...pose, ...(byScripts && { byScripts }) });
        moved.push(target);
      }
      this.#tellCostume(target, known.costume, byScripts);
      this.#remember(target);
    }
    const layers = readLayers(this.collaboration.vm);
    const hasNewLayers = this.#layers.filter((id) => layers.includes(id)).some((id, i) => id !== layers[i]);
    this.#layers = layers;
    if (updates.length === 0 && !hasNewLayers) return;
    edits.publish("targets-update", { updates, ...(hasNewLayers && { layers }), timestamp });
    for (const target of moved) this.#noteOwn(target, poseFields);
  }

  #tellCostume(target: Target, known: Costume | undefined, byScripts: boolean): void {
    const costume = target.getCurrentCostume();
    if (!costume || costume === known) return;
    const { id: targetId, currentCostume, isStage } = target;
    const { name, md5ext: md5 } = costume;
    const worn = { targetId, currentCostume, name, md5, ...(byScripts && { byScripts }) };
    if (isStage) this.collaboration.edits.publish("stage-costume-change", { ...worn, isStage });
    else this.collaboration.edits.publish("costume-change", { ...worn, isStage });
    this.#noteOwn(target, ["costume"]);
  }

  /** Tells what a target wears, also those who should know. */
  tellCostume(target: Target): void {
    this.#known.set(target, { ...this.#known.get(target), costume: undefined });
    this.#note(target);
  }

  #noteOwn({ id }: Target, fields: readonly (PoseField | "costume")[]): void {
    for (const field of fields) this.#own.note(`${id} ${field}`);
  }

  /** The host will have this user's own value after the one that comes in now. */
  holds({ id }: Target, field: PoseField | "costume"): boolean {
    return this.#own.holds(`${id} ${field}`);
  }
}
