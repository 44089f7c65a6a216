/*
 * Shows one controller at a time, with a row for each button and a picture for each pair of axes,
 * and lets the user change their mappings. generateEditor fills the page and hooks into the
 * library's frames; from then on update() marks what is pressed, using two maps that updateContent
 * fills. Edits go straight into the mapping arrays of the library's GamepadData and are announced
 * by events. hide() unhooks the frames and empties the content, and generateEditor can be called
 * again later.
 */
import { type GamepadData, type GamepadLib, gamepadKey } from "#runtime/stage/gamepad/gamepad-lib.ts";
import { emptyMapping, type Mapping } from "#runtime/stage/gamepad/mappings.ts";
import { element } from "#runtime/util/element.ts";
import type { Translate } from "../../api.ts";
import { createAxisMapping } from "./axis-mapping.ts";
import { createButtonMapping } from "./key-input.ts";

/** Pixels from the middle of a stick's picture to its edge. */
const RADIUS = 75;

/**
 * Shows what the buttons and sticks of a controller do, live, and changes what they are for. Sends "mapping-changed", and
 * "gamepad-changed" when another controller is shown or the list of them has changed.
 */
export class GamepadEditor extends EventTarget {
  /**
   * The value is the controller's key in gamepadLib.gamepads, and "" if there are no options.
   */
  private readonly selector = element("select", "gamepadlib-selector");
  private readonly content = element("div", "gamepadlib-content");
  readonly root = element("div", "gamepadlib-root", this.selector, this.content);
  private readonly buttonIdToElement = new Map<number, HTMLElement>();
  /**
   * Holds even indexes only, as a dot stands for the axis at its index and the next one.
   */
  private readonly axisIdToElement = new Map<number, HTMLElement>();
  private hidden = false;

  constructor(
    private readonly gamepadLib: GamepadLib,
    private readonly msg: Translate,
  ) {
    super();
    this.selector.ariaLabel = msg("settings");
    this.selector.addEventListener("change", () => {
      this.updateContent();
      this.dispatchEvent(new Event("gamepad-changed"));
    });
    // These listeners also work while the editor is hidden: the list stays current, and
    // updateContent stops before it builds rows.
    for (const type of ["gamepadconnected", "gamepaddisconnected"]) {
      gamepadLib.addEventListener(type, () => {
        this.updateAllContent();
        this.dispatchEvent(new Event("gamepad-changed"));
      });
    }
  }

  private get selected(): GamepadData | undefined {
    return this.gamepadLib.gamepads.get(this.selector.value);
  }

  hasControllerSelected(): boolean {
    return this.selector.value !== "";
  }

  /** Shows it as things are now. */
  generateEditor(): HTMLElement {
    // This must come before updateAllContent, which would otherwise leave the content empty.
    this.hidden = false;
    // onFrame holds a single function, so this replaces one that was there, and hide() sets it to
    // null.
    this.gamepadLib.onFrame = (gamepads) => this.update(gamepads);
    this.updateAllContent();
    return this.root;
  }

  hide(): void {
    this.hidden = true;
    this.gamepadLib.onFrame = null;
    this.updateContent();
  }

  focus(): void {
    if (this.hasControllerSelected()) this.selector.focus();
  }

  updateAllContent(): void {
    // The list goes first because the content depends on the selector's value.
    this.updateDropdown();
    this.updateContent();
    this.focus();
  }

  private updateDropdown(): void {
    const keys = [...this.gamepadLib.gamepads.keys()];
    this.selector.replaceChildren(...keys.map((key) => new Option(key, key)));
    this.selector.hidden = keys.length === 0;
  }

