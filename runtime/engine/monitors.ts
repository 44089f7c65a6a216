import { Record as ImmutableRecord, OrderedMap } from "immutable";
import { catalogEntry, isSpriteReporter } from "../blocks/catalog.ts";
import { Blocks } from "../model/blocks.ts";
import type { Target } from "../model/target.ts";
import type { WorkspaceEvent } from "../model/workspace-events.ts";
import { isPromise } from "../util/is-promise.ts";
import type { BlockArguments } from "./plan.ts";
import type { Runtime } from "./runtime.ts";
import { Thread } from "./thread.ts";

export type MonitorFields = {
  id: string;
  opcode: string;
  params: Record<string, unknown>;
  /** Name of the sprite whose value it shows; null for values of the whole project. */
  spriteName: string | null;
  targetId: string | null;
  value: unknown;
  /** "default", "large", "slider" or "list". */
  mode: string;
  visible: boolean;
  /** Null until the stage has placed it. */
  x: number | null;
  y: number | null;
  width: number;
  height: number;
  sliderMin: number;
  sliderMax: number;
  isDiscrete: boolean;
};

export const MonitorRecord = ImmutableRecord<MonitorFields>({
  id: "",
  opcode: "",
  params: {},
  spriteName: null,
  targetId: null,
  value: null,
  mode: "default",
  visible: true,
  x: null,
  y: null,
  width: 0,
  height: 0,
  sliderMin: 0,
  sliderMax: 100,
  isDiscrete: true,
});

export type Monitor = ReturnType<typeof MonitorRecord>;
/** A plain record or a map; other members are passed over. */
export type MonitorUpdate =
  { [Name in keyof MonitorFields]?: MonitorFields[Name] | null } | { get(name: string): unknown };

const fieldNames = Object.keys(MonitorRecord().toObject()) as (keyof MonitorFields)[];

/** Whoever places monitors reckons with these, and a file may hold anything. */
const measures: ReadonlySet<string> = new Set(["x", "y", "width", "height"]);

const read = (update: MonitorUpdate, name: keyof MonitorFields): unknown =>
  "get" in update && typeof update.get === "function" ? update.get(name) : (update as Partial<MonitorFields>)[name];

/** Truth values are shown as words, and lists as they were in this frame. */
function shown(value: unknown, old: unknown): unknown {
  if (typeof value === "boolean") return String(value);
  if (!Array.isArray(value)) return value;
  const same = Array.isArray(old) && old.length === value.length && value.every((item, i) => item === old[i]);
  return same ? old : value.slice();
}

/** Monitored blocks beside those of sprites whose value changes only by scripts and edits. */
const restingValues = new Set(["data_variable", "data_listcontents", "looks_backdropnumbername", "sensing_answer"]);

/** The values shown on the stage. */
export class Monitors {
  state: OrderedMap<string, Monitor> = OrderedMap();
  private lastSent = this.state;
  private readonly threads = new Map<string, Thread>();

  constructor(private readonly runtime: Runtime) {}

  add(update: MonitorUpdate): void {
    const id = read(update, "id");
    if (typeof id !== "string") return;
    this.state = this.state.set(id, this.merge(MonitorRecord(), update));
  }

  /** Fields that hold nothing keep the old value; false when there is no such monitor. */
  update(update: MonitorUpdate): boolean {
    const id = read(update, "id") as string;
    const monitor = this.state.get(id);
    if (!monitor) return false;
    this.state = this.state.set(id, this.merge(monitor, update));
    return true;
  }

  private merge(monitor: Monitor, update: MonitorUpdate): Monitor {
    return monitor.withMutations((changed) => {
      for (const name of fieldNames) {
        const value = read(update, name);
        if (value === undefined || value === null) continue;
        if (measures.has(name) && !Number.isFinite(value)) continue;
        changed.set(name, value as never);
      }
    });
  }

  remove(id: string): void {
    this.state = this.state.delete(id);
    this.threads.delete(id);
  }

  removeOfTarget(targetId: string): void {
    this.state = this.state.filter((monitor) => monitor.targetId !== targetId);
  }

  clear(): void {
    this.state = OrderedMap();
    this.threads.clear();
  }

  /** Shows or hides the monitor of a reporter; it is made when it is first shown. */
  setVisible(
    opcode: string,
    params: Record<string, unknown>,
    id: string,
    target: Target | null,
    visible: boolean,
  ): void {
    if (this.update({ id, visible })) return;
    if (!visible) return;
    this.add({
      id,
      opcode,
      params,
      targetId: target?.id ?? null,
      spriteName: target && !target.isStage ? target.getName() : null,
      mode: opcode === "data_listcontents" ? "list" : "default",
    });
  }

