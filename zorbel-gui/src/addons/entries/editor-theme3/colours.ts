/*
 * Works out the colours of blocks from one chosen colour for each kind and a text mode. textMode
 * looks the mode up, coloursOf turns it into functions from a colour to its shades, and
 * blockColours applies these to the settings and puts the results into a copy of the default
 * colours. hoveredItem follows the same rules for an entry of an open menu, where the block
 * already has its colours.
 */
import { type BlockColours, defaultColours } from "#block-kit/colours.ts";
import type { ExtensionColourRules } from "../../../lib/themes/extension-colours.ts";
import type { Colour } from "../../api.ts";
import { alphaBlend, brighten, multiply, textColor } from "../../shared/color-utils.ts";

interface TextMode {
  text: Colour;
  /** Blocks have this body, and their own colour is that of texts and borders. */
  body?: Colour;
}

const textModes: Record<string, TextMode> = {
  white: { text: "#ffffff" },
  black: { text: "#000000" },
  colorOnWhite: { text: "#000000", body: "#ffffff" },
  colorOnBlack: { text: "#ffffff", body: "#282828" },
};

export function textMode(id: string): TextMode {
  const mode = textModes[id];
  if (!mode) throw new Error(`unknown text mode: ${id}`);
  return mode;
}

export const hasDarkText = (mode: TextMode): boolean => mode.text === "#000000";

const even = (factor: number) => ({ r: factor, g: factor, b: factor });

/** What each part of a block is painted in, from the one colour that the user has chosen. */
export function coloursOf(mode: TextMode): ExtensionColourRules {
  const { body } = mode;
  // Lays a thin layer of the colour over the body. With a share of 0.15, #4C97FF on white gets red
  // 0.85 × 255 + 0.15 × 76 = 228, or e4. It may be called only where the mode has a body.
  const tinted = (share: number) => (colour: Colour) => alphaBlend(body!, multiply(colour, { a: share }));
  const own = (colour: Colour) => colour;
  if (body) {
    const quaternary = tinted(0.25);
    const shades = { primary: () => body, secondary: tinted(0.15), tertiary: own, quaternary };
    return { ...shades, categoryIconBackground: quaternary, categoryIconBorder: own };
  }
  const darker = (factor: number) => (colour: Colour) => multiply(colour, even(factor));
  // The factor is the share of the distance to white that is kept, so a smaller one is lighter:
  // red 76 becomes 255 - 179 × 0.6 = 148 with 0.6, and 183 with 0.4.
  const lighter = (factor: number) => (colour: Colour) => brighten(colour, even(factor));
  // Borders are darker where texts are black: red 76 becomes 76 × 0.65 = 49 there, and 76 × 0.8 =
  // 61 with white texts.
  const tertiary = darker(hasDarkText(mode) ? 0.65 : 0.8);
  return {
    primary: own,
    secondary: hasDarkText(mode) ? lighter(0.6) : darker(0.9),
    tertiary,
    quaternary: hasDarkText(mode) ? lighter(0.4) : tertiary,
    categoryIconBackground: own,
    categoryIconBorder: tertiary,
  };
}

/** The setting for each kind of blocks. */
export const settingOf = {
  motion: "motion-color",
  looks: "looks-color",
  sounds: "sounds-color",
  event: "events-color",
  control: "control-color",
  sensing: "sensing-color",
  operators: "operators-color",
  data: "data-color",
  data_lists: "data-lists-color",
  more: "custom-color",
  pen: "Pen-color",
  addons: "za-color",
} as const satisfies Partial<Record<keyof BlockColours, string>>;

/** All colours of blocks for the add-on's settings. */
export function blockColours(setting: (id: string) => string): BlockColours {
  const mode = textMode(setting("text"));
  const { primary, secondary, tertiary, quaternary } = coloursOf(mode);
  // A copy, since the steps below write into it. Kinds that have no setting keep their default
  // colours.
  const colours = structuredClone(defaultColours) as BlockColours;
  for (const [kind, id] of Object.entries(settingOf)) {
    const colour = setting(id);
    colours[kind as keyof typeof settingOf] = {
      primary: primary(colour),
      secondary: secondary(colour),
      tertiary: tertiary(colour),
      quaternary: quaternary(colour),
    };
  }
  const field = setting("input-color");
  colours.text = mode.text;
  colours.textField = field;
  // In black mode, typed text on the default input colour is #000000 instead of the dark grey
  // #575e75.
  colours.textFieldText = textColor(field, setting("text") === "black" ? "#000000" : undefined);
  if (mode.body === "#ffffff") colours.fieldShadow = "rgba(0, 0, 0, 0.15)";
  return colours;
}

interface PaintedBlock {
  isShadow(): boolean;
  getParent(): PaintedBlock | null;
  getColour(): Colour;
  getColourTertiary(): Colour;
}

/** A menu block stands inside the one that gives the colour. */
export const bodyOf = (block: PaintedBlock): PaintedBlock => (block.isShadow() && block.getParent()) || block;

/** Behind the entry at which the pointer is, in a menu of the block. */
export function hoveredItem(block: PaintedBlock, mode: TextMode): Colour {
  const colour = bodyOf(block).getColour();
  // Here getColour gives the body and the tertiary is the chosen colour, so the blend is the same
  // as the quaternary shade of coloursOf.
  if (mode.body) return alphaBlend(colour, multiply(block.getColourTertiary(), { a: 0.25 }));
  return hasDarkText(mode) ? brighten(colour, even(0.4)) : block.getColourTertiary();
}
