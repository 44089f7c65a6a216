import minus from "lucide-static/icons/minus.svg?raw";
import plus from "lucide-static/icons/plus.svg?raw";
import settings from "lucide-static/icons/settings.svg?raw";
import { paintHooks } from "#paint-editor/hooks.ts";
import { element } from "#runtime/util/element.ts";
import { greyIcon } from "#widgets/icons/index.ts";
import type { SharedStyle } from "../api.ts";
import type { AddonTab } from "../tab/tab.ts";
import style from "./paint-controls.css?inline";

/** Goes before the sheet of each add-on that has such controls. */
export const paintControlsStyle: SharedStyle = ["paint-controls", style];

interface Choice<Value> {
  value: Value;
  label: string;
  /** Of a line drawing. Without one the label itself is shown. */
  icon?: string;
}

interface NumberRow {
  kind: "number";
  label: string;
  min: number;
  max: number;
  /** Each digit counts while it is typed, and an empty field as zero. */
  isLive?: boolean;
  get(): number;
  set(value: number): void;
}

/** What the panel of settings shows, from the top. The values are read again after every change. */
export type PanelRow =
  | { kind: "title"; label: string }
  | { kind: "separator" }
  | NumberRow
  | { kind: "choice"; label: string; choices: Choice<any>[]; get(): unknown; set(value: any): void };

interface Options {
  /** The classes of all elements begin with it: "za-paint-snap". */
  name: string;
  /** Among the add-ons beside the zoom buttons. */
  order: number;
  icon: string;
  toggleTitle: string;
  settingsTitle: string;
  rows: PanelRow[];
  isOn(): boolean;
  toggle(): void;
  onClose?(): void;
}

/** Of the editor's popovers. */
const TIP = { width: 14, height: 7 };
/** Between the panel and the edges of the window. */
const MARGIN = 4;
const LIFT = 22;

/**
 * Two buttons beside the paint editor's zoom: one switches the add-on's help on and off, the other opens its settings. They
 * come back whenever the paint editor is made anew.
 */
export class PaintControls {
  private readonly group: HTMLElement;
  private readonly toggle: HTMLButtonElement;
  private readonly opener: HTMLButtonElement;
  private readonly panel: HTMLElement;
  private readonly body: HTMLElement;
  private readonly tip: SVGSVGElement;
  private readonly rows: (() => void)[] = [];
  private closing: AbortController | null = null;
  private isStyled = false;

  constructor(
    private readonly tab: AddonTab,
    private readonly options: Options,
  ) {
    const { icon, settingsTitle, toggleTitle } = options;
    this.toggle = this.makeButton(toggleTitle, icon, () => this.change(() => options.toggle()));
    this.opener = this.makeButton(settingsTitle, settings, () => (this.isOpen ? this.close() : this.open()));
    this.body = this.make("div", "settings-body", ...options.rows.map((row) => this.makeRow(row)));
    this.tip = makeTip(options.name);
    this.panel = this.make("div", "settings", this.body);
    this.panel.append(this.tip);
    Object.assign(this.panel, { popover: "manual", role: "group", ariaLabel: settingsTitle });
    this.group = this.make("div", "group", this.toggle, this.opener, this.panel);
    tab.displayNoneWhileDisabled(this.group, { display: "flex" });
    tab.whileEnabled(() => () => this.close());
    this.show();
    paintHooks.closed.on(options.name, () => {
      this.close();
      this.group.remove();
    });
    this.place();
  }

  private get isOpen(): boolean {
    return this.closing !== null;
  }

  /** Shows what holds now. Changes made by the controls themselves are shown already. */
  show(): void {
    mark(this.toggle, this.options.isOn());
    mark(this.opener, this.isOpen);
    for (const showRow of this.rows) showRow();
  }

  private change(act: () => void): void {
    act();
    this.show();
  }

  private make<Tag extends keyof HTMLElementTagNameMap>(tag: Tag, part: string, ...content: (Node | string)[]) {
    return element(tag, `za-paint-controls-${part} ${this.options.name}-${part}`, ...content);
  }

  private makeButton(label: string, icon: string | undefined, onClick: () => void): HTMLButtonElement {
    const button = this.make("button", "button");
    if (icon) {
      const image = this.make("img", "image");
      Object.assign(image, { alt: "", draggable: false, src: greyIcon(icon) });
      button.append(image);
      Object.assign(button, { title: label, ariaLabel: label });
    } else button.append(label);
    button.type = "button";
    button.addEventListener("click", onClick);
    return button;
  }

  private makeRow(row: PanelRow): HTMLElement {
    if (row.kind === "separator") return this.make("div", "settings-separator");
    if (row.kind === "title") return this.make("div", "settings-section-title", row.label);
    const control = this.make(
      "div",
      "group",
      ...(row.kind === "number" ? this.makeStepper(row) : this.makeChoices(row)),
    );
    Object.assign(control, { role: "group", ariaLabel: row.label });
    return this.make("div", "settings-line", this.make("span", "settings-label", row.label), control);
  }

