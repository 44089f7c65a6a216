/*
 * Supplies the wording under which blocks are shown and searched: Chinese labels, English labels,
 * menu texts and search aliases. AllBlockInfo is built once, when the module loads, by running the
 * labels generator over the block catalogue; englishLabel works on request. Both number a block's
 * slots with slotsOf and put their names into the message text with fillIn, so the order slotsOf
 * returns has to agree with the numbering in the messages. Blocks of extensions whose texts are
 * not in the message tables fall back to the handwritten list extensionTexts.
 */
import { english } from "#block-kit/messages/english.ts";
import chinese from "#block-kit/messages/zh-cn.json";
import { type BlockEntry, blockCatalog, variableFieldTypes } from "#runtime/blocks/catalog.ts";
import { menuTexts as musicTexts } from "#runtime/extensions/builtin/music/names.ts";

/** Blocks that show a picture as their first part. */
const withPicture = new Set(["event_whenflagclicked", "motion_turnright", "motion_turnleft"]);

/** Texts that an extension gives once it is loaded, for those who look for its blocks before. */
const extensionTexts: Readonly<Record<string, string>> = {
  music_playDrumForBeats: "play drum [DRUM] for [BEATS] beats",
  music_restForBeats: "rest for [BEATS] beats",
  music_playNoteForBeats: "play note [NOTE] for [BEATS] beats",
  music_setInstrument: "set instrument to [INSTRUMENT]",
  music_setTempo: "set tempo to [TEMPO]",
  music_changeTempo: "change tempo by [TEMPO]",
  music_getTempo: "tempo",
  pen_clear: "erase all",
  pen_stamp: "stamp",
  pen_penDown: "pen down",
  pen_penUp: "pen up",
  pen_setPenColorToColor: "set pen color to [COLOR]",
  pen_changePenColorParamBy: "change pen [COLOR_PARAM] by [VALUE]",
  pen_setPenColorParamTo: "set pen [COLOR_PARAM] to [VALUE]",
  pen_changePenSizeBy: "change pen size by [SIZE]",
  pen_setPenSizeTo: "set pen size to [SIZE]",
  videoSensing_whenMotionGreaterThan: "when video motion > [REFERENCE]",
  videoSensing_videoOn: "video [ATTRIBUTE] on [SUBJECT]",
  videoSensing_videoToggle: "turn video [VIDEO_STATE]",
  videoSensing_setVideoTransparency: "set video transparency to [TRANSPARENCY]",
  text2speech_speakAndWaitBlock: "speak [WORDS]",
  text2speech_setVoiceBlock: "set voice to [VOICE]",
  text2speech_setLanguageBlock: "set language to [LANGUAGE]",
  translate_getTranslate: "translate [WORDS] to [LANGUAGE]",
  translate_getViewerLanguage: "language",
  makeymakey_whenMakeyKeyPressed: "when [KEY] key pressed",
  makeymakey_whenCodePressed: "when [SEQUENCE] pressed in order",
  microbit_whenButtonPressed: "when [BUTTONS] button pressed",
  microbit_whenGesture: "when [GESTURE_OPTIONS]",
  microbit_whenPinPressed: "when pin [PINS] connected",
  microbit_displaySymbol: "display [MATRIX]",
  microbit_displayText: "display text [TEXT]",
  microbit_displayClear: "clear display",
  microbit_raiseAlert: "raise alert",
  microbit_runMagneto: "calibrate compass",
  microbit_setMatrix: "set display to [LIGHTS]",
  microbit_getMagneticForce: "magnetic force",
  microbit_getTilt: "tilt angle [TILT_AXES]",
  microbit_getCompass: "compass direction",
  ev3_motorOn: "turn motor [MOTOR_MENU] on",
  ev3_motorOnFor: "turn motor [MOTOR_MENU] for [DURATION] seconds",
  ev3_motorStop: "stop motor [MOTOR_MENU]",
  ev3_motorSetPower: "set motor [MOTOR_MENU] power to [POWER] %",
  ev3_motorSetDirection: "set motor [MOTOR_MENU] direction [DIRECTION_MENU]",
  ev3_getMotorPosition: "position of motor [MOTOR_MENU]",
  ev3_whenDistance: "when distance [OP] [DISTANCE]",
  ev3_whenBrightness: "when brightness [OP] [BRIGHTNESS]",
  ev3_getDistance: "distance",
  ev3_getBrightness: "brightness",
  ev3_beep: "beep note [NOTE] for [DURATION] secs",
  boost_motorOn: "turn motor [BOOST_MOTOR_MENU] on",
  boost_motorOnFor: "turn motor [BOOST_MOTOR_MENU] for [DURATION] seconds",
  boost_motorOff: "turn motor [BOOST_MOTOR_MENU] off",
  boost_setMotorPower: "set motor [BOOST_MOTOR_MENU] speed to [POWER] %",
  boost_setMotorDirection: "set motor [BOOST_MOTOR_MENU] direction [BOOST_DIRECTION_MENU]",
  boost_whenTilted: "when tilted [BOOST_TILT_MENU]",
  boost_getTilt: "tilt angle [BOOST_TILT_MENU]",
  boost_getColor: "color",
  boost_setLight: "set light color to [COLOR]",
  wedo2_motor: "turn motor [MOTOR_ID] on",
  wedo2_motorOnFor: "turn motor [MOTOR_ID] on for [DURATION] seconds",
  wedo2_setMotorPower: "set motor [MOTOR_ID] power to [POWER] %",
  wedo2_setMotorDirection: "set motor [MOTOR_ID] direction to [MOTOR_DIRECTION]",
  wedo2_getMotorPower: "power of motor [MOTOR_ID]",
  wedo2_getMotorDirection: "direction of motor [MOTOR_ID]",
  wedo2_whenDistance: "when distance [OP] [DISTANCE]",
  wedo2_whenTilt: "when tilted [TILT_DIRECTION_ANY]",
  wedo2_getDistance: "distance",
  wedo2_getTilt: "tilt angle [TILT_DIRECTION_ANY]",
  gdxfor_whenGesture: "when [GESTURE_OPTIONS]",
  gdxfor_whenForcePushedOrPulled: "when force sensor [PUSH_PULL_OPTIONS]",
  gdxfor_whenTilt: "when tilted [TILT]",
  gdxfor_getForce: "force",
  gdxfor_getTilt: "tilt angle [TILT]",
  gdxfor_getRotation: "spin speed",
  gdxfor_isTilted: "tilted?",
  gdxfor_isFreeFall: "falling?",
  pq_lastKeyPressed: "last key pressed",
  pq_buttonIsDown: "[MOUSE_BUTTON] mouse button down?",
};