  /** Follows a renamed sprite, variable or list. */
  rename(source: "sprite" | "variable", id: string, name: string): void {
    this.state = this.state.map((monitor) => {
      if (source === "sprite") return monitor.targetId === id ? monitor.set("spriteName", name) : monitor;
      if (monitor.id !== id) return monitor;
      const [param = "VARIABLE"] = Object.keys(monitor.params);
      return monitor.set("params", { [param]: name });
    });
  }

  /** One shows what changes without scripts and edits, like the time. */
  get areLive(): boolean {
    return this.state.some(({ opcode, visible }) => visible && !restingValues.has(opcode) && !isSpriteReporter(opcode));
  }

  /** Reads the shown values anew and sends the map when it differs from the last one sent. */
  refresh(): void {
    for (const monitor of this.state.values()) {
      if (monitor.visible) this.readValue(monitor);
    }
    if (this.state === this.lastSent) return;
    this.lastSent = this.state;
    this.runtime.emit("MONITORS_UPDATE", this.state);
  }

  private readValue(monitor: Monitor): void {
    const { runtime } = this;
    const { id, opcode } = monitor;
    const target = (monitor.targetId && runtime.getTargetById(monitor.targetId)) || runtime.getTargetForStage();
    if (!target) return;
    if (opcode === "data_variable" || opcode === "data_listcontents") {
      const variable = target.lookupVariableById(id);
      if (!variable) return;
      // It may have got its name while it was on its way from somebody else.
      if (!Object.values(monitor.params).includes(variable.name)) this.rename("variable", id, variable.name);
      this.setValue(id, variable.value);
      return;
    }
    const run = Object.hasOwn(runtime._primitives, opcode) ? runtime._primitives[opcode] : undefined;
    if (!run) return;
    let thread = this.threads.get(id);
    if (thread?.target !== target) {
      if (!this.isReporter(opcode)) return;
      thread = new Thread(runtime, id, target, runtime.monitorBlocks);
      thread.updateMonitor = true;
      this.threads.set(id, thread);
    }
    // The last answer is still on its way.
    if (thread.awaited) return;
    const value = run({ ...monitor.params } as BlockArguments, thread.util);
    if (isPromise(value)) {
      thread.awaited = value;
      const settle = (result?: unknown): void => {
        if (thread.awaited === value) thread.awaited = null;
        if (result !== undefined) this.setValue(id, result);
      };
      value.then(settle, () => settle());
    } else this.setValue(id, value);
  }

  /** A file may name any block. One that does something would do it in every frame, and nobody has started it. */
  private isReporter(opcode: string): boolean {
    const { kind } = catalogEntry(opcode) ?? {};
    if (kind) return kind === "reporter" || kind === "boolean";
    return this.runtime._blockInfo.some(({ blocks }) =>
      blocks.some(({ json }) => json?.type === opcode && json.output),
    );
  }

  private setValue(id: string, value: unknown): void {
    const monitor = this.state.get(id);
    const next = monitor ? shown(value, monitor.value) : value;
    if (monitor && next !== monitor.value) this.state = this.state.set(id, monitor.set("value", next));
  }
}

/** The palette's reporters; ticking one shows its monitor. */
export class MonitorBlocks extends Blocks {
  constructor(private readonly host: Runtime) {
    super(host, true);
  }

  override blocklyListen(event: WorkspaceEvent): void {
    if (event.type !== "change" || event.element !== "checkbox") {
      super.blocklyListen(event);
      return;
    }
    const block = this.getBlock(event.blockId ?? event.id ?? "");
    if (!block) return;
    const visible = Boolean(event.newValue);
    this.update(block.id, { isMonitored: visible });
    const { host } = this;
    const editing = host.getEditingTarget();
    const isVariable = block.opcode === "data_variable" || block.opcode === "data_listcontents";
    const isOwn = isVariable ? Boolean(editing?.variables[block.id]) : isSpriteReporter(block.opcode);
    const target = isOwn && !editing?.isStage ? editing : null;
    const before = host.monitors.state;
    host.monitors.setVisible(block.opcode, this.getMonitorParams(block.id), block.id, target, visible);
    // The palette also follows monitors that scripts show and hide.
    if (host.monitors.state !== before) host.emitProjectChanged();
  }
}
