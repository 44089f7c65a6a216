/*
 * Decides whether an add-on from outside can be taken in, and brings its manifest into a complete
 * form. The checks take unknown data and return messages instead of throwing, so that the user
 * sees the faults together. Small helpers read fields without trusting the shape of what they are
 * given. `validateAddonFiles` and `normalizeManifest` work on the manifest's lists, the latter
 * dropping damaged entries where the former reports missing files.
 */
import { isRecord } from "#runtime/serialise/stored.ts";
import type { AddonManifest, AddonManifests } from "../manifest.ts";
import type { AddonFiles } from "./custom-addons-db.ts";

/** An add-on that is refused. The message is for the user. */
export class RefusedAddon extends Error {}

const settingTypes = ["boolean", "integer", "positive_integer", "string", "color", "select"];
/** These stand beside the settings where an add-on's state is kept. */
const reservedSettingIds = ["enabled", "dirty"];
const fileTypes = [".js", ".css", ".json", ".svg", ".png", ".jpg", ".jpeg"];

const isText = (value: unknown): value is string => typeof value === "string" && value !== "";
/**
 * Undefined for what is not a record, so an entry such as null or 5 ends as a missing field and
 * not as an exception.
 */
const field = (value: unknown, name: string): unknown => (isRecord(value) ? value[name] : undefined);

/**
 * What is not a list counts as empty here. `validateManifest` reports the wrong type separately.
 */
const listOf = <Entry>(value: Entry[] | undefined): Entry[] => (Array.isArray(value) ? value : []);

/** Why an add-on cannot have this id, or null. */
export function validateAddonId(id: unknown, builtin: AddonManifests): string | null {
  // Comes first, since the checks below need a string.
  if (!isText(id)) return "ID must be a non-empty string";
  if (!/^[a-z0-9-]+$/.test(id)) return "ID must contain only lowercase letters, numbers, and hyphens";
  if (id.length < 3 || id.length > 50) return "ID must be between 3 and 50 characters";
  // Asks for own keys only: "constructor" passes the rules above and would otherwise be found on
  // the prototype.
  return Object.hasOwn(builtin, id) ? "ID belongs to a built-in addon" : null;
}

/** All that is wrong with the content of an `addon.json`. `known` are the add-ons that its conditions may name. */
export function validateManifest(manifest: unknown, known: string[]): string[] {
  if (!isRecord(manifest)) return ["Manifest is missing"];
  const entries = (name: string) => listOf(manifest[name] as unknown[] | undefined);
  // Gathered from the whole list beforehand, so that a condition may name a setting that stands
  // further down.
  const settingIds = entries("settings").map((setting) => field(setting, "id"));
  const lists = ["tags", "userscripts", "userstyles", "settings"];
  return [
    ...missingTexts(manifest, "name", "description").map((name) => `Missing or invalid "${name}" field`),
    ...lists
      .filter((name) => manifest[name] !== undefined && !Array.isArray(manifest[name]))
      .map((name) => `Field "${name}" must be an array`),
    ...checkEach("Userscript", entries("userscripts"), (entry) => needTexts(entry, "url")),
    ...checkEach("Userstyle", entries("userstyles"), (entry) => needTexts(entry, "url")),
    ...checkEach("Setting", entries("settings"), (setting) => settingErrors(setting, known, settingIds)),
  ];
}

const missingTexts = (entry: unknown, ...names: string[]): string[] =>
  names.filter((name) => !isText(field(entry, name)));
const needTexts = (entry: unknown, ...names: string[]): string[] =>
  missingTexts(entry, ...names).map((name) => `missing or invalid "${name}" field`);
/**
 * Counts from zero: a second userscript without an address gives `Userscript 1: missing or invalid
 * "url" field`.
 */
const checkEach = (what: string, entries: unknown[], check: (entry: unknown) => string[]): string[] =>
  entries.flatMap((entry, i) => check(entry).map((error) => `${what} ${i}: ${error}`));