/**
 * Keeps just the default message of each entry, so that the music names fit the value-to-text
 * shape of the handwritten menus beside them.
 */
const inEnglish = (texts: (typeof musicTexts)[string]): Record<string, string> =>
  Object.fromEntries(Object.entries(texts).map(([value, { defaultMessage }]) => [value, defaultMessage]));

/** The same of entries in their menus, where the stored value does not say it: menu -> value -> text. */
export const extensionMenuTexts: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  DRUM: inEnglish(musicTexts.DRUM!),
  INSTRUMENT: inEnglish(musicTexts.INSTRUMENT!),
  buttons: { AB: "A+B" },
  BOOST_MOTOR_MENU: { AB: "A+B" },
  MATRIX: { arrow_north: "arrow north", arrow_e: "arrow east", arrow_s: "arrow south", arrow_w: "arrow west" },
  mouseButton: { 0: "(0) primary", 1: "(1) middle", 2: "(2) secondary" },
};

/**
 * These take precedence over the message table in labels(), which yields them unchanged. An entry
 * therefore has to be complete: slot names in square brackets, and the kinds in full-width
 * brackets at the end, as labels() would have appended them. An entry has an effect just when its
 * opcode is in blockCatalog.
 */
const ownTexts: Readonly<Record<string, string>> = {
  procedures_definition: "自定义积木定义",
  procedures_call: "调用自定义积木 [PROCEDURE]（PROCEDURE：string）",
  procedures_call_with_return: "调用自定义积木 [PROCEDURE] 并返回（PROCEDURE：string）",
  procedures_return: "返回 [VALUE]（VALUE：string）",
  control_if_else: "如果 [CONDITION] 那么 否则（CONDITION：Boolean）",
  control_all_at_once: "一口气执行",
  event_whenflagclicked: "当绿旗被点击",
  event_whenbroadcastreceived: "当接收到广播 [BROADCAST_OPTION]（BROADCAST_OPTION：broadcast）",
  operator_add: "[NUM1] + [NUM2]（NUM1：number, NUM2：number）",
  operator_subtract: "[NUM1] - [NUM2]（NUM1：number, NUM2：number）",
  operator_multiply: "[NUM1] * [NUM2]（NUM1：number, NUM2：number）",
  operator_divide: "[NUM1] / [NUM2]（NUM1：number, NUM2：number）",
  operator_lt: "[OPERAND1] < [OPERAND2]（OPERAND1：null, OPERAND2：null）",
  operator_equals: "[OPERAND1] = [OPERAND2]（OPERAND1：null, OPERAND2：null）",
  operator_gt: "[OPERAND1] > [OPERAND2]（OPERAND1：null, OPERAND2：null）",
  data_variable: "变量 [VARIABLE]（VARIABLE：variable）",
  data_listcontents: "列表 [LIST]（LIST：list）",
  data_addtolist: "将 [ITEM] 加入列表 [LIST]（ITEM：string, LIST：list）",
  argument_reporter_string_number: "自定义积木参数 [VALUE]（VALUE：parameter name）",
  argument_reporter_boolean: "自定义积木布尔参数 [VALUE]（VALUE：parameter name）",
};

