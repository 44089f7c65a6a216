/*
 * Keeps monitors and cloud data in step when a variable is deleted, brought back, moved or
 * renamed. A deletion sets the variable's monitor aside under the variable object itself, so only
 * a restore with that same object finds it again. Restoring and moving share one helper that ties
 * the monitor to a target.
 */
import type { VariableUsesLike } from "../model/host.ts";
import type { Target } from "../model/target.ts";
import type { Variable } from "../model/variable.ts";
import type { Monitor } from "./monitors.ts";
import type { Runtime } from "./runtime.ts";

/** Lets the monitors and the cloud follow what becomes of variables. */
export class VariableUses implements VariableUsesLike {
  /** How deleted variables were shown on the stage. */
  private readonly formerMonitors = new WeakMap<Variable, Monitor>();

  constructor(private readonly runtime: Runtime) {}

  /**
   * The monitor is looked up first, because the removal by id follows.
   */
  deleted(variable: Variable): void {
    const monitor = this.runtime.monitors.state.get(variable.id);
    if (monitor) this.formerMonitors.set(variable, monitor);
    this.runtime.monitors.remove(variable.id);
    if (variable.isCloud) this.leaveCloud(variable);
  }

  restored(former: Variable, target: Target): void {
    const monitor = this.formerMonitors.get(former);
    if (monitor && !this.runtime.monitors.state.has(former.id)) this.giveMonitor(monitor, target);
  }

  moved(variable: Variable, target: Target, isCloud: boolean): void {
    const monitor = this.runtime.monitors.state.get(variable.id);
    if (monitor) this.giveMonitor(monitor, target);
    if (isCloud === variable.isCloud) return;
    // Cleared before either branch, so `leaveCloud` asks for remaining cloud data when this
    // variable has already lost its mark.
    variable.isCloud = false;
    if (isCloud) this.runtime.makeCloudVariable(variable);
    else this.leaveCloud(variable);
  }

  renamed(variable: Variable, oldName: string): void {
    this.runtime.monitors.rename("variable", variable.id, variable.name);
    if (variable.isCloud) this.runtime.ioDevices.cloud.requestRenameVariable(oldName, variable.name);
  }

  /**
   * For the stage both fields become null; everything else is copied from the given monitor.
   */
  private giveMonitor(monitor: Monitor, target: Target): void {
    const [targetId, spriteName] = target.isStage ? [null, null] : [target.id, target.getName()];
    this.runtime.monitors.add({ ...monitor.toObject(), targetId, spriteName });
  }

  private leaveCloud({ name }: Variable): void {
    this.runtime.ioDevices.cloud.requestDeleteVariable(name);
    if (!this.runtime.hasCloudData()) this.runtime.emit("HAS_CLOUD_DATA_UPDATE", false);
  }
}