  private updateContent(): void {
    const { content, msg, selected } = this;
    // Both maps are emptied together with the content, so update() does not write to rows that are
    // gone.
    this.buttonIdToElement.clear();
    this.axisIdToElement.clear();
    content.replaceChildren();
    if (this.hidden) return;
    if (!this.hasControllerSelected()) content.append(msg("no-controllers"));
    else if (!selected) content.append(msg("controller-lost", { name: this.selector.value }));
    else {
      const { axesMappings, buttonMappings } = selected;
      // Sticks need pairs, so three axes become four. The added mapping goes into the controller's
      // own array and is exported too.
      if (axesMappings.length % 2) axesMappings.push(emptyMapping());
      const buttons = buttonMappings.map((_, index) => this.createButton(buttonMappings, index));
      // With four axes this makes sticks at 0 and 2; the empty arrays for 1 and 3 vanish in
      // flatMap.
      const sticks = axesMappings.flatMap((_, index) => (index % 2 ? [] : this.createStick(axesMappings, index)));
      content.append(
        element("div", "gamepadlib-content-buttons", ...buttons),
        element("div", "gamepadlib-content-axes", ...sticks),
      );
    }
  }

  /**
   * An arrow function keeps "this" when it is handed on as onChange.
   */
  private readonly changed = (): void => {
    this.dispatchEvent(new Event("mapping-changed"));
  };

  private createButton(mappings: Mapping[], index: number): HTMLElement {
    const input = createButtonMapping({ mappings, index, msg: this.msg, onChange: this.changed });
    input.id = `gamepadlib-button-${index}`;
    const label = element("label", "gamepadlib-mapping-label", this.msg("button-n", { n: index }));
    // The label refers to the field by id, so the id must be unique in the page.
    label.htmlFor = input.id;
    const options = element("div", "gamepadlib-mapping-options", input);
    options.tabIndex = -1;
    const row = element("div", "gamepadlib-mapping", label, options);
    row.dataset.id = String(index);
    this.buttonIdToElement.set(index, row);
    return row;
  }

  private createStick(mappings: Mapping[], index: number): HTMLElement {
    const { overlay, selector } = createAxisMapping({ mappings, index, msg: this.msg, onChange: this.changed });
    const label = element("label", "", this.msg("axes-a-b", { a: index, b: index + 1 }));
    label.htmlFor = selector.id;
    const dot = element("div", "gamepadlib-axis-dot");
    this.axisIdToElement.set(index, dot);
    return element("div", "gamepadlib-axis", label, element("div", "gamepadlib-axis-circle", overlay, dot), selector);
  }

  /** Shows what is pressed and pushed. */
  private update(gamepads: readonly (Gamepad | null)[]): void {
    // Slots without a controller are null and are skipped. The key must be made by the same
    // function that the library's list uses.
    const gamepad = gamepads.find((each) => each && gamepadKey(each) === this.selector.value);
    if (!gamepad) return;
    for (const [index, row] of this.buttonIdToElement) {
      const value = String(gamepad.buttons[index]?.value ?? 0);
      // This runs on every frame, so the attribute is written only when the value differs, which
      // spares the browser needless style work.
      if (row.dataset.value !== value) row.dataset.value = value;
    }
    for (const [index, dot] of this.axisIdToElement) {
      // An axis added to fill a pair may not exist on the device, so a missing value counts as 0,
      // the middle.
      const [x = 0, y = 0] = gamepad.axes.slice(index, index + 2);
      // A push of 0.5 to the right moves the dot 37.5 pixels, and -1 on the vertical axis moves it
      // 75 up, to the edge.
      dot.style.transform = `translate(${x * RADIUS}px, ${y * RADIUS}px)`;
    }
  }

  /** What a project stores of the controller that is shown, or null. */
  export(): { axes: object[]; buttons: object[] } | null {
    // The result holds copies, so setting fields to undefined for a button leaves the live mapping
    // as it is. JSON.stringify drops such fields from the stored text.
    const { selected } = this;
    if (!selected) return null;
    return {
      axes: selected.axesMappings.map((mapping) => ({ ...mapping })),
      // A button is pressed in one direction only.
      buttons: selected.buttonMappings.map((mapping) => ({ ...mapping, deadZone: undefined, low: undefined })),
    };
  }
}
