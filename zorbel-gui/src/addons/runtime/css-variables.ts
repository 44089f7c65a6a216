/*
 * Turns an add-on's settings into CSS custom properties. The values declared in the manifest are
 * trees of nodes: evaluateCssValue looks up the function for a node's type, and that function
 * calls back for the parts it needs. Settings are read through a function from the caller, so
 * nothing is kept between calls.
 */
import type { AddonManifest, CssNode, CssValue, SettingValue } from "../manifest.ts";
import { alphaBlend, brighten, makeHsv, multiply, parseHex, recolorFilter, textColor } from "../shared/color-utils.ts";

/** "hide-flyout" -> "hideFlyout" */
export const camelCase = (id: string): string => id.replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase());

type ReadSetting = (id: string) => SettingValue;
type Evaluate = (value: CssValue | undefined) => any;
type Work = (node: CssNode, of: Evaluate, read: ReadSetting) => any;

/** How each kind of node is worked out. Its parts go through `of` first where they may be nodes themselves. */
const kinds: {
  [Type in CssNode["type"]]: (node: Extract<CssNode, { type: Type }>, of: Evaluate, read: ReadSetting) => any;
} = {
  settingValue: ({ settingId }, _of, read) => read(settingId),
  // The result serves as a property key, so a number or boolean finds the option written as its
  // text.
  map: ({ source, options }, of) => options[of(source)],
  // Just the chosen branch is worked out.
  ternary: (node, of) => of(of(node.source) ? node.true : node.false),
  textColor: ({ source, black, white, threshold }, of) => textColor(of(source), of(black), of(white), of(threshold)),
  // The factors are plain numbers by their type and need no evaluation.
  multiply: ({ source, ...factors }, of) => multiply(of(source), factors),
  brighten: ({ source, ...factors }, of) => brighten(of(source), factors),
  alphaBlend: ({ opaqueSource, transparentSource }, of) => alphaBlend(of(opaqueSource), of(transparentSource)),
  // The operator || gives an absent threshold and one of 0 the same default.
  alphaThreshold: ({ source, threshold, opaque, transparent }, of) =>
    of(parseHex(of(source)).a >= (of(threshold) || 0.5) ? opaque : transparent),
  makeHsv: ({ h, s, v }, of) => makeHsv(of(h), of(s), of(v)),
  recolorFilter: ({ source }, of) => recolorFilter(of(source)),
};

export function evaluateCssValue(value: CssValue, read: ReadSetting): any {
  const of: Evaluate = (part) => {
    // Constants pass unchanged, and so does undefined for an optional part that is absent.
    if (typeof part !== "object" || part === null) return part;
    if (Object.hasOwn(kinds, part.type)) return (kinds[part.type] as Work)(part, of, read);
    console.warn("Unknown customCssVariable", part);
    return "#000000";
  };
  return of(value);
}

/** The custom properties that show an add-on's settings to its style sheets. */
export function cssVariables(id: string, manifest: AddonManifest, read: ReadSetting): Map<string, string> {
  const start = `--${camelCase(id)}-`;
  const own = (manifest.settings ?? []).map((setting) => [camelCase(setting.id), read(setting.id)] as const);
  const computed = (manifest.customCssVariables ?? []).map(
    ({ name, value }) => [name, evaluateCssValue(value, read)] as const,
  );
  // Computed values come last, so one with the name of a setting replaces it. With the shade
  // "lighter", zebra-striping gets --zebraStriping-shadeNumber as "1".
  return new Map([...own, ...computed].map(([name, value]) => [start + name, String(value)]));
}
