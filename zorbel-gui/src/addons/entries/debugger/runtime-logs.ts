import { Target } from "#runtime/model/target.ts";
import { LIST, type Variable } from "#runtime/model/variable.ts";
import { toText } from "#runtime/util/cast.ts";
import type { AddonPublicAPI } from "../../api.ts";
import { afterStep } from "../../shared/after-step.ts";
import type { LogsTab } from "./logs-tab.ts";

/** Longer lists slow a project down, and mostly nobody has meant them to grow. */
const LONGEST_LIST = 200_000;
/** Milliseconds from one look at all lists to the next. */
const INTERVAL = 1000;

/** Cloud variables hold numbers, not letters or symbols. */
function isCloudValue(value: unknown): boolean {
  return typeof value === "number" ? Number.isFinite(value) : /^-?\d+(\.\d+)?$/.test(toText(value));
}

/** Writes down what happens in the running project, as far as the settings want it. */
export function logRuntime({ addon, msg }: AddonPublicAPI, { addLog, clearLogs }: LogsTab): void {
  const { settings, tab } = addon;
  const { runtime } = tab.traps.vm;
  const { cloud } = runtime.ioDevices;
  const activeThread = () => runtime.sequencer.activeThread;

  tab.wrap(runtime, "greenFlag", (next) => {
    if (settings.get("log_clear_greenflag")) clearLogs();
    if (settings.get("log_greenflag")) addLog(msg("log-msg-flag-clicked"), null, "internal");
    next();
  });

  tab.wrap(runtime, "startHats", (next, opcode, fields, target) => {
    if (opcode === "event_whenbroadcastreceived" && settings.get("log_broadcasts")) {
      const broadcast = toText(fields?.BROADCAST_OPTION);
      addLog(msg("log-msg-broadcasted", { broadcast }), activeThread(), "internal");
    }
    return next(opcode, fields, target);
  });

  tab.wrap(Target.prototype, "makeClone", function (next) {
    const sprite = this.getName();
    if (settings.get("log_failed_clone_creation") && !runtime.clonesAvailable()) {
      addLog(msg("log-msg-clone-cap", { sprite }), activeThread(), "internal-warn");
    }
    const clone = next();
    if (clone && settings.get("log_clone_create")) {
      addLog(msg("log-msg-clone-created", { sprite }), activeThread(), "internal");
    }
    return clone;
  });

  tab.wrap(cloud, "requestUpdateVariable", (next, variable, value) => {
    if (settings.get("log_invalid_cloud_data") && !isCloudValue(value)) {
      addLog(msg("log-msg-cloud-value", { variable, value: toText(value) }), activeThread(), "internal-warn");
    }
    next(variable, value);
  });

  const tooLong = new WeakSet<Variable>();
  const lookAtLists = () => {
    if (!settings.get("log_max_list_length")) return;
    for (const target of runtime.targets) {
      for (const variable of Object.values(target.variables)) {
        if (variable.type !== LIST) continue;
        const isTooLong = Array.isArray(variable.value) && variable.value.length > LONGEST_LIST;
        if (isTooLong && !tooLong.has(variable)) {
          const values = { list: variable.name, sprite: target.getName(), most: LONGEST_LIST };
          addLog(msg("log-msg-list-length", values), null, "internal-warn");
          tooLong.add(variable);
        } else if (!isTooLong) tooLong.delete(variable);
      }
    }
  };
  // Lists grow by the fastest of scripts, which nobody may hold up: they are looked at now and then, and at the end.
  runtime.on("PROJECT_RUN_STOP", lookAtLists);
  afterStep(addon, () => runtime.threads.length > 0 && lookAtLists(), INTERVAL);
}
