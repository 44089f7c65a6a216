import { type Mapping, prepareMapping } from "#runtime/stage/gamepad/mappings.ts";
import { element } from "#runtime/util/element.ts";
import type { Translate } from "../../api.ts";
import { keyToString, toMappedKey } from "./key-names.ts";

interface KeyInputOptions {
  /** The mapping at `index` is replaced. */
  mappings: Mapping[];
  index: number;
  field?: "high" | "low";
  /** Whether a click maps the mouse button. */
  takesClicks?: boolean;
  msg: Translate;
  onChange(): void;
}

/** Such a press only begins a letter or a shortcut, so these count when they come up. */
const modifiers = ["Shift", "Control"];
const passedOver = ["Alt", "AltGraph"];

/** A field that shows the key or mouse button of a mapping, and takes the next one that is pressed in it. */
export function createButtonMapping(options: KeyInputOptions): HTMLInputElement {
  const { mappings, index, field = "high", takesClicks = true, msg, onChange } = options;
  const input = element("input", "gamepadlib-keyinput");
  Object.assign(input, { readOnly: true, title: msg("keyinput-title") });

  const show = () => {
    const mapping = mappings[index]!;
    const key = mapping.type === "key" ? mapping[field] : null;
    input.dataset.empty = String(mapping.type === "key" && !key);
    if (mapping.type === "key") input.value = key ? keyToString(String(key), msg) : msg("key-none");
    else if (mapping.type !== "mousedown") input.value = `??? ${mapping.type}`;
    else input.value = msg("key-click") + (mapping.button ? ` (${mapping.button})` : "");
  };

  let isCapturing = false;
  const captureKey = (event: KeyboardEvent) => {
    const { key, repeat, target } = event;
    if (target !== input) return;
    event.preventDefault();
    event.stopPropagation();
    // The key with which it began may still be down.
    if (!repeat && !modifiers.includes(key) && !passedOver.includes(key)) takeKey(key);
  };
  const start = () => {
    isCapturing = true;
    // Before the page, where some keys do something wherever they are pressed.
    window.addEventListener("keydown", captureKey, true);
    input.focus();
    input.dataset.acceptingInput = "true";
    input.dataset.empty = "false";
    input.value = "...";
  };
  const end = () => {
    if (!isCapturing) return;
    isCapturing = false;
    window.removeEventListener("keydown", captureKey, true);
    input.dataset.acceptingInput = "false";
    show();
  };
  /** The focus stays near by, so that Tab need not begin at the top. */
  const leave = () => {
    end();
    input.parentElement?.focus({ preventScroll: true });
  };
  const commit = (mapping: Mapping) => {
    mappings[index] = prepareMapping(mapping);
    leave();
    onChange();
  };
  const takeKey = (key: string) => {
    const old = mappings[index]!;
    if (key === "Escape") commit(old);
    else {
      const rest = old.type === "key" ? old : { high: null, low: null, deadZone: old.deadZone };
      commit({ ...rest, type: "key", [field]: toMappedKey(key) });
    }
  };

  input.addEventListener("keydown", (event) => {
    if (event.key === "Enter") {
      event.preventDefault();
      start();
    } else if (event.key === "Escape") {
      // It is taken for the end of a capture that was over already.
      event.stopPropagation();
    }
  });
  input.addEventListener("keyup", ({ key }) => isCapturing && modifiers.includes(key) && takeKey(key));
  input.addEventListener("mouseup", (event) => {
    // Some mice have a button that leads to the last page.
    event.preventDefault();
    const { button } = event;
    if (!isCapturing) start();
    else if (takesClicks) commit({ type: "mousedown", button, deadZone: mappings[index]!.deadZone });
    else leave();
  });
  // The middle button would begin to scroll.
  input.addEventListener("mousedown", (event) => event.button === 1 && event.preventDefault());
  input.addEventListener("contextmenu", (event) => event.preventDefault());
  input.addEventListener("blur", end);
  show();
  return input;
}
