/*
 * Builds the monitors that show a single value: a bare readout in large mode, otherwise a label
 * with a readout, and a slider below in slider mode. Values come in through show. Dragging the
 * slider writes straight to the variable, and the readout waits for the next show.
 */
import type { Monitor } from "../../engine/monitors.ts";
import { sliderStep } from "../../stage/monitors/slider-range.ts";
import { showValue } from "../../stage/monitors/values.ts";
import { element } from "../../util/element.ts";
import type { VirtualMachine } from "../../vm.ts";
import { labelOf } from "./labels.ts";

/** What one monitor shows. It is built once; only its value changes. */
export interface View {
  readonly root: HTMLElement;
  show(value: unknown): void;
}

function slider({ id, isDiscrete, sliderMax, sliderMin, targetId }: Monitor, vm: VirtualMachine): HTMLInputElement {
  const range = { min: Number(sliderMin), max: Number(sliderMax), isDiscrete };
  const input = element("input", "sc-monitor-range");
  Object.assign(input, { type: "range", min: range.min, max: range.max, step: sliderStep(range) });
  input.oninput = () => vm.setVariableValue(targetId, id, input.valueAsNumber);
  // Keys go on to the project.
  input.onpointerup = () => input.blur();
  return input;
}

export function valueView(monitor: Monitor, vm: VirtualMachine): View {
  const readout = element("div", "sc-monitor-value-color sc-monitor-value");
  if (monitor.mode === "large") {
    const root = element("div", "sc-monitor-root sc-monitor-large", readout);
    return { root, show: (value) => (readout.textContent = showValue(value)) };
  }
  const label = element("div", "sc-monitor-label", labelOf(monitor, vm));
  const root = element("div", "sc-monitor-root sc-monitor-default", element("div", "sc-monitor-row", label, readout));
  const range = monitor.mode === "slider" ? slider(monitor, vm) : null;
  if (range) root.append(range);
  return {
    root,
    show(value) {
      readout.textContent = showValue(value);
      // Text that is no number counts as 0, and the browser then clamps to the range: "abc" on 10
      // to 20 puts the slider at 10. Setting the value by code fires no input event, so nothing is
      // written back.
      if (range) range.value = String(Number(value) || 0);
    },
  };
}
