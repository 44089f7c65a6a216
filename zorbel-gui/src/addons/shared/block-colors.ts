/*
 * Builds the style sheet that colours elements by block category. Each category gets a rule that
 * sets its shades as custom properties, taken from the editor's theme or else from the table here.
 * One general rule then maps those shades to the names for backgrounds, texts and inputs. The
 * result is a pair of a name and the CSS text.
 */
import type { SharedStyle } from "../api.ts";

/**
 * Without the fourth shade, fields take the tertiary one, as all the categories below do.
 */
type Shades = [primary: string, secondary: string, tertiary: string, field?: string];

/** By the theme's name of the category: the names it has in classes, and its colours where the theme gives none. */
const categories: Record<string, { names: string[]; shades: Shades }> = {
  motion: { names: ["motion"], shades: ["#4c97ff", "#4280d7", "#3373cc"] },
  looks: { names: ["looks"], shades: ["#9966ff", "#855cd6", "#774dcb"] },
  sounds: { names: ["sounds"], shades: ["#cf63cf", "#c94fc9", "#bd42bd"] },
  event: { names: ["events"], shades: ["#ffbf00", "#e6ac00", "#cc9900"] },
  control: { names: ["control"], shades: ["#ffab19", "#ec9c13", "#cf8b17"] },
  sensing: { names: ["sensing"], shades: ["#5cb1d6", "#47a8d1", "#2e8eb8"] },
  operators: { names: ["operators"], shades: ["#59c059", "#46b946", "#389438"] },
  data: { names: ["data"], shades: ["#ff8c1a", "#ff8000", "#db6e00"] },
  data_lists: { names: ["data-lists", "list"], shades: ["#ff661a", "#ff5500", "#e64d00"] },
  more: { names: ["more", "null"], shades: ["#ff6680", "#ff4d6a", "#ff3355"] },
  pen: { names: ["pen"], shades: ["#0fbd8c", "#0da57a", "#0b8e69"] },
  addons: { names: ["addon-custom-block"], shades: ["#29beb8", "#3aa8a4", "#3aa8a4"] },
};

/**
 * The key goes into the theme's variables and the names into the selectors: `data_lists` gives
 * `.za-block-color-data-lists, .za-block-color-list`, which read
 * `--editorTheme3-data_lists-primary` and fall back to #ff661a.
 */
const categoryRules = Object.entries(categories).map(([key, { names, shades }]) => {
  const [primary, secondary, tertiary, field = tertiary] = shades;
  // The browser resolves the variable, so a theme that changes its properties recolours the
  // elements without this text being built again.
  const ofTheme = (role: string, colour: string) => `var(--editorTheme3-${key}-${role}, ${colour})`;
  // The general rule reads these properties on the element that has `za-block-color`, so the
  // category's class belongs on that element or around it; on a child alone it would not change
  // the mapped colours. The field's background tries two theme names in turn: for `motion` first
  // `field-background`, then `field`, then #3373cc.
  return `${names.map((name) => `.za-block-color-${name}`).join(", ")} {
  --za-block-background-primary: ${ofTheme("primary", primary)};
  --za-block-background-secondary: ${ofTheme("secondary", secondary)};
  --za-block-background-tertiary: ${ofTheme("tertiary", tertiary)};
  --za-block-category-text: ${ofTheme("text", primary)};
  --za-block-field-background: ${ofTheme("field-background", ofTheme("field", field))};
}`;
});

/**
 * Gives an element with the classes `za-block-color` and `za-block-color-` + category the colours of that category, as
 * custom properties for it and what is inside it.
 */
export const sharedBlockColorStyles: SharedStyle = [
  "block-colors",
  `.za-block-color {
  --za-block-colored-background: var(--za-block-background-primary);
  --za-block-colored-background-secondary: var(--za-block-field-background);
  --za-block-bright-background: var(--za-block-background-primary);
  --za-block-text: var(--editorTheme3-blockText, white);
  --za-block-gray-text: white;
  --za-block-colored-text: var(--za-block-category-text);
  --za-block-text-on-bright-background: var(--editorTheme3-blockText, white);
  --za-block-input-color: var(--editorTheme3-inputColor, white);
  --za-block-input-text: var(--editorTheme3-inputColor-text, #575e75);
}
${categoryRules.join("\n")}`,
];
