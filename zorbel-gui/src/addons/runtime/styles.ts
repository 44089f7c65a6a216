import type { AddonResources, SharedStyle, Userstyle as UserstyleText } from "../api.ts";
import type { AddonManifest, AddonResourceEntry } from "../manifest.ts";

const container = document.createElement("div");
container.className = "addons-styles";
container.style.display = "none";
document.body.append(container);

const precedenceOf = (element: Element) => Number(element.getAttribute("data-precedence")) || 0;

/** A style sheet, in the page while one of the add-ons that have it wants it. */
class Userstyle {
  private element: HTMLStyleElement | null = null;
  private precedence = 0;
  private readonly dependents: { addonId: string; condition: () => boolean }[] = [];
  private enabled: string[] = [];

  constructor(private css: string) {}

  addDependent(addonId: string, precedence: number, condition: () => boolean): void {
    this.dependents.push({ addonId, condition });
    if (precedence > this.precedence) {
      this.precedence = precedence;
      this.element?.setAttribute("data-precedence", String(precedence));
    }
    this.update();
  }

  update(): void {
    const wanting = this.dependents.filter(({ condition }) => condition()).map(({ addonId }) => addonId);
    const enabled = [...new Set(wanting)];
    if (enabled.join() === this.enabled.join()) return;
    this.enabled = enabled;
    if (!enabled.length) {
      this.element?.remove();
      return;
    }
    this.element ??= this.createElement();
    this.element.setAttribute("data-addons", enabled.join());
    const following = [...container.children].find(
      (other) => other !== this.element && precedenceOf(other) >= this.precedence,
    );
    // Placed anew, a sheet is read anew, and the whole page with it.
    if (this.element.parentNode && this.element.nextElementSibling === (following ?? null)) return;
    container.insertBefore(this.element, following ?? null);
  }

  private createElement(): HTMLStyleElement {
    const element = document.createElement("style");
    element.className = "zorbel-addons-style";
    element.setAttribute("data-precedence", String(this.precedence));
    element.textContent = this.css;
    this.css = "";
    return element;
  }
}

const styles = new Map<SharedStyle[0], Userstyle>();

/** The sheet with this id; the first text given for it counts. */
export function getUserstyle([id, css]: SharedStyle): Userstyle {
  let style = styles.get(id);
  if (!style) styles.set(id, (style = new Userstyle(css)));
  return style;
}

/** Puts the add-on's sheets into the page, each for as long as it is wanted. */
export function addUserstyles(
  addonId: string,
  { styleOrder = 0, userstyles = [] }: AddonManifest,
  resources: AddonResources,
  isWanted: (entry: AddonResourceEntry) => boolean,
): void {
  for (const [i, entry] of userstyles.entries()) {
    const style = resources[entry.url] as UserstyleText;
    const sheets = typeof style === "string" ? [[`${addonId}/${entry.url}`, style] as const] : style;
    for (const sheet of sheets) getUserstyle(sheet).addDependent(addonId, 100 * styleOrder + i, () => isWanted(entry));
  }
}

/** Asks all conditions again. */
export function updateAllUserstyles(): void {
  for (const style of styles.values()) style.update();
}