function settingErrors(setting: unknown, known: string[], settingIds: unknown[]): string[] {
  const errors = needTexts(setting, "id", "name", "type");
  const [id, type] = [field(setting, "id"), field(setting, "type")];
  // A missing or empty type has been reported above already and gets no second message.
  if (type && !settingTypes.includes(type as string)) errors.push(`invalid type "${type}"`);
  if (isText(id) && reservedSettingIds.includes(id)) errors.push(`the id "${id}" is reserved`);
  if (type === "select" && !isOptionList(field(setting, "potentialValues"))) {
    errors.push('missing or invalid "potentialValues" field');
  }
  return [...errors, ...conditionErrors(field(setting, "if"), known, settingIds)];
}

const isOptionList = (options: unknown): boolean =>
  Array.isArray(options) && options.every((option) => missingTexts(option, "id", "name").length === 0);

function conditionErrors(condition: unknown, known: string[], settingIds: unknown[]): string[] {
  if (condition === undefined || condition === null) return [];
  // Gives an empty record for a condition that is not a record too; the next line then refuses
  // that condition.
  const settings = field(condition, "settings") ?? {};
  if (!isRecord(condition) || !isRecord(settings)) return ['invalid "if" field'];
  // The field may hold one id or a list. "a" becomes ["a"], ["a", "b"] stays as it is, and an
  // absent field gives an empty list.
  const unknownAddons = [condition.addonEnabled ?? []].flat().filter((id) => !known.includes(id as string));
  const unknownSettings = Object.keys(settings).filter((id) => !settingIds.includes(id));
  return [
    ...unknownAddons.map((id) => `the condition names the unknown addon "${id}"`),
    ...unknownSettings.map((id) => `the condition names the unknown setting "${id}"`),
  ];
}

/** All that is wrong with the files of an add-on. */
export function validateAddonFiles(files: AddonFiles, { userscripts = [], userstyles = [] }: AddonManifest): string[] {
  const missing = (what: string, entries: { url: string }[]) =>
    entries
      .filter(({ url }) => !Object.hasOwn(files, url) || !files[url])
      .map(({ url }) => `Referenced ${what} "${url}" not found in files`);
  const errors = [...missing("userscript", userscripts), ...missing("userstyle", userstyles)];
  for (const [name, content] of Object.entries(files)) {
    if (content === "") errors.push(`File "${name}" has invalid content`);
    // Case does not matter: "Icon.PNG" passes.
    if (!fileTypes.some((ending) => name.toLowerCase().endsWith(ending))) {
      errors.push(`File "${name}" has unsupported extension`);
    }
  }
  return errors;
}

/**
 * The form in which the manifest of an imported add-on is kept, whatever it was given. Damaged parts of one that was kept
 * are left out, so that the others can be shown.
 */
export function normalizeManifest(manifest: Partial<AddonManifest>): AddonManifest {
  const tags = listOf(manifest.tags).filter(isText);
  // Keeps the entries that have the named fields as non-empty texts.
  const whole = <Entry>(entries: Entry[] | undefined, ...names: string[]) =>
    listOf(entries).filter((entry) => missingTexts(entry, ...names).length === 0);
  // Only the fields listed here are kept; others, such as `info` and `presets`, are dropped. An
  // add-on is on by default unless the manifest says exactly false, while the two dynamic switches
  // need exactly true.
  return {
    name: isText(manifest.name) ? manifest.name : "Unnamed Addon",
    description: isText(manifest.description) ? manifest.description : "",
    tags: tags.includes("custom") ? tags : [...tags, "custom"],
    credits: whole(manifest.credits, "name"),
    userscripts: whole(manifest.userscripts, "url"),
    userstyles: whole(manifest.userstyles, "url"),
    settings: whole(manifest.settings, "id", "name", "type"),
    enabledByDefault: manifest.enabledByDefault !== false,
    dynamicDisable: manifest.dynamicDisable === true,
    dynamicEnable: manifest.dynamicEnable === true,
  };
}