  private makeStepper({ isLive, label, min, max, get, set }: NumberRow): HTMLElement[] {
    const input = this.make("input", "settings-input");
    Object.assign(input, { type: "number", step: "1", min, max, ariaLabel: label });
    const clamp = (value: number) => Math.min(max, Math.max(min, Math.round(value)));
    input.addEventListener("change", () =>
      this.change(() => {
        if (!Number.isNaN(input.valueAsNumber)) set(clamp(input.valueAsNumber));
      }),
    );
    if (isLive) {
      input.addEventListener("input", () => {
        set(clamp(input.valueAsNumber || 0));
        mark(this.toggle, this.options.isOn());
      });
    }
    const step = (by: number) => () =>
      this.change(() => {
        const value = get();
        // One beyond the ends, from the add-on's settings, stays until it is changed towards them.
        if (by < 0 ? value > min : value < max) set(clamp(value + by));
      });
    const field = this.make("span", "button", input);
    this.rows.push(() => {
      input.value = String(get());
    });
    return [this.makeButton("−", minus, step(-1)), field, this.makeButton("+", plus, step(1))];
  }

  private makeChoices({ choices, get, set }: PanelRow & { kind: "choice" }): HTMLElement[] {
    return choices.map(({ icon, label, value }) => {
      const button = this.makeButton(label, icon, () => this.change(() => set(value)));
      button.firstElementChild?.toggleAttribute("data-shrink", true);
      this.rows.push(() => mark(button, get() === value));
      return button;
    });
  }

  private open(): void {
    this.closing = new AbortController();
    const { signal } = this.closing;
    const close = () => this.close();
    const isOutside = ({ target }: Event) => !this.group.contains(target as Node);
    document.addEventListener("pointerdown", (event) => isOutside(event) && close(), { capture: true, signal });
    document.addEventListener("focusin", (event) => isOutside(event) && close(), { signal });
    const handleKey = (event: KeyboardEvent) => {
      if (event.key !== "Escape") return;
      event.stopPropagation();
      close();
    };
    document.addEventListener("keydown", handleKey, { capture: true, signal });
    window.addEventListener("resize", close, { signal });
    this.show();
    this.panel.showPopover();
    this.lay();
  }

  /** Above its button, and wholly in the window: what is too high for it scrolls. */
  private lay(): void {
    const { left, top, width } = this.opener.getBoundingClientRect();
    const { clientWidth, clientHeight } = document.documentElement;
    const center = left + width / 2;
    this.body.style.maxHeight = `${top - LIFT - MARGIN}px`;
    const { offsetWidth } = this.panel;
    const start = Math.max(MARGIN, Math.min(center - offsetWidth / 2, clientWidth - MARGIN - offsetWidth));
    Object.assign(this.panel.style, { bottom: `${clientHeight - top + LIFT}px`, left: `${start}px` });
    this.tip.style.left = `${center - start - TIP.width / 2}px`;
  }

  close(): void {
    if (!this.closing) return;
    this.closing.abort();
    this.closing = null;
    if (this.panel.isConnected) this.panel.hidePopover();
    this.change(() => this.options.onClose?.());
  }

  /** Where it waits, nothing may refer to the zoom buttons of before: they would keep the whole closed paint editor. */
  private place(): void {
    void this.tab.waitForElement('div[class^="paint-editor_zoom-controls"]', { markAsSeen: true }).then((zoom) => {
      if (!this.isStyled) this.dressLike(zoom.firstElementChild!);
      this.isStyled = true;
      this.tab.appendToSharedSpace({
        space: "paintEditorZoomControls",
        element: this.group,
        order: this.options.order,
      });
      this.place();
    });
  }

  /** Gives all controls the look of the zoom buttons. */
  private dressLike(group: Element): void {
    const button = group.firstElementChild!;
    const looks = { group, button, image: button.firstElementChild! };
    for (const [part, { classList }] of Object.entries(looks)) {
      const name = `${this.options.name}-${part}`;
      for (const own of [this.group, ...this.group.getElementsByClassName(name)]) {
        if (own.classList.contains(name)) own.classList.add(...classList);
      }
    }
  }
}

function mark(button: HTMLElement, isOn: boolean): void {
  button.dataset.enabled = String(isOn);
  button.ariaPressed = String(isOn);
}

function makeTip(name: string): SVGSVGElement {
  const holder = document.createElement("div");
  holder.innerHTML = `<svg class="za-paint-controls-settings-tip ${name}-settings-tip" aria-hidden="true"
    width="${TIP.width}" height="${TIP.height}"><polygon class="za-paint-controls-settings-polygon
    ${name}-settings-polygon" points="0,0 7,7, 14,0"/></svg>`;
  return holder.firstElementChild as SVGSVGElement;
}
