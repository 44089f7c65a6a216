/*
 * Keeps the views of visible monitors in step with the runtime and touches only those whose
 * monitor has changed. On `MONITORS_UPDATE`, hidden monitors lose their views; a changed one
 * either gets its new value shown in the view it has or is built again. A monitor without
 * coordinates is given an open place, which is also reported to the runtime.
 */
import type { Monitor, Monitors } from "../../engine/monitors.ts";
import { findOpenPlace, rectAt } from "../../stage/monitors/placing.ts";
import { element } from "../../util/element.ts";
import type { VirtualMachine } from "../../vm.ts";
import { ListView } from "./list-view.ts";
import { type View, valueView } from "./value-view.ts";

interface Shown {
  view: View;
  monitor: Monitor;
}

/** What a view is made of. When it changes, another view takes its place. */
const makeOf = ({ height, isDiscrete, mode, sliderMax, sliderMin, width }: Monitor): string =>
  [mode, sliderMin, sliderMax, isDiscrete, width, height].join();

/** The values that the project shows on its stage. */
export class MonitorLayer {
  readonly root = element("div", "sc-monitors");
  private readonly shown = new Map<string, Shown>();

  constructor(
    private readonly vm: VirtualMachine,
    private readonly hasEditableLists: () => boolean,
  ) {
    vm.runtime.on("MONITORS_UPDATE", (monitors) => this.update(monitors));
  }

  private update(monitors: Monitors["state"]): void {
    for (const id of this.shown.keys()) if (!monitors.get(id)?.visible) this.remove(id);
    for (const monitor of monitors.values()) {
      const before = this.shown.get(monitor.id);
      // Compares objects, not their contents, so a monitor that was altered in place would not be
      // drawn again.
      if (!monitor.visible || monitor === before?.monitor) continue;
      if (before && makeOf(before.monitor) === makeOf(monitor)) {
        before.monitor = monitor;
        before.view.show(monitor.value);
        this.place(before);
      } else {
        // Does nothing for a monitor that has no view yet, so new and rebuilt ones share this
        // path.
        this.remove(monitor.id);
        this.add(monitor);
      }
    }
  }

  private remove(id: string): void {
    this.shown.get(id)?.view.root.remove();
    this.shown.delete(id);
  }

  private add(monitor: Monitor): void {
    const { vm } = this;
    const view = monitor.mode === "list" ? new ListView(monitor, vm, this.hasEditableLists()) : valueView(monitor, vm);
    view.root.dataset.opcode = monitor.opcode;
    this.root.append(view.root);
    // The view has to be on the page and show its value before `findPlace` measures it, since its
    // size depends on both.
    view.show(monitor.value);
    const shown = { view, monitor };
    if (monitor.x === null || monitor.y === null) this.findPlace(shown);
    this.place(shown);
    // Comes last, so that `findPlace` does not count the new view among the taken places.
    this.shown.set(monitor.id, shown);
  }

  private place({ monitor: { x, y }, view: { root } }: Shown): void {
    // Leaves the position alone that `findPlace` has set.
    if (x === null || y === null) return;
    root.style.left = `${x}px`;
    root.style.top = `${y}px`;
  }

  /** Monitors that only scripts have shown stand where the editor would put them, and stay there. */
  private findPlace({ monitor: { id }, view }: Shown): void {
    const { offsetHeight, offsetWidth } = view.root;
    // Measured on the page instead of read from the monitors, whose coordinates may still be null.
    const taken = [...this.shown.values()].map(({ view: { root } }) =>
      rectAt(root.offsetLeft, root.offsetTop, root.offsetWidth, root.offsetHeight),
    );
    const { stageHeight: height, stageWidth: width } = this.vm.runtime;
    const { x, y } = findOpenPlace(taken, offsetWidth, offsetHeight, { width, height }).upperStart;
    Object.assign(view.root.style, { left: `${x}px`, top: `${y}px` });
    this.vm.runtime.requestUpdateMonitor({ id, x, y });
  }
}
