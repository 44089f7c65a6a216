/*
 * Holds the colours that each accent lays over a theme, apart for the interface and for the
 * blocks. The tables are partial: a key that an accent leaves out is answered by another source of
 * the theme. Rainbow is built by spreading red and adding a picture for the menu bar, so a change
 * to red reaches both. The final map is checked with `satisfies`, which keeps its keys as literal
 * names while each entry must still fit the common form.
 */
import type { BlockColours } from "#block-kit/colours.ts";
import type { GuiColors } from "./interface-schemes.ts";

/**
 * Both parts must be present, though either may be empty, as the block colours of purple and blue
 * are.
 */
export interface ColourSource {
  guiColors: Partial<GuiColors>;
  blockColors: Partial<BlockColours>;
}

/**
 * The last two digits of the eight-digit values are opacity: e6 is 230 of 255, about 0.9, 59 about
 * 0.35 and 26 about 0.15.
 */
const kelvrix: Partial<GuiColors> = {
  "motion-primary": "#00BAAD",
  "motion-primary-transparent": "#00BAADe6",
  "motion-tertiary": "#009388",
  "looks-secondary": "#00BAAD",
  "looks-transparent": "#00BAAD59",
  "looks-light-transparent": "#00BAAD26",
  "looks-secondary-dark": "#009388",
  "extensions-primary": "#009388",
  "extensions-tertiary": "#006C64",
  "extensions-transparent": "#00938859",
  "extensions-light": "#00BAAD",
  "drop-highlight": "#00BAAD",
};

const red: Partial<GuiColors> = {
  "motion-primary": "#ff4c4c",
  "motion-primary-transparent": "#ff4c4ce6",
  "motion-tertiary": "#cc3333",
  "looks-secondary": "#ff4c4c",
  "looks-transparent": "#ff4d4d59",
  "looks-light-transparent": "#ff4d4d26",
  "looks-secondary-dark": "hsla(0, 42%, 51%, 1)",
  "extensions-primary": "hsla(10, 85%, 65%, 1)",
  "extensions-tertiary": "hsla(10, 85%, 40%, 1)",
  "extensions-transparent": "hsla(10, 85%, 65%, 0.35)",
  "extensions-light": "hsla(10, 57%, 85%, 1)",
  "drop-highlight": "#ff8c8c",
};

const purple: Partial<GuiColors> = {
  "motion-primary": "hsla(260, 60%, 60%, 1)",
  "motion-primary-transparent": "hsla(260, 60%, 60%, 0.9)",
  "motion-tertiary": "hsla(260, 42%, 51%, 1)",
  "looks-secondary": "hsla(260, 60%, 60%, 1)",
  "looks-transparent": "hsla(260, 60%, 60%, 0.35)",
  "looks-light-transparent": "hsla(260, 60%, 60%, 0.15)",
  "looks-secondary-dark": "hsla(260, 42%, 51%, 1)",
};

/**
 * "motion-primary" is not set here, so a blue theme gets it from elsewhere.
 */
const blue: Partial<GuiColors> = {
  "looks-secondary": "hsla(215, 100%, 65%, 1)",
  "looks-transparent": "hsla(215, 100%, 65%, 0.35)",
  "looks-light-transparent": "hsla(215, 100%, 65%, 0.15)",
  "looks-secondary-dark": "hsla(215, 60%, 50%, 1)",
};

/**
 * The first and last stops are the same red, so the two ends match.
 */
const RAINBOW =
  "linear-gradient(90deg, rgba(255, 0, 0, 0.75) 0%, rgba(255, 154, 0, 0.75) 10%, rgba(208, 222, 33, 0.75) 20%, rgba(79, 220, 74, 0.75) 30%, rgba(63, 218, 216, 0.75) 40%, rgba(47, 201, 226, 0.75) 50%, rgba(28, 127, 238, 0.75) 60%, rgba(95, 21, 242, 0.75) 70%, rgba(186, 12, 248, 0.75) 80%, rgba(251, 7, 217, 0.75) 90%, rgba(255, 0, 0, 0.75) 100%)";

/**
 * Red and rainbow share this one object, so changing it in place would alter both.
 */
const redCheckbox = { checkboxActiveBackground: "#ff4c4c", checkboxActiveBorder: "#cc3333" };

/** What each accent sets. The menu has an order of its own. */
export const ACCENT_MAP = {
  purple: { guiColors: purple, blockColors: {} },
  blue: { guiColors: blue, blockColors: {} },
  red: { guiColors: red, blockColors: redCheckbox },
  rainbow: { guiColors: { ...red, "menu-bar-background-image": RAINBOW }, blockColors: redCheckbox },
  kelvrix: {
    guiColors: kelvrix,
    blockColors: { checkboxActiveBackground: "#00BAAD", checkboxActiveBorder: "#009388" },
  },
} satisfies Record<string, ColourSource>;
