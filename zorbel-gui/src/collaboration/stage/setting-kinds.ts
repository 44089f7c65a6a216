import { OrderedMap } from "immutable";
import type { Monitor, MonitorFields } from "#runtime/engine/monitors.ts";
import { isRecord } from "#runtime/serialise/stored.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { contextOf } from "../assets/context.ts";
import { isFileName } from "../assets/files.ts";
import { isNumber, isText } from "../fields.ts";
import type { Collaboration } from "../room/room.ts";

/** In their order; names may look like numbers, whose order a record would not keep. */
export type Entries = [name: string, value: unknown][];

/** Something of the project that has entries with names of their own. */
export interface Setting {
  name: string;
  /** Scripts change it as well. */
  isLive?: boolean;
  read(vm: VirtualMachine): Entries;
  /** An entry with what the others need beside it, such as its file. */
  complete?(value: unknown, vm: VirtualMachine): unknown;
  /** Whether an entry belongs to something that somebody else has deleted in the same moment. */
  isLost?(value: unknown, vm: VirtualMachine): boolean;
  /** Calls back whenever it may have changed. */
  watch(vm: VirtualMachine, changed: () => void): void;
  /**
   * Gets entries from outside ready; the result puts them in place. Null stands for one that is gone. An order tells how all
   * of them follow each other.
   */
  prepare(entries: Entries, collaboration: Collaboration, order?: string[]): Promise<() => void>;
}

// JSON knows no infinity, which stands for no limit to the clones.
const withoutInfinity = (value: unknown) => (value === Number.POSITIVE_INFINITY ? "Infinity" : value);
const withInfinity = (value: unknown) => (value === "Infinity" ? Number.POSITIVE_INFINITY : value);

/** The settings that a project can keep, but for turbo mode: that belongs to running it. */
export const options: Setting = {
  name: "options",
  read({ runtime }) {
    const { turbo: _turbo, runtimeOptions, ...others } = runtime._generateAllProjectOptions();
    return Object.entries({ ...others, ...runtimeOptions }).map(([name, value]) => [name, withoutInfinity(value)]);
  },
  watch(vm, changed) {
    vm.runtime.listen({
      FRAMERATE_CHANGED: changed,
      OPSPERFRAME_CHANGED: changed,
      INTERPOLATION_CHANGED: changed,
      RUNTIME_OPTIONS_CHANGED: changed,
      STAGE_SIZE_CHANGED: changed,
      PROJECT_CHANGED: changed,
    });
  },
  async prepare(entries, { vm }) {
    const given = Object.fromEntries(entries.map(([name, value]) => [name, withInfinity(value)]));
    return () => vm.runtime.applyOptions({ ...given, runtimeOptions: given });
  },
};

const modes = ["default", "large", "slider", "list"];

const readMonitor = (monitor: Monitor) => {
  const { opcode, params, targetId, mode, visible, x, y, width, height, sliderMin, sliderMax, isDiscrete } = monitor;
  return { opcode, params, targetId, mode, visible, x, y, width, height, sliderMin, sliderMax, isDiscrete };
};

/** A monitor that came from outside, so far as its values are any. */
function checkMonitor(given: Record<string, unknown>, vm: VirtualMachine): Partial<MonitorFields> {
  const { mode, opcode, params, targetId } = given;
  const fields: Record<string, unknown> = {};
  for (const name of ["x", "y", "width", "height", "sliderMin", "sliderMax"]) {
    if (isNumber(given[name])) fields[name] = given[name];
  }
  for (const name of ["visible", "isDiscrete"]) if (typeof given[name] === "boolean") fields[name] = given[name];
  if (modes.includes(mode as string)) fields.mode = mode;
  if (isText(opcode)) fields.opcode = opcode;
  if (isRecord(params)) fields.params = params;
  if (typeof targetId === "string") {
    // The sprite may be on its way; then its name comes with it.
    const target = vm.runtime.getTargetById(targetId);
    Object.assign(fields, { targetId, spriteName: !target || target.isStage ? null : target.getName() });
  }
  return fields;
}

/** The values shown on the stage: which, how and where. */
export const monitors: Setting = {
  name: "monitors",
  isLive: true,
  read: ({ runtime }) => [...runtime.monitors.state.values()].map((monitor) => [monitor.id, readMonitor(monitor)]),
  isLost: (value, { runtime }) =>
    isRecord(value) && typeof value.targetId === "string" && !runtime.getTargetById(value.targetId),
  watch: (vm, changed) => vm.runtime.on("PROJECT_CHANGED", changed),
  async prepare(entries, { vm }, order) {
    return () => {
      const { monitors } = vm.runtime;
      for (const [id, given] of entries) {
        if (!isRecord(given)) monitors.remove(id);
        else {
          const monitor = { ...checkMonitor(given, vm), id };
          if (!monitors.update(monitor) && monitor.opcode) monitors.add(monitor);
        }
      }
      if (order) {
        const { state } = monitors;
        monitors.state = OrderedMap(order.flatMap((id) => (state.has(id) ? [[id, state.get(id)!] as const] : [])));
      }
      monitors.refresh();
    };
  },
};

/** The fonts of the project with their files. Names that differ in capitals alone mean the same font. */
export const fonts: Setting = {
  name: "fonts",
  read: ({ runtime }) =>
    runtime.fontManager.getStoredFonts().map(({ name, fallback, asset }) => {
      return [name.toLowerCase(), { name, fallback, md5ext: asset ? `${asset.assetId}.${asset.dataFormat}` : null }];
    }),
  complete(value, { runtime }) {
    const { name } = value as { name: string };
    const font = runtime.fontManager.getStoredFonts().find((each) => each.name === name);
    return { ...(value as object), data: font?.asset?.data ?? null };
  },
  watch: ({ runtime }, changed) => runtime.fontManager.on("change", changed),
  async prepare(entries, collaboration, order) {
    const { fontManager } = collaboration.vm.runtime;
    const { files } = contextOf(collaboration);
    const changed = await Promise.all(
      entries.map(async ([key, given]) => {
        if (!isRecord(given)) return [key, null] as const;
        const { data, name, fallback, md5ext } = given;
        const asset = isFileName(md5ext) ? await files.find(md5ext, data) : null;
        // Without its file it would count as a font of the computer.
        const isThere = !md5ext || asset;
        return [key, isThere ? { name: String(name), fallback: String(fallback ?? ""), asset } : null] as const;
      }),
    );
    return () => {
      const all = new Map(fontManager.getStoredFonts().map((font) => [font.name.toLowerCase(), { ...font }]));
      for (const [key, font] of changed) {
        if (font) all.set(key, { ...font, system: !font.asset });
        else all.delete(key);
      }
      const keys = order ?? [...all.keys()];
      fontManager.replaceFonts(keys.flatMap((key) => all.get(key) ?? []));
    };
  },
};
