import type { BlockColours } from "#block-kit/colours.ts";
import { ACCENT_MAP, type ColourSource } from "./accents.ts";
import { BLOCKS_MAP, type BlockSet } from "./block-sets.ts";
import { darkWorkspace } from "./dark-workspace.ts";
import { darkInterface, type GuiColors, lightInterface } from "./interface-schemes.ts";

export { ACCENT_MAP } from "./accents.ts";
export { BLOCKS_MAP, defaultBlockColors } from "./block-sets.ts";

export type Accent = keyof typeof ACCENT_MAP;
export type Gui = "light" | "dark";
export type Blocks = keyof typeof BLOCKS_MAP;

export const ACCENT_KELVRIX = "kelvrix";
export const ACCENT_RED = "red";
export const ACCENT_PURPLE = "purple";
export const ACCENT_BLUE = "blue";
export const ACCENT_RAINBOW = "rainbow";
export const GUI_LIGHT = "light";
export const GUI_DARK = "dark";
export const BLOCKS_THREE = "three";
export const BLOCKS_HIGH_CONTRAST = "high-contrast";
export const BLOCKS_DARK = "dark";
export const BLOCKS_CUSTOM = "custom";

const GUI_MAP: Record<Gui, ColourSource> = {
  light: { guiColors: lightInterface, blockColors: {} },
  dark: { guiColors: darkInterface, blockColors: darkWorkspace },
};

/** The first source that sets a key decides it, in nested records too. */
function merge(...sources: object[]): Record<string, unknown> {
  const result: Record<string, unknown> = {};
  for (const source of sources) {
    for (const [key, value] of Object.entries(source)) {
      if (typeof value === "object") result[key] = merge((result[key] as object) ?? {}, value);
      else result[key] ??= value;
    }
  }
  return result;
}

const known = <Key extends string>(table: Record<Key, unknown>, value: unknown, fallback: Key): Key =>
  Object.hasOwn(table, value as string) ? (value as Key) : fallback;

let lastId = 0;

/**
 * What the interface and the blocks look like: three choices that never change. Colours are read from the tables at
 * every call, since an add-on may replace the custom block set.
 */
export class Theme {
  static readonly light = new Theme(ACCENT_KELVRIX, GUI_LIGHT, BLOCKS_THREE);
  static readonly dark = new Theme(ACCENT_KELVRIX, GUI_DARK, BLOCKS_THREE);
  static readonly highContrast = new Theme(ACCENT_KELVRIX, GUI_DARK, BLOCKS_HIGH_CONTRAST);

  /** Different for every theme of the page, equal choices included. */
  readonly id = ++lastId;
  readonly accent: Accent;
  readonly gui: Gui;
  readonly blocks: Blocks;

  /** An unknown choice becomes the default of its kind. */
  constructor(accent?: string, gui?: string, blocks?: string) {
    this.accent = known(ACCENT_MAP, accent, ACCENT_KELVRIX);
    this.gui = known(GUI_MAP, gui, GUI_DARK);
    this.blocks = known(BLOCKS_MAP, blocks, BLOCKS_THREE);
  }

  /** A theme with one choice replaced. */
  set(property: "accent" | "gui" | "blocks", value: string): Theme {
    const { accent, gui, blocks } = this;
    if (property === "accent") return new Theme(value, gui, blocks);
    if (property === "gui") return new Theme(accent, value, blocks);
    if (property === "blocks") return new Theme(accent, gui, value);
    throw new Error(`Unknown theme property: ${property}`);
  }

  getGuiColors(): GuiColors {
    return merge(ACCENT_MAP[this.accent].guiColors, GUI_MAP[this.gui].guiColors, lightInterface) as GuiColors;
  }

  getBlockColors(): BlockColours {
    const { blockColors } = GUI_MAP[this.gui];
    return merge(ACCENT_MAP[this.accent].blockColors, blockColors, this.#blockSet.colors) as BlockColours;
  }

  isDark(): boolean {
    return this.getGuiColors()["color-scheme"] === "dark";
  }

  /** Colours of monitors: a project's stage keeps the standard ones unless the block set says otherwise. */
  getStageBlockColors(): BlockColours {
    return this.#blockSet.useForStage ? this.getBlockColors() : Theme.light.getBlockColors();
  }

  getCustomExtensionColors(): BlockSet["customExtensionColors"] {
    return this.#blockSet.customExtensionColors;
  }

  getExtensions(): BlockSet["extensions"] {
    return this.#blockSet.extensions;
  }

  getBlocksMediaFolder(): string {
    return this.#blockSet.blocksMediaFolder;
  }

  get #blockSet(): BlockSet {
    return BLOCKS_MAP[this.blocks];
  }
}
