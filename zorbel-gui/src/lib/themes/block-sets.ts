/*
 * Defines the sets of block colours that a theme can name, together with the pictures, extension
 * icons and extension colour rules that go with them. The high-contrast and dark palettes are
 * spread over a copy of the default colours, so a key they leave out keeps its default. The sets
 * "three" and "custom" are separate objects that hold the same palette object. Replacing the entry
 * "custom" therefore leaves "three" alone, while editing its colours in place would change both.
 */
import translateIcon from "lucide-static/icons/languages.svg";
import speechIcon from "lucide-static/icons/message-square-more.svg";
import musicIcon from "lucide-static/icons/music.svg";
import penIcon from "lucide-static/icons/pencil.svg";
import videoIcon from "lucide-static/icons/video.svg";
import { type BlockColours, defaultColours, type Shades } from "#block-kit/colours.ts";
import { darkRules, type ExtensionColourRules, highContrastRules } from "./extension-colours.ts";

/**
 * What a theme needs to know to draw blocks in one style.
 */
export interface BlockSet {
  /** Folder of the block editor's pictures, below the page's `static/`. */
  blocksMediaFolder: string;
  /**
   * A complete palette, unlike the partial ones of accents.
   */
  colors: BlockColours;
  /** Icons by extension id, for its blocks and its category. They replace the extension's own. */
  extensions: Record<string, { blockIconURI?: string; menuIconURI?: string }>;
  /**
   * Left empty where no shade of an extension needs to be derived by rule.
   */
  customExtensionColors: Partial<ExtensionColourRules>;
  /** Whether monitors on the stage take these colours too. */
  useForStage: boolean;
}

/**
 * A deep copy, so that a change to the nested shades here does not reach the block editor's own
 * defaults.
 */
export const defaultBlockColors: BlockColours = structuredClone(defaultColours);

/**
 * The order of the arguments matters: the interface shows the fourth as the background of fields
 * and, for some themes, the third as the colour of names.
 */
const shades = (primary: string, secondary: string, tertiary: string, quaternary: string): Shades => ({
  primary,
  secondary,
  tertiary,
  quaternary,
});

/**
 * Pale fills carry black text here, and the strong colour moves to the tertiary shade. `textField`
 * is not listed and so keeps its default.
 */
const highContrast: BlockColours = {
  ...defaultBlockColors,
  motion: shades("#80B5FF", "#B3D2FF", "#3373CC", "#CCE1FF"),
  looks: shades("#CCB3FF", "#DDCCFF", "#774DCB", "#EEE5FF"),
  sounds: shades("#E19DE1", "#FFB3FF", "#BD42BD", "#FFCCFF"),
  control: shades("#FFBE4C", "#FFDA99", "#CF8B17", "#FFE3B3"),
  event: shades("#FFD966", "#FFECB3", "#CC9900", "#FFF2CC"),
  sensing: shades("#85C4E0", "#AED8EA", "#2E8EB8", "#C2E2F0"),
  pen: shades("#13ECAF", "#75F0CD", "#0B8E69", "#A3F5DE"),
  operators: shades("#7ECE7E", "#B5E3B5", "#389438", "#DAF1DA"),
  data: shades("#FFA54C", "#FFCC99", "#DB6E00", "#FFE5CC"),
  data_lists: shades("#FF9966", "#FFCAB0", "#E64D00", "#FFDDCC"),
  more: shades("#FF99AA", "#FFCCD5", "#FF3355", "#FFE5EA"),
  addons: shades("#34e4d0", "#71e2d5", "#29b2a2", "#9ee2db"),
  text: "#000000",
  textFieldText: "#000000",
  toolboxText: "#000000",
  blackText: "#000000",
  toolboxHover: "#3373CC",
  menuHover: "rgba(255, 255, 255, 0.3)",
};

/**
 * The tertiary shade holds the bright colour and the primary a dim fill. Except for `addons`, each
 * channel of the fill is a fifth of the bright one, cut to a whole number: #4C97FF is 76, 151,
 * 255, which gives 15, 30, 51, or #0F1E33.
 */
const dark: BlockColours = {
  ...defaultBlockColors,
  motion: shades("#0F1E33", "#4C4C4C", "#4C97FF", "#4C97FF"),
  looks: shades("#1E1433", "#4C4C4C", "#9966FF", "#9966FF"),
  sounds: shades("#291329", "#4C4C4C", "#CF63CF", "#CF63CF"),
  control: shades("#332205", "#4C4C4C", "#FFAB19", "#FFAB19"),
  event: shades("#332600", "#4C4C4C", "#FFBF00", "#FFBF00"),
  sensing: shades("#12232A", "#4C4C4C", "#5CB1D6", "#5CB1D6"),
  pen: shades("#03251C", "#4C4C4C", "#0fBD8C", "#0fBD8C"),
  operators: shades("#112611", "#4C4C4C", "#59C059", "#59C059"),
  data: shades("#331C05", "#4C4C4C", "#FF8C1A", "#FF8C1A"),
  data_lists: shades("#331405", "#4C4C4C", "#FF661A", "#FF661A"),
  more: shades("#331419", "#4C4C4C", "#FF6680", "#FF6680"),
  addons: shades("#0b3331", "#4C4C4C", "#34e4d0", "#34e4d0"),
  text: "rgba(255, 255, 255, .7)",
  textFieldText: "#E5E5E5",
  textField: "#4C4C4C",
  menuHover: "rgba(255, 255, 255, 0.3)",
};

const standardSet = (useForStage: boolean): BlockSet => ({
  blocksMediaFolder: "blocks-media/default",
  colors: defaultBlockColors,
  extensions: {},
  customExtensionColors: {},
  useForStage,
});

/** The add-on for colours of one's own replaces the entry "custom" at run time, so nobody keeps what is read here. */
export const BLOCKS_MAP: Record<"three" | "high-contrast" | "dark" | "custom", BlockSet> = {
  three: standardSet(true),
  "high-contrast": {
    blocksMediaFolder: "blocks-media/high-contrast",
    colors: highContrast,
    extensions: {
      music: { blockIconURI: musicIcon },
      pen: { blockIconURI: penIcon },
      text2speech: { blockIconURI: speechIcon },
      translate: { blockIconURI: translateIcon },
      videoSensing: { blockIconURI: videoIcon },
    },
    customExtensionColors: highContrastRules,
    useForStage: true,
  },
  dark: { ...standardSet(false), colors: dark, customExtensionColors: darkRules },
  custom: standardSet(false),
};
