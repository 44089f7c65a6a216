/**
 * The record of an add-on: its texts, switches, settings, and which of its scripts and styles apply when.
 * Each built-in add-on is a folder `entries/<id>/`: `manifest.ts` exports its record as default, `index.ts` its code.
 */
export interface AddonManifest {
  name: string;
  description: string;
  credits?: { name: string; link?: string }[];
  tags: AddonTag[];
  enabledByDefault?: boolean;
  /** Not started while the page shows only the player. */
  editorOnly?: boolean;
  /** Starts without waiting for the texts of the user's language. */
  noTranslations?: boolean;
  /** Works only while the compiler is off. */
  noCompiler?: boolean;
  /** Changes only the editor in columns, not the one in movable windows. */
  noWindows?: boolean;
  /** Can be switched off while it runs. */
  dynamicDisable?: boolean;
  /** Of custom add-ons; read by nobody. */
  dynamicEnable?: boolean;
  /** Set when the page lacks what the add-on needs. It then counts as off. */
  unsupported?: boolean;
  /** Its scripts never run again, and its elements stay, when the others are run anew. */
  runsOnce?: boolean;
  /** Add-ons with a higher number have their style sheets after those of the others, and so win over them. */
  styleOrder?: number;
  /** Add-ons with a higher number change the menus of blocks later, and so find the entries of the others. */
  menuOrder?: number;
  l10n?: boolean;
  info?: { id: string; text: string; type?: "notice" | "warning" }[];
  settings?: AddonSettingDef[];
  presets?: AddonPreset[];
  userscripts?: AddonResourceEntry[];
  userstyles?: AddonResourceEntry[];
  customCssVariables?: { name: string; value: CssValue }[];
}

export type AddonManifests = Record<string, AddonManifest>;

/** Custom add-ons may bring tags of their own; these mean something. */
export type AddonTag = "recommended" | "theme" | "beta" | "new" | "danger" | "custom" | (string & {});

export interface AddonPreset {
  id: string;
  name: string;
  description?: string;
  values: Record<string, SettingValue>;
}

export type SettingValue = string | number | boolean;

interface SettingBase<Type extends string, Value extends SettingValue> {
  id: string;
  name: string;
  type: Type;
  default: Value;
  /** A change takes effect without a reload. */
  dynamic?: boolean;
  /** The settings window shows the row only while this holds. */
  if?: AddonCondition;
}

interface Bounds {
  min?: number;
  max?: number;
}

export type BooleanSetting = SettingBase<"boolean", boolean>;
export type NumberSetting = SettingBase<"integer" | "positive_integer" | "number", number> & Bounds & { step?: number };
/** `max` is carried and applied by nobody. */
export type TextSetting = SettingBase<"string" | "untranslated", string> & { max?: number };
export type ColorSetting = SettingBase<"color", string> & { allowTransparency?: boolean };
export type SelectSetting = SettingBase<"select", string> & { potentialValues: { id: string; name: string }[] };

export type AddonSettingDef = BooleanSetting | NumberSetting | TextSetting | ColorSetting | SelectSetting;

/** Holds when every part that is there holds. */
export interface AddonCondition {
  /** One of these add-ons is on. */
  addonEnabled?: string | string[];
  /** This add-on is off. */
  addonDisabled?: string;
  /** Each named setting of the same add-on has this value, or one of these. */
  settings?: Record<string, SettingValue | SettingValue[]>;
}

export interface AddonResourceEntry {
  /** Name of a resource that the add-on's code exports. */
  url: string;
  /** Read by nobody. */
  matches?: string[];
  if?: AddonCondition;
}

/** A value worked out from settings: a constant, or a node whose parts are worked out first. */
export type CssValue = SettingValue | CssNode;

/** Absent factors count as 1. */
interface Scaled<Type extends string> {
  type: Type;
  source: CssValue;
  r?: number;
  g?: number;
  b?: number;
  a?: number;
}

export type CssNode =
  | { type: "settingValue"; settingId: string }
  | { type: "map"; source: CssValue; options: Record<string, SettingValue> }
  | { type: "ternary"; source: CssValue; true: CssValue; false: CssValue }
  | { type: "textColor"; source: CssValue; black?: CssValue; white?: CssValue; threshold?: CssValue }
  | Scaled<"multiply">
  | Scaled<"brighten">
  | { type: "alphaBlend"; opaqueSource: CssValue; transparentSource: CssValue }
  | { type: "alphaThreshold"; source: CssValue; threshold?: CssValue; opaque: CssValue; transparent: CssValue }
  | { type: "makeHsv"; h: CssValue; s: CssValue; v: CssValue }
  | { type: "recolorFilter"; source: CssValue };