/** Scripts have these only inside the slots of sound blocks. */
const menuLabels: Readonly<Record<string, string>> = {
  sound_sounds_menu: "声音 [SOUND_MENU]（SOUND_MENU：string）",
  sound_beats_menu: "节拍 [BEATS]（BEATS：string）",
  sound_effects_menu: "音效 [EFFECT]（EFFECT：string）",
};

/**
 * Turns the variable types used by variableFieldTypes into the words that labels show as a slot's
 * kind. A type that is added there needs a word here, because slotsOf reads this table without a
 * fallback.
 */
const dataKinds: Readonly<Record<string, string>> = { "": "variable", list: "list", broadcast_msg: "broadcast" };

/** Names and kinds of the slots that a block's text shows, in the order of its placeholders. */
function slotsOf(entry: BlockEntry): [name: string, kind: string][] {
  const fields = entry.fields.map(({ name }): [string, string] => {
    const type = variableFieldTypes[name];
    // The name alone does not make a data field: its menu must also draw on the project through
    // "from". A field with a known name but without such a menu counts as plain text.
    return [name, type !== undefined && entry.menus[name]?.from ? dataKinds[type]! : "string"];
  });
  // Statement inputs are the mouths of a block. They have no place in the label, and leaving them
  // in would shift the number of each slot after them.
  const inputs = entry.inputs
    .filter(({ accepts }) => accepts !== "statement")
    .map(({ name, accepts, shadow }): [string, string] => [
      name,
      accepts === "boolean" ? "Boolean" : /^(math_|note)/.test(shadow?.opcode ?? "") ? "number" : "string",
    ]);
  // Fields come before inputs, and fillIn relies on this order: with one field and one input, %1
  // is the field and %2 the input.
  return [...fields, ...inputs];
}

/** "move %1 steps" becomes "move [STEPS] steps". */
function fillIn(text: string, opcode: string, slots: readonly [name: string, kind: string][]): string {
  // The picture uses up the first number in the message, so it gets an entry of its own and the
  // real slots start at the second. In "turn %1 %2 degrees" the slot DEGREES thus belongs to %2;
  // without the extra entry it would land on %1.
  const names = [...(withPicture.has(opcode) ? [""] : []), ...slots.map(([name]) => `[${name}]`)];
  // Marks count from 1 and the array from 0, hence the subtraction. A mark is a single digit, so a
  // text can address nine parts at most.
  const filled = text.replace(/%(\d)/g, (_mark, place: string) => names[Number(place) - 1] ?? "");
  // Removing a mark can leave two spaces side by side or one at an end, so runs of spaces are
  // joined and the ends trimmed.
  return filled.replace(/ {2,}/g, " ").trim();
}

/**
 * Yields a pair for each catalogue block that has a text of its own or a Chinese message. Blocks
 * with neither are skipped without an error; _getAllBlockIds then falls back to the English label
 * or the opcode, and leaves such a block out if it is hidden.
 */
