/** Questions about blocks, answered from the one table of all blocks. Everybody reads the catalogue through this file. */

import { type BlockEntry, type BlockMenu, blockCatalog, type MenuSource } from "./catalog-table.ts";

export * from "./catalog-table.ts";

/** Shadow blocks for plain values and the field that holds the value. */
export const valueShadowFields: Readonly<Record<string, string>> = {
  math_number: "NUM",
  math_integer: "NUM",
  math_whole_number: "NUM",
  math_positive_number: "NUM",
  math_angle: "NUM",
  colour_picker: "COLOUR",
  text: "TEXT",
  note: "NOTE",
};

export interface MenuShadowEntry {
  readonly category: string;
  readonly field: string;
  readonly menu: BlockMenu;
}

/** All menu blocks by opcode: what `blockCatalog` names as shadow of a slot with a menu. */
export const menuShadows: Readonly<Record<string, MenuShadowEntry>> = (() => {
  const found: Record<string, MenuShadowEntry> = {};
  for (const entry of Object.values(blockCatalog)) {
    for (const { name, shadow } of entry.inputs) {
      const content = entry.menus[name];
      if (shadow && content) {
        found[shadow.opcode] ??= { category: entry.category, field: shadow.field, menu: content };
      }
    }
  }
  return found;
})();

/** Whether a field that holds this value names something of the project, and not one of its menu's fixed entries. */
export function namesOneOf(source: MenuSource, opcode: string, field: string, value: unknown): boolean {
  const menu = menuShadows[opcode]?.menu ?? catalogEntry(opcode)?.menus[field];
  return menu?.from === source && !menu.values.includes(String(value));
}

/** Whether a block of the core or of a built-in extension bears this opcode, menu blocks included. */
export const isBuiltinOpcode = (opcode: string): boolean =>
  [blockCatalog, menuShadows, valueShadowFields].some((table) => Object.hasOwn(table, opcode));

/** Names of the toolbox's categories, and those that opcodes begin with. */
export const builtinIds: ReadonlySet<string> = new Set([
  ...Object.values(blockCatalog).map(({ category }) => category),
  ...[blockCatalog, menuShadows, valueShadowFields]
    .flatMap(Object.keys)
    .flatMap((opcode) => (opcode.includes("_") ? opcode.split("_", 1) : [])),
]);

/** Types of the variables that fields of these names refer to by id. */
export const variableFieldTypes: Readonly<Record<string, "" | "list" | "broadcast_msg">> = {
  VARIABLE: "",
  LIST: "list",
  BROADCAST_OPTION: "broadcast_msg",
};

const has = <T>(table: Readonly<Record<string, T>>, key: string): T | undefined =>
  Object.hasOwn(table, key) ? table[key] : undefined;

/** The entry of a block, also under one of its shorter names; undefined for foreign blocks. */
export const catalogEntry = (opcode: string): BlockEntry | undefined => has(blockCatalog, projectOpcode(opcode));

/** Whether a slot holds blocks below one another, not a value. */
export const isMouth = (opcode: string, inputName: string): boolean => {
  const input = catalogEntry(opcode)?.inputs.find(({ name }) => name === inputName);
  return input ? input.accepts === "statement" : /^SUBSTACK\d*$/.test(inputName);
};

/** Loops that keep nothing from round to round. */
export const plainLoops: ReadonlySet<string> = new Set(["control_forever", "control_while", "control_repeat_until"]);

/** The menu block in a slot; null for slots that are no menus. */
export const menuShadowFor = (opcode: string, inputName: string): { opcode: string; field: string } | null => {
  const entry = catalogEntry(opcode);
  const shadow = entry?.inputs.find(({ name }) => name === inputName)?.shadow;
  return entry && shadow && has(entry.menus, inputName) ? { opcode: shadow.opcode, field: shadow.field } : null;
};

/** Monitored blocks whose value differs from sprite to sprite. */
const spriteReporters = new Set([
  "motion_xposition",
  "motion_yposition",
  "motion_direction",
  "looks_size",
  "looks_costumenumbername",
  "sound_volume",
]);

export const isSpriteReporter = (opcode: string): boolean => spriteReporters.has(opcode);

type FieldValues = Readonly<Record<string, unknown>>;

/** Reads {name: value} as monitor records have it, and {name: {value, id}} as block records have it. */
const readField = (fields: FieldValues, name: string, member: "value" | "id"): string | undefined => {
  const field = fields[name];
  if (field === undefined || field === null) return undefined;
  if (typeof field === "object") {
    const found = (field as { value?: unknown; id?: unknown })[member];
    return found === undefined || found === null ? undefined : String(found);
  }
  return member === "value" ? String(field) : undefined;
};

/**
 * The id that a reporter's palette block and its monitor share.
 * Variables and lists use their own id, reporters of one sprite begin with its target id.
 */
export const monitorIdFor = (opcode: string, targetId: string | null, fields: FieldValues = {}): string => {
  if (opcode === "data_variable" || opcode === "data_listcontents") {
    const name = opcode === "data_variable" ? "VARIABLE" : "LIST";
    return readField(fields, name, "id") ?? readField(fields, name, "value") ?? opcode;
  }
  const name = opcode.replace(/^(motion|looks|sound|sensing)_/, "");
  const parts = spriteReporters.has(opcode) && targetId ? [targetId, name] : [name];
  for (const field of has(blockCatalog, opcode)?.fields ?? []) {
    parts.push((readField(fields, field.name, "value") ?? field.value).toLowerCase());
  }
  return parts.join("_");
};

/** Shorter names that lists of blocks and some files use, and the opcodes that projects store. */
export const opcodeAliases: Readonly<Record<string, string>> = {
  speakAndWait: "text2speech_speakAndWaitBlock",
  setVoice: "text2speech_setVoiceBlock",
  setLanguage: "text2speech_setLanguageBlock",
  text2speech_speakAndWait: "text2speech_speakAndWaitBlock",
  text2speech_setVoice: "text2speech_setVoiceBlock",
  text2speech_setLanguage: "text2speech_setLanguageBlock",
  getTranslate: "translate_getTranslate",
  getSpeech: "speech2text_getSpeech",
  listenAndWait: "speech2text_listenAndWait",
  video_on: "videoSensing_whenMotionGreaterThan",
  video_whenMotionGreaterThan: "videoSensing_whenMotionGreaterThan",
  video_of: "videoSensing_videoOn",
  video_move: "videoSensing_videoToggle",
  video_setTransparency: "videoSensing_setVideoTransparency",
  videoSensing_on: "videoSensing_whenMotionGreaterThan",
  videoSensing_of: "videoSensing_videoOn",
  videoSensing_move: "videoSensing_videoToggle",
  videoSensing_setTransparency: "videoSensing_setVideoTransparency",
  makeymakey_whenKeyPressed: "makeymakey_whenMakeyKeyPressed",
  makeymakey_whenAnyKeyPressed: "makeymakey_whenMakeyKeyPressed",
};

/** Slots of blocks under their shorter names, and what the same slots are called in projects. */
export const slotAliases: Readonly<Record<string, string>> = {
  VOICES: "VOICE",
  LANGUAGES: "LANGUAGE",
  THRESHOLD: "REFERENCE",
  STATE_MENU: "VIDEO_STATE",
  MAKEY_KEY_MENU: "KEY",
};

/** The opcode that projects store for a block, whichever of its names is given. */
export const projectOpcode = (name: string): string =>
  has(opcodeAliases, name) ?? (name.startsWith("gdx_for_") ? `gdxfor_${name.slice("gdx_for_".length)}` : name);
