/*
 * Keeps one HTML view for each visible monitor in step with the runtime. `MonitorLayer` hears
 * `MONITORS_UPDATE`, drops the views of monitors that are gone or hidden, builds views where
 * needed, places them and passes each monitor to its view. Values go the other way through
 * `vm.setVariableValue`, when a slider is moved or a list row is edited. A control that has the
 * focus is left alone by updates, so they do not disturb the user's input.
 */
import type { Monitor, Monitors } from "../engine/monitors.ts";
import type { VirtualMachine } from "../vm.ts";
import { element } from "./element.ts";

/**
 * In pixels. Row positions, the height of the whole list and the first visible row all derive from
 * this, so rows drawn at another height would overlap or leave gaps.
 */
const ROW_HEIGHT = 24;

const labels: Readonly<Record<string, string>> = {
  motion_direction: "direction",
  motion_xposition: "x position",
  motion_yposition: "y position",
  looks_size: "size",
  sound_volume: "volume",
  sensing_answer: "answer",
  sensing_loudness: "loudness",
  sensing_timer: "timer",
  sensing_username: "username",
};

/**
 * The first text that is found wins, and the part of the opcode before the underscore is the last
 * resort. Without a label from the vm, `looks_backdropnumbername` with `NUMBER_NAME` set to `name`
 * gives "backdrop name".
 */
function labelOf({ opcode, params, spriteName }: Monitor, vm: VirtualMachine): string {
  const { CURRENTMENU, LIST, NUMBER_NAME, VARIABLE } = params;
  const [kind, reporter] = opcode.split("_");
  const text =
    VARIABLE ??
    LIST ??
    vm.getLabelForOpcode(opcode)?.label ??
    labels[opcode] ??
    (NUMBER_NAME && `${reporter!.startsWith("backdrop") ? "backdrop" : "costume"} ${NUMBER_NAME}`) ??
    (CURRENTMENU && String(CURRENTMENU).toLowerCase()) ??
    kind;
  return spriteName ? `${spriteName}: ${text}` : String(text);
}

/**
 * Numbers are rounded to six decimals and lose their trailing zeros, so 0.1 + 0.2 shows as 0.3.
 * Null and undefined show as nothing.
 */
const shown = (value: unknown): string =>
  typeof value === "number" ? String(Number(value.toFixed(6))) : String(value ?? "");

/** What one monitor shows. It is built once; only its value changes. */
interface View {
  root: HTMLElement;
  update(monitor: Monitor): void;
}

function valueView(monitor: Monitor, vm: VirtualMachine): View {
  const value = element("div", "sc-monitor-value-color sc-monitor-value");
  const root = element("div", `sc-monitor-root sc-monitor-${monitor.mode}`);
  if (monitor.mode === "large") root.append(value);
  else root.append(element("div", "sc-monitor-row", element("div", "sc-monitor-label", labelOf(monitor, vm)), value));
  // Made for every mode but put on the page only for sliders, so `update` can set its value
  // without asking for the mode.
  const slider = element("input", "sc-monitor-slider");
  if (monitor.mode === "slider") {
    // Limits and step come before the first value, because a range input forces its value to fit
    // them.
    Object.assign(slider, { type: "range", min: monitor.sliderMin, max: monitor.sliderMax });
    slider.step = monitor.isDiscrete ? "1" : "0.01";
    slider.oninput = () => vm.setVariableValue(monitor.targetId, monitor.id, slider.valueAsNumber);
    // Keys go on to the project.
    slider.onpointerup = () => slider.blur();
    root.append(slider);
  }
  return {
    root,
    update(next) {
      value.textContent = shown(next.value);
      // While the user drags, the slider has the focus and keeps its own position.
      if (document.activeElement !== slider) slider.value = String(next.value);
    },
  };
}

/** A list draws only the rows that are in view. */
class ListView implements View {
  readonly root: HTMLElement;
  private items: readonly unknown[] = [];
  private readonly scroller = element("div", "sc-monitor-list-scroller");
  private readonly rows = element("div", "sc-monitor-list-rows");
  private readonly footer = element("div", "sc-monitor-list-footer");

  constructor(
    private monitor: Monitor,
    private readonly vm: VirtualMachine,
    private readonly isEditable: boolean,
  ) {
    this.scroller.append(this.rows);
    this.scroller.onscroll = () => this.draw();
    const header = element("div", "sc-monitor-list-header", labelOf(monitor, vm));
    this.root = element("div", "sc-monitor-root sc-monitor-list", header, this.scroller, this.footer);
    this.root.style.width = `${monitor.width || 100}px`;
    this.root.style.height = `${monitor.height || 200}px`;
  }