function* labels(): Iterable<[opcode: string, label: string]> {
  for (const [opcode, entry] of Object.entries(blockCatalog)) {
    const slots = slotsOf(entry);
    // The message table is keyed by the opcode in capitals, so motion_movesteps is looked up as
    // MOTION_MOVESTEPS.
    const text = (chinese as Record<string, string>)[opcode.toUpperCase()];
    if (ownTexts[opcode]) yield [opcode, ownTexts[opcode]];
    else if (text) {
      // Two touches of punctuation after the filling: no space before a full-width question mark,
      // and none between a colon and the slot that follows it.
      const label = fillIn(text, opcode, slots).replace(/ ？/g, "？").replaceAll(": [", ":[");
      // Has to search the finished label, since a translation may put the slots in another order
      // than their numbers.
      const place = (name: string) => label.indexOf(`[${name}]`);
      // Lists the kinds in the order a reader meets the slots: a text with %2 before %1 names the
      // second slot first. A slot that the text does not mention has position -1 and so comes to
      // the front. toSorted returns a new array and leaves slots as it was.
      const shown = slots.toSorted(([one], [other]) => place(one) - place(other));
      const kinds = shown.map(([name, kind]) => `${name}：${kind}`).join(", ");
      // With the text "移动 %1 步" and a number slot STEPS this gives "移动 [STEPS] 步（STEPS：number）". A
      // block without slots has an empty kinds string and gets no brackets at all.
      yield [opcode, label + (kinds && `（${kinds}）`)];
    }
  }
}

/** Chinese labels of the core's blocks, with their slots and what these take. */
export const AllBlockInfo: Readonly<Record<string, string>> = { ...Object.fromEntries(labels()), ...menuLabels };

/** The English label of a built-in block, with its slots in brackets. */
export function englishLabel(opcode: string): string | null {
  // Opcodes can come from outside, and a plain lookup of a name such as "constructor" would find
  // what objects inherit; hasOwn accepts just real catalogue entries.
  const entry = Object.hasOwn(blockCatalog, opcode) ? blockCatalog[opcode] : undefined;
  const text = english[opcode.toUpperCase()];
  // A message can be filled in just with the slots of its catalogue entry, so both are required.
  // Otherwise the handwritten text is returned, whose slots are already in brackets, and null when
  // there is none; callers supply their own fallback.
  return entry && text ? fillIn(text, opcode, slotsOf(entry)) : (extensionTexts[opcode] ?? null);
}

/**
 * Shared by the two pen blocks that take a color parameter, so that a search for "saturation" or
 * "transparency" finds both, although neither word is in their opcodes.
 */
const penParameters = "COLOR_PARAM menu values: color, saturation, brightness, transparency";

/** Further words under which people and models look for a block. */
export const BlockSearchAliases: Readonly<Record<string, readonly string[]>> = {
  event_whenflagclicked: ["当绿旗被点击", "绿旗", "开始", "启动"],
  event_whenbroadcastreceived: ["当接收到广播", "接收到广播", "收到广播", "广播触发"],
  event_broadcast: ["广播", "发送广播", "广播消息"],
  event_broadcastandwait: ["广播并等待", "发送广播并等待"],
  operator_lt: ["小于", "less", "operator.less", "operator.lt", "<"],
  operator_gt: ["大于", "greater", "operator.greater", "operator.gt", ">"],
  operator_equals: ["等于", "equal", "operator.equal", "operator.equals", "=="],
  pen_penDown: ["落笔", "下笔", "pen.down", "pen.penDown", "pen_penDown"],
  pen_penUp: ["抬笔", "停笔", "pen.up", "pen.penUp", "pen_penUp"],
  argument_reporter_string_number: [
    'argument.reporter_string_number({ $field_VALUE: "highlight" })',
    "自定义积木参数",
    "读取函数参数",
    "custom block argument reporter",
    "$field_VALUE",
  ],
  argument_reporter_boolean: [
    'argument.reporter_boolean({ $field_VALUE: "enabled" })',
    "自定义积木布尔参数",
    "读取布尔函数参数",
    "$field_VALUE",
  ],
  pen_setPenColorParamTo: [
    'pen.setPenColorParamTo({ $field_COLOR_PARAM: "color", VALUE: 50 })',
    "将笔的颜色/饱和度/亮度/透明度设为",
    penParameters,
    "$field_COLOR_PARAM",
  ],
  pen_changePenColorParamBy: [
    'pen.changePenColorParamBy({ $field_COLOR_PARAM: "brightness", VALUE: 10 })',
    "将笔的颜色/饱和度/亮度/透明度增加",
    penParameters,
    "$field_COLOR_PARAM",
  ],
  procedures_definition: ["自定义积木定义", "定义积木", "定义函数"],
  procedures_call: ["调用自定义积木", "调用函数", "执行自定义积木"],
  procedures_call_with_return: ["调用自定义积木并返回", "返回值积木", "返回值函数"],
};
