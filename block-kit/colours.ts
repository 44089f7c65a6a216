/** The four shades of a block category: body, darker body, border and the background of its fields. */
export interface Shades {
  primary: string;
  secondary: string;
  tertiary: string;
  quaternary: string;
}

const shades = (primary: string, secondary: string, tertiary: string, quaternary = tertiary): Shades => ({
  primary,
  secondary,
  tertiary,
  quaternary,
});

const defaults = {
  motion: shades("#4C97FF", "#4280D7", "#3373CC"),
  looks: shades("#9966FF", "#855CD6", "#774DCB"),
  sounds: shades("#CF63CF", "#C94FC9", "#BD42BD"),
  control: shades("#FFAB19", "#EC9C13", "#CF8B17"),
  event: shades("#FFBF00", "#E6AC00", "#CC9900"),
  sensing: shades("#5CB1D6", "#47A8D1", "#2E8EB8"),
  pen: shades("#0fBD8C", "#0DA57A", "#0B8E69"),
  operators: shades("#59C059", "#46B946", "#389438"),
  data: shades("#FF8C1A", "#FF8000", "#DB6E00"),
  data_lists: shades("#FF661A", "#FF5500", "#E64D00"),
  more: shades("#FF6680", "#FF4D6A", "#FF3355"),
  addons: shades("#29beb8", "#3aa8a4", "#3aa8a4"),

  text: "#FFFFFF",
  workspace: "#F9F9F9",
  toolboxHover: "#4C97FF",
  toolboxSelected: "#E9EEF2",
  toolboxText: "#575E75",
  toolbox: "#FFFFFF",
  blackText: "#575E75",
  flyout: "#F9F9F9",
  scrollbar: "#CECDCE",
  scrollbarHover: "#CECDCE",
  textField: "#FFFFFF",
  textFieldText: "#575E75",
  insertionMarker: "#000000",
  insertionMarkerOpacity: 0.2,
  dragShadowOpacity: 0.6,
  stackGlow: "#FFF200",
  stackGlowSize: 4,
  stackGlowOpacity: 1,
  replacementGlow: "#FFFFFF",
  replacementGlowSize: 2,
  replacementGlowOpacity: 1,
  colourPickerStroke: "#FFFFFF",
  fieldShadow: "rgba(255, 255, 255, 0.3)",
  dropDownShadow: "rgba(0, 0, 0, .3)",
  numPadBackground: "#547AB2",
  numPadBorder: "#435F91",
  numPadActiveBackground: "#435F91",
  numPadText: "white",
  valueReportBackground: "#FFFFFF",
  valueReportBorder: "#AAAAAA",
  valueReportForeground: "#000000",
  menuHover: "rgba(0, 0, 0, 0.2)",
  contextMenuBackground: "#ffffff",
  contextMenuBorder: "#cccccc",
  contextMenuForeground: "#000000",
  contextMenuActiveBackground: "#d6e9f8",
  contextMenuDisabledForeground: "#cccccc",
  flyoutLabelColor: "#575E75",
  checkboxInactiveBackground: "#ffffff",
  checkboxInactiveBorder: "#c8c8c8",
  checkboxActiveBackground: "#4C97FF",
  checkboxActiveBorder: "#3373CC",
  checkboxCheck: "#ffffff",
  buttonBorder: "#c6c6c6",
  buttonActiveBackground: "#ffffff",
  buttonForeground: "#575E75",
  zoomIconFilter: "none",
  gridColor: "#dddddd",
};

export type BlockColours = typeof defaults;

/** The colours that the kit shows when nobody has chosen others. */
export const defaultColours: Readonly<BlockColours> = defaults;

/** The colours of the last `inject`, read at every drawing. One object for the life of the page. */
export const Colours: BlockColours = structuredClone(defaults);

/** Puts `colours` in force; keys that it lacks go back to their default. */
export function setColours(colours: Partial<BlockColours> = {}): void {
  Object.assign(Colours, structuredClone(defaults), structuredClone(colours));
}

/** Whether the workspace is dark, for the few things that have no colour of their own in the table. */
export function isDark(colours: BlockColours = Colours): boolean {
  const hex = /^#([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})/i.exec(colours.workspace);
  if (!hex) return false;
  const [red, green, blue] = hex.slice(1).map((part) => Number.parseInt(part, 16));
  return red * 0.299 + green * 0.587 + blue * 0.114 < 128;
}
