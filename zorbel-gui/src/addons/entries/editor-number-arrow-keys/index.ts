import { readTypedNumber } from "#runtime/util/digits.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { RateLimiter } from "../../shared/rate-limiter.ts";
import { addNumbers, isPlainNumber, readStep } from "./step-number.ts";

const FORM = '[class*="input_input-form_"]';
const FIELDS = [
  ".blocklyHtmlInput",
  '.mediaRecorderPopup input[type="number"]',
  `[class*="sprite-info_sprite-info_"] ${FORM}[class*="input_input-small_"]`,
  `[class*="paint-editor_editor-container-top_"] ${FORM}[type="number"]`,
].join();

/** Sizes of steps by their names in the settings. */
const sizes: Readonly<Record<string, string>> = { none: "0", hundredth: "0.01", tenth: "0.1", one: "1", ten: "10" };

/** Milliseconds after the last key until the project takes the number, and how many keys it waits at most. */
const REST = 300;
const MOST_KEYS = 6;

const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")!.set!;

async function userscript({ addon: { settings, tab } }: AddonPublicAPI): Promise<void> {
  const { FieldTextInput } = await tab.traps.getBlockly();
  const limiter = new RateLimiter(REST);
  let keys = 0;

  const stepFor = ({ altKey, shiftKey }: KeyboardEvent): string | null => {
    const key = shiftKey ? "shift" : altKey ? "alt" : "regular";
    if (!settings.get("useCustom")) return sizes[settings.get(key)]!;
    return readStep(readTypedNumber(settings.get(`${key}Custom`), document.documentElement.lang));
  };

  const write = (field: HTMLInputElement, text: string) => {
    // The framework keeps its own account of values, and only this way hears of a new one.
    setValue.call(field, text);
    field.dispatchEvent(new Event("input", { bubbles: true }));
    if (!field.matches(FORM)) return;
    keys++;
    limiter.limit(() => {
      keys = 0;
      field.dispatchEvent(new Event("blur", { bubbles: true }));
    });
    if (keys === MOST_KEYS) limiter.abort();
  };

  tab.whileEnabled((signal) =>
    document.body.addEventListener(
      "keydown",
      (event) => {
        const field = event.target as HTMLInputElement;
        if (!/^Arrow(Up|Down)$/.test(event.key) || event.isComposing || !field.matches(FIELDS)) return;
        const isInBlock = field.matches(".blocklyHtmlInput");
        // A block takes 1,5 for 1.5 where people write it so.
        const number = isInBlock ? String(FieldTextInput.edited?.getValue()) : field.value;
        if (!isPlainNumber(number)) return;
        event.preventDefault();
        const step = stepFor(event);
        if (step === null) return;
        const text = addNumbers(number, event.key === "ArrowUp" ? step : `-${step}`);
        if (!isInBlock || FieldTextInput.edited?.accepts(text)) write(field, text);
      },
      { signal },
    ),
  );
}

export const resources: AddonResources = { "userscript.js": userscript };