  update(monitor: Monitor): void {
    this.monitor = monitor;
    this.items = Array.isArray(monitor.value) ? monitor.value : [];
    this.footer.textContent = `length ${this.items.length}`;
    // Gives the scroll bar the range of the full list, though only a few rows exist.
    this.rows.style.height = `${this.items.length * ROW_HEIGHT}px`;
    // Drawing replaces all rows, which would throw away the input that someone is typing in.
    if (!this.rows.contains(document.activeElement)) this.draw();
  }

  private draw(): void {
    // Scrolled by 60 pixels in a view 200 high, `first` is 2 and `count` is 9 + 1, so rows 2 to 11
    // are drawn. The additional row covers the one that is cut off at the top. A height of 0, as
    // before layout, falls back to the monitor's own.
    const first = Math.floor(this.scroller.scrollTop / ROW_HEIGHT);
    const count = Math.ceil((this.scroller.clientHeight || this.monitor.height || 200) / ROW_HEIGHT) + 1;
    const visible = this.items.slice(first, first + count);
    this.rows.replaceChildren(...visible.map((item, i) => this.row(first + i, item)));
  }

  private row(index: number, item: unknown): HTMLElement {
    const value = element("div", "sc-monitor-row-value-outer", shown(item));
    const row = element(
      "div",
      "sc-monitor-list-row",
      element("span", "sc-monitor-row-index", String(index + 1)),
      value,
    );
    row.style.top = `${index * ROW_HEIGHT}px`;
    if (this.isEditable) value.onclick = () => this.edit(value, index);
    return row;
  }

  private edit(value: HTMLElement, index: number): void {
    const input = element("input", "sc-monitor-row-input");
    input.value = value.textContent ?? "";
    value.classList.add("sc-monitor-row-value-editing");
    value.replaceChildren(input);
    // Leaving the field is what saves the text; Enter only takes the focus away and so ends up
    // here too. `with` makes a copy, so the array that came with the monitor is not changed.
    input.onblur = () => {
      const items = this.items.with(Math.min(index, this.items.length - 1), input.value);
      this.vm.setVariableValue(this.monitor.targetId, this.monitor.id, items);
    };
    input.onkeydown = ({ key }) => {
      if (key === "Enter") input.blur();
    };
    input.focus();
  }
}

/** The values that the project shows on its stage. */
export class MonitorLayer {
  readonly root = element("div", "sc-monitors");
  private readonly views = new Map<string, View & { key: string }>();

  constructor(
    private readonly vm: VirtualMachine,
    private readonly hasEditableLists: () => boolean,
  ) {
    vm.runtime.on("MONITORS_UPDATE", (monitors) => this.update(monitors));
  }

  private update(monitors: Monitors["state"]): void {
    for (const [id, { root }] of this.views) {
      if (monitors.get(id)?.visible) continue;
      root.remove();
      this.views.delete(id);
    }
    let nextY = 5;
    for (const monitor of monitors.values()) {
      if (!monitor.visible) continue;
      const { id, mode, sliderMax, sliderMin, x, y } = monitor;
      // Mode and slider limits are fixed when a view is built, so a change in one of them calls
      // for another view.
      const key = [mode, sliderMin, sliderMax].join();
      let view = this.views.get(id);
      if (view?.key !== key) {
        view?.root.remove();
        const made =
          mode === "list" ? new ListView(monitor, this.vm, this.hasEditableLists()) : valueView(monitor, this.vm);
        // The call goes through `made` because `update` of a `ListView` needs its `this`; copying
        // the method alone would lose it.
        view = { key, root: made.root, update: (next) => made.update(next) };
        made.root.dataset.opcode = monitor.opcode;
        this.views.set(id, view);
        this.root.append(made.root);
      }
      // Those that nobody has placed stand below one another.
      const top = y ?? nextY;
      Object.assign(view.root.style, { left: `${x ?? 5}px`, top: `${top}px` });
      // Counted anew on each update: if the first such monitor is 20 pixels high at 5, the next
      // one stands at 30.
      if (y === null) nextY = top + view.root.offsetHeight + 5;
      view.update(monitor);
    }
  }
}
