/*
 * Carries a theme over to the page, where style sheets read it as custom properties of the root
 * element. The order matters: the window's colour is looked up among properties written just
 * before, and the recolouring callbacks run last, when the new colours are in place.
 */
import type { Shades } from "#block-kit/colours.ts";
import { AddonHooks } from "../addon-hooks.ts";
import { Theme } from "./theme.ts";

const CATEGORIES = [
  "motion",
  "looks",
  "sounds",
  "control",
  "event",
  "sensing",
  "pen",
  "operators",
  "data",
  "data_lists",
  "more",
  "addons",
] as const;

/**
 * Reuses the page's element if there is one, so that repeated calls do not pile up more of them.
 */
function themeColourElement(): HTMLMetaElement {
  const existing = document.head.querySelector<HTMLMetaElement>('meta[name="theme-color"]');
  if (existing) return existing;
  const element = document.createElement("meta");
  element.name = "theme-color";
  document.head.append(element);
  return element;
}

/** Writes a theme into the page: custom properties of the root, the window's colour and the colour of icons. */
export function applyGuiColors(theme: Theme): void {
  const { style } = document.documentElement;
  const set = (name: string, value: string) => style.setProperty(`--${name}`, value);

  // These come from the light theme whatever theme is applied, so a `-default` property does not
  // follow the user's accent.
  for (const [key, value] of Object.entries(Theme.light.getGuiColors())) set(`${key}-default`, value);
  const gui = theme.getGuiColors();
  for (const [key, value] of Object.entries(gui)) set(key, value);

  const blocks = theme.getBlockColors();
  set("editorTheme3-blockText", blocks.text);
  set("editorTheme3-inputColor", blocks.textField);
  set("editorTheme3-inputColor-text", blocks.textFieldText);
  // What such blocks are filled with could not be read on the interface.
  const isLost = theme.blocks === (theme.isDark() ? "dark" : "high-contrast");
  for (const category of CATEGORIES) {
    const { primary, secondary, tertiary, quaternary }: Shades = blocks[category];
    set(`editorTheme3-${category}-primary`, primary);
    set(`editorTheme3-${category}-secondary`, secondary);
    set(`editorTheme3-${category}-tertiary`, tertiary);
    set(`editorTheme3-${category}-field-background`, quaternary);
    // Dark blocks on a dark interface, for example, name motion in #4C97FF instead of the fill
    // #0F1E33.
    set(`editorTheme3-${category}-text`, isLost ? tertiary : primary);
  }

  // The browser does not resolve references here.
  const bar = gui["menu-bar-background"];
  // Only a plain `var(--name)` is looked up; any other value is passed on as it stands.
  const reference = /^var\((--[\w-]+)\)$/.exec(bar);
  themeColourElement().content = reference ? style.getPropertyValue(reference[1]) : bar;

  (globalThis as { Recolor?: { primary: string } }).Recolor = { primary: gui["looks-secondary"] };
  // The callbacks may read `Recolor`, so it has to be set before them.
  for (const recolour of AddonHooks.recolorCallbacks) recolour();
}
