import type { VirtualMachine } from "#runtime/vm.ts";
import { host } from "../host.ts";

/** In milliseconds; a project that nobody uses rests later. */
const WAKE_TIME = 1000;

/** The user's own script and style sheet from the data folder. */
export async function injectCustomisations(): Promise<void> {
  const { script, style } = await host.getCustomisations();
  if (style) {
    const element = document.createElement("style");
    element.textContent = style;
    document.body.append(element);
  }
  if (script) {
    const element = document.createElement("script");
    element.textContent = script;
    document.body.append(element);
    // It may change the project at any time without a word, so that one never rests.
    setInterval(() => (globalThis as { vm?: VirtualMachine }).vm?.runtime.frameLoop.wake(), WAKE_TIME);
  }
}
