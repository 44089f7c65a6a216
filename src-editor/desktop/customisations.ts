import { host } from "../host.ts";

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
  }
}
