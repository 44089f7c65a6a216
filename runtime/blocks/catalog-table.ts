/**
 * The one table of all blocks of the core categories and the built-in extensions.
 * Plain data: runtime, block kit, toolbox and agent read it, so it imports nothing.
 * Values are those that project files hold.
 */

export type BlockKind = "command" | "reporter" | "boolean" | "hat";

/** Lists of the project that a menu shows behind its fixed values. */
export type MenuSource = "sprites" | "costumes" | "backdrops" | "sounds" | "messages" | "variables" | "lists";

/**
 * What a menu offers. The fixed values stand in the table; `from` names a list that the project
 * has to supply, so its entries are missing here. A menu such as that of the costumes has no fixed
 * value at all. The first fixed value serves as the default where a row gives none, so the order
 * of `values` matters.
 */
export interface BlockMenu {
  readonly values: readonly string[];
  readonly from?: MenuSource;
}

/**
 * The block that fills an input until something else is put there. `number("STEPS", 10)` gives one
 * with the opcode "math_number", the field "NUM" and the value "10", as text.
 */
export interface BlockShadow {
  /**
   * For a menu without a name of its own this is filled in by the loop behind the table; until
   * then it holds just a mark.
   */
  readonly opcode: string;
  /**
   * The field inside the shadow block, which need not be called like the input around it: the
   * input BROADCAST_INPUT holds a shadow with the field BROADCAST_OPTION.
   */
  readonly field: string;
  /** Value of the palette's block. */
  readonly value: string;
}

/**
 * A place that takes other blocks. `accepts` and `shadow` go together: `valueSlot` and `menu` give
 * "value" with a shadow, `condition` and `mouth` give the other two kinds with null.
 */
export interface BlockInput {
  /**
   * Also the key under which `menus` holds the menu of this input, so a name must not occur twice
   * among the inputs and fields of one block.
   */
  readonly name: string;
  /** "statement" is a mouth for blocks; "boolean" takes truth values only and has no shadow. */
  readonly accepts: "value" | "boolean" | "statement";
  /**
   * Null for mouths as well as for truth values, so a reader has to check before it asks for the
   * opcode.
   */
  readonly shadow: BlockShadow | null;
}

export interface BlockField {
  readonly name: string;
  /**
   * The default: the value given in the row, or else the first fixed one of its menu. A field for
   * variables or lists has no such first value, so the real name has to come from the project.
   */
  readonly value: string;
}

/**
 * What the table tells of one block. Entries are made by `block` from a list of slots and a few
 * flags; it sets all four booleans, so readers need no check for undefined.
 */
export interface BlockEntry {
  /** Toolbox id; blocks of lists have "lists", which the toolbox shows inside `variables`. */
  readonly category: string;
  readonly kind: BlockKind;
  /**
   * In the order of the slots in the row. Fields are kept apart, so the order between an input and
   * a field is lost: `data_replaceitemoflist` is written as INDEX, LIST, ITEM and ends up with the
   * inputs INDEX and ITEM and the field LIST.
   */
  readonly inputs: readonly BlockInput[];
  /** Values on the block itself; they take no reporter. */
  readonly fields: readonly BlockField[];
  /** By name of the input or field. */
  readonly menus: Readonly<Record<string, BlockMenu>>;
  /** Can be shown as a monitor on the stage. */
  readonly monitor: boolean;
  /** Known and kept, but in no palette. */
  readonly hidden: boolean;
  /** Nothing can follow. `control_stop` depends on its option. */
  readonly terminal: boolean;
  /** A hat that is tested in every frame and starts when its condition becomes true. */
  readonly edge: boolean;
}

/**
 * One place of a block as a row writes it. The helpers below set either `input` or `field`, not
 * both, and add `menu` where there is a choice; `block` then sorts the three into their lists.
 */
type Slot = { input?: BlockInput; field?: BlockField; menu?: BlockMenu };
/**
 * Spelled like the properties of BlockEntry that they switch on. A flag left out of a row means
 * false.
 */
type Flag = "monitor" | "hidden" | "terminal" | "edge";

/**
 * Works in two steps: the first call fixes which shadow block is used, the second gives the input
 * its name and default. The default becomes text, as in 0.25 to "0.25", because the table keeps
 * values the way project files do. Without `as const` the word "value" would widen to string and
 * the result would not fit a Slot.
 */
const valueSlot = (opcode: string, field: string) => (name: string, value: string | number) => ({
  input: { name, accepts: "value" as const, shadow: { opcode, field, value: String(value) } },
});
/**
 * This and the next four differ in the opcode of the shadow alone; all five keep their value in
 * NUM. Nothing here checks that a default suits its kind, so a row has to get that right itself.
 */
const number = valueSlot("math_number", "NUM");
const integer = valueSlot("math_integer", "NUM");
const whole = valueSlot("math_whole_number", "NUM");
const positive = valueSlot("math_positive_number", "NUM");
const angle = valueSlot("math_angle", "NUM");
const text = valueSlot("text", "TEXT");
const colour = valueSlot("colour_picker", "COLOUR");
const note = valueSlot("note", "NOTE");
/**
 * The return type is written out, so "boolean" is checked against BlockInput directly and needs no
 * `as const` as in `valueSlot`.
 */
const condition = (name: string): Slot => ({ input: { name, accepts: "boolean", shadow: null } });
/**
 * The default name fits the first mouth of a block. A second one needs a name of its own, as
 * `control_if_else` shows with SUBSTACK2.
 */
const mouth = (name = "SUBSTACK"): Slot => ({ input: { name, accepts: "statement", shadow: null } });

/** A slot whose shadow is a menu. Without `shadow` the menu block is named after the block, see `menuShadows`. */
const menu = (name: string, content: BlockMenu, shadow?: { opcode: string; field?: string }, value?: string): Slot => ({
  input: {
    name,
    accepts: "value",
    shadow: { opcode: shadow?.opcode ?? "", field: shadow?.field ?? name, value: value ?? content.values[0] ?? "" },
  },
  menu: content,
});
/**
 * Like `menu`, but the value lies in a field, so there is no shadow and no opcode to name. The
 * default follows the same rule: `choice("FRONT_BACK", values("front", "back"))` starts at
 * "front".
 */
const choice = (name: string, content: BlockMenu, value?: string): Slot => ({
  field: { name, value: value ?? content.values[0] ?? "" },
  menu: content,
});

const values = (...list: string[]): BlockMenu => ({ values: list });
/**
 * The source comes first and the fixed values follow: `project("sprites", "_mouse_", "_random_")`
 * offers those two besides the sprites and makes "_mouse_" the default. With a source alone there
 * is no first value to fall back on.
 */
const project = (from: MenuSource, ...fixed: string[]): BlockMenu => ({ values: fixed, from });

/**
 * Turns the slots and flags of a row into a full entry. Nothing is left undefined where a row is
 * short: `motion.command()` gives empty inputs, fields and menus, and four times false.
 */
const block = (category: string, kind: BlockKind, slots: readonly Slot[] = [], ...flags: Flag[]): BlockEntry => {
  const menus: Record<string, BlockMenu> = {};
  // The menu goes under the name of whichever half the slot has. The `!` holds because the helpers
  // that set `menu` also set an input or a field; a slot made by hand must do so too.
  for (const { input, field, menu: content } of slots) if (content) menus[(input ?? field!).name] = content;
  // In the two lists `?? []` makes flatMap drop a slot that lacks the part asked for, so a slot
  // with a field leaves no gap among the inputs.
  return {
    category,
    kind,
    inputs: slots.flatMap(({ input }) => input ?? []),
    fields: slots.flatMap(({ field }) => field ?? []),
    menus,
    monitor: flags.includes("monitor"),
    hidden: flags.includes("hidden"),
    terminal: flags.includes("terminal"),
    edge: flags.includes("edge"),
  };
};

/** command, reporter, boolean and hat of one category, so that the rows below stay short. */
const category = (id: string) => ({
  // `slots` may be left out: `block` then gets undefined and takes its default. Flags come after
  // the slots, so a row with a flag but no slots has to pass an empty list, as `motion_xposition`
  // does.
  command: (slots?: readonly Slot[], ...flags: Flag[]) => block(id, "command", slots, ...flags),
  reporter: (slots?: readonly Slot[], ...flags: Flag[]) => block(id, "reporter", slots, ...flags),
  boolean: (slots?: readonly Slot[], ...flags: Flag[]) => block(id, "boolean", slots, ...flags),
  hat: (slots?: readonly Slot[], ...flags: Flag[]) => block(id, "hat", slots, ...flags),
});

/**
 * The constant is just a handle for the rows; the string is what lands in `category`.
 */
const motion = category("motion");
const looks = category("looks");
const sound = category("sound");
const events = category("events");
const control = category("control");
const sensing = category("sensing");
const operators = category("operators");
/**
 * The opcodes of variables and lists both begin with "data_", so the category cannot be read off
 * the opcode and has to come from here.
 */
const variables = category("variables");
const lists = category("lists");
const myBlocks = category("myBlocks");
/**
 * From here on the id is also what the opcodes begin with, before the underscore, and what
 * `extensionMenu` gets as its first argument. Some constants are shorter than their id: `video`
 * stands for "videoSensing".
 */
const pen = category("pen");
const music = category("music");
const video = category("videoSensing");
const speech = category("text2speech");
const translate = category("translate");
const makey = category("makeymakey");
const microbit = category("microbit");
const ev3 = category("ev3");
const boost = category("boost");
const wedo = category("wedo2");
const force = category("gdxfor");
const pq = category("pq");

const letters = [..."abcdefghijklmnopqrstuvwxyz"];
const digits = [..."0123456789"];
/**
 * "space" stands first and is thereby the default of both blocks that use this list. The digits
 * are text like the rest.
 */
const keys = values("space", "left arrow", "right arrow", "down arrow", "up arrow", "any", ...letters, ...digits);
const looksEffects = values("COLOR", "FISHEYE", "WHIRL", "PIXELATE", "MOSAIC", "BRIGHTNESS", "GHOST");
const soundEffects = values("PITCH", "PAN");
/**
 * For going, gliding and pointing. The two fixed values stand beside the names of the sprites, and
 * "_mouse_" is the default.
 */
const places = project("sprites", "_mouse_", "_random_");
const touchable = project("sprites", "_mouse_", "_edge_");
/**
 * One list for the properties of sprites and of the stage. Nothing in the table ties it to the
 * object chosen in the same block, so a reader must expect pairs such as "_stage_" with "x
 * position".
 */
const properties = values(
  "x position",
  "y position",
  "direction",
  "costume #",
  "costume name",
  "size",
  "volume",
  "backdrop #",
  "backdrop name",
);
/**
 * Stored values that are matched as text, so the space in "e ^" and "10 ^" belongs to them.
 */
const functions = values(
  "abs",
  "floor",
  "ceiling",
  "sqrt",
  "sin",
  "cos",
  "tan",
  "asin",
  "acos",
  "atan",
  "ln",
  "log",
  "e ^",
  "10 ^",
);

/**
 * The opcode is given because the loop at the end would otherwise name the shadow after the block,
 * here "looks_switchcostumeto_menu".
 */
const costumeMenu = menu("COSTUME", project("costumes"), { opcode: "looks_costume" });
/**
 * Two blocks share this slot, one that waits and one that does not; the fixed opcode gives both
 * the same shadow block.
 */
const backdropMenu = menu("BACKDROP", project("backdrops"), { opcode: "looks_backdrops" });
const soundMenu = menu("SOUND_MENU", project("sounds"), { opcode: "sound_sounds_menu" });
/**
 * The field is named as well, since it differs from the input; without it `menu` would use
 * BROADCAST_INPUT for both.
 */
const messageMenu = menu("BROADCAST_INPUT", project("messages"), {
  opcode: "event_broadcast_menu",
  field: "BROADCAST_OPTION",
});
/**
 * A field, so no reporter can stand in for the variable. The same object is part of many entries,
 * so changing it in one of them would change it in the others too.
 */
const variable = choice("VARIABLE", project("variables"));
const list = choice("LIST", project("lists"));
const index = integer("INDEX", 1);

/**
 * `i` starts at 0, hence the 1 that is added: `numbered(3)` gives "1", "2" and "3". Drums and
 * instruments therefore start at "1".
 */
const numbered = (count: number) => values(...Array.from({ length: count }, (_, i) => String(i + 1)));
/**
 * `name` is the input on the block, while `menuName` ends the opcode of the shadow and names its
 * field. For the pen parameter the input is COLOR_PARAM, the shadow "pen_menu_colorParam" and its
 * field "colorParam". The two are often spelled alike, but they may not be swapped.
 */
const extensionMenu = (extension: string, name: string, menuName: string, content: BlockMenu, value?: string) =>
  menu(name, content, { opcode: `${extension}_menu_${menuName}`, field: menuName }, value);
const penParameter = extensionMenu(
  "pen",
  "COLOR_PARAM",
  "colorParam",
  values("color", "saturation", "brightness", "transparency"),
);

/**
 * The first value is "ar", so `text2speech_setLanguageBlock` has to name "en" as its default.
 */
export const speechLanguages = values(
  ...["ar", "zh-cn", "da", "nl", "en", "fr", "de", "hi", "is", "it", "ja", "ko", "nb", "pl", "pt-br", "pt", "ro"],
  ...["ru", "es", "es-419", "sv", "tr", "cy"],
);
/**
 * Not a longer form of the list above: "hi", "pt-br" and "es-419" are found there alone, so
 * neither list can stand in for the other. The block that uses this one names "es" as its default.
 */
export const translationLanguages = values(
  ...["am", "ar", "az", "eu", "bg", "ca", "zh-cn", "zh-tw", "hr", "cs", "da", "nl", "en", "et", "fi", "fr", "gl"],
  ...["de", "el", "he", "hu", "is", "id", "ga", "it", "ja", "ko", "lv", "lt", "mi", "nb", "fa", "pl", "pt", "ro"],
  ...["ru", "gd", "sr", "sk", "sl", "es", "sv", "th", "tr", "uk", "vi", "cy", "zu"],
);

const ev3Motor = extensionMenu("ev3", "MOTOR_MENU", "MOTOR_MENU", values("A", "B", "C", "D", "all"));
const boostMotor = extensionMenu("boost", "BOOST_MOTOR_MENU", "BOOST_MOTOR_MENU", values("A", "B", "AB", "C"));
/**
 * A plain array and not a BlockMenu, so that each tilt menu can spread it and add values of its
 * own, as `wedoTilt` does with "any".
 */
const directions = ["front", "back", "left", "right"];
const boostTilt = extensionMenu("boost", "BOOST_TILT_MENU", "BOOST_TILT_MENU", values(...directions));
/**
 * `ev3_motorSetDirection` keeps this in a field and `boost_setMotorDirection` in a shadow menu, so
 * the same values have to be read from different places.
 */
const turns = values("clockwise", "counterclockwise", "reverse");
const comparisons = values("<", "=", ">");
/**
 * Here "all" comes first and is the default, unlike in `ev3Motor`, where it stands last.
 */
const wedoMotor = extensionMenu("wedo2", "MOTOR_ID", "MOTOR_ID", values("all", "A", "B"));
/**
 * "any" stands last in the menu, so it is named once more as the default; without that both tilt
 * blocks would start at "front".
 */
const wedoTilt = extensionMenu(
  "wedo2",
  "TILT_DIRECTION_ANY",
  "TILT_DIRECTION_ANY",
  values(...directions, "any"),
  "any",
);
const forceTilt = extensionMenu("gdxfor", "TILT", "TILT", values(...directions));

/**
 * The key of a row is the opcode. The order of the rows counts: objects keep such keys in the
 * order they were added, and `blockCatalog` promises palette order. The record is writable because
 * the loop behind the table replaces its rows. Slots like `soundMenu` and `variable` sit in
 * several rows, so an entry is not the sole owner of what it holds.
 */
const entries: Record<string, BlockEntry> = {
  motion_movesteps: motion.command([number("STEPS", 10)]),
  motion_turnright: motion.command([number("DEGREES", 15)]),
  motion_turnleft: motion.command([number("DEGREES", 15)]),
  motion_goto: motion.command([menu("TO", places)]),
  motion_gotoxy: motion.command([number("X", 0), number("Y", 0)]),
  motion_glideto: motion.command([number("SECS", 1), menu("TO", places)]),
  motion_glidesecstoxy: motion.command([number("SECS", 1), number("X", 0), number("Y", 0)]),
  motion_pointindirection: motion.command([angle("DIRECTION", 90)]),
  motion_pointtowards: motion.command([menu("TOWARDS", places)]),
  motion_changexby: motion.command([number("DX", 10)]),
  motion_setx: motion.command([number("X", 0)]),
  motion_changeyby: motion.command([number("DY", 10)]),
  motion_sety: motion.command([number("Y", 0)]),
  motion_ifonedgebounce: motion.command(),
  motion_setrotationstyle: motion.command([choice("STYLE", values("left-right", "don't rotate", "all around"))]),
  motion_xposition: motion.reporter([], "monitor"),
  motion_yposition: motion.reporter([], "monitor"),
  motion_direction: motion.reporter([], "monitor"),
  motion_movegrids: motion.command([number("STEPS", 1)], "hidden"),
  motion_scroll_right: motion.command([number("DISTANCE", 10)], "hidden"),
  motion_scroll_up: motion.command([number("DISTANCE", 10)], "hidden"),
  motion_align_scene: motion.command(
    [choice("ALIGNMENT", values("bottom-left", "bottom-right", "middle", "top-left", "top-right"))],
    "hidden",
  ),
  motion_xscroll: motion.reporter([], "hidden"),
  motion_yscroll: motion.reporter([], "hidden"),

  looks_sayforsecs: looks.command([text("MESSAGE", "Hello!"), number("SECS", 2)]),
  looks_say: looks.command([text("MESSAGE", "Hello!")]),
  looks_thinkforsecs: looks.command([text("MESSAGE", "Hmm..."), number("SECS", 2)]),
  looks_think: looks.command([text("MESSAGE", "Hmm...")]),
  looks_switchcostumeto: looks.command([costumeMenu]),
  looks_nextcostume: looks.command(),
  looks_switchbackdropto: looks.command([backdropMenu]),
  looks_switchbackdroptoandwait: looks.command([backdropMenu]),
  looks_nextbackdrop: looks.command(),
  looks_changesizeby: looks.command([number("CHANGE", 10)]),
  looks_setsizeto: looks.command([number("SIZE", 100)]),
  looks_changeeffectby: looks.command([choice("EFFECT", looksEffects), number("CHANGE", 25)]),
  looks_seteffectto: looks.command([choice("EFFECT", looksEffects), number("VALUE", 0)]),
  looks_cleargraphiceffects: looks.command(),
  looks_show: looks.command(),
  looks_hide: looks.command(),
  looks_gotofrontback: looks.command([choice("FRONT_BACK", values("front", "back"))]),
  looks_goforwardbackwardlayers: looks.command([
    choice("FORWARD_BACKWARD", values("forward", "backward")),
    integer("NUM", 1),
  ]),
  looks_costumenumbername: looks.reporter([choice("NUMBER_NAME", values("number", "name"))], "monitor"),
  looks_backdropnumbername: looks.reporter([choice("NUMBER_NAME", values("number", "name"))], "monitor"),
  looks_size: looks.reporter([], "monitor"),
  looks_hideallsprites: looks.command([], "hidden"),
  looks_changestretchby: looks.command([number("CHANGE", 10)], "hidden"),
  looks_setstretchto: looks.command([number("STRETCH", 100)], "hidden"),

  sound_playuntildone: sound.command([soundMenu]),
  sound_play: sound.command([soundMenu]),
  sound_stopallsounds: sound.command(),
  sound_changeeffectby: sound.command([choice("EFFECT", soundEffects), number("VALUE", 10)]),
  sound_seteffectto: sound.command([choice("EFFECT", soundEffects), number("VALUE", 100)]),
  sound_cleareffects: sound.command(),
  sound_changevolumeby: sound.command([number("VOLUME", -10)]),
  sound_setvolumeto: sound.command([number("VOLUME", 100)]),
  sound_volume: sound.reporter([], "monitor"),
  sound_beats_menu: sound.reporter([choice("BEATS", values())], "hidden"),
  sound_effects_menu: sound.reporter([choice("EFFECT", soundEffects)], "hidden"),

  event_whenflagclicked: events.hat(),
  event_whenkeypressed: events.hat([choice("KEY_OPTION", keys)]),
  event_whenthisspriteclicked: events.hat(),
  event_whenstageclicked: events.hat(),
  event_whentouchingobject: events.hat(
    [menu("TOUCHINGOBJECTMENU", touchable, { opcode: "event_touchingobjectmenu" })],
    "edge",
  ),
  event_whenbackdropswitchesto: events.hat([choice("BACKDROP", project("backdrops"))]),
  event_whengreaterthan: events.hat(
    [choice("WHENGREATERTHANMENU", values("LOUDNESS", "TIMER")), number("VALUE", 10)],
    "edge",
  ),
  event_whenbroadcastreceived: events.hat([choice("BROADCAST_OPTION", project("messages"))]),
  event_broadcast: events.command([messageMenu]),
  event_broadcastandwait: events.command([messageMenu]),

  control_wait: control.command([positive("DURATION", 1)]),
  control_repeat: control.command([whole("TIMES", 10), mouth()]),
  control_forever: control.command([mouth()], "terminal"),
  control_if: control.command([condition("CONDITION"), mouth()]),
  control_if_else: control.command([condition("CONDITION"), mouth(), mouth("SUBSTACK2")]),
  control_wait_until: control.command([condition("CONDITION")]),
  control_repeat_until: control.command([condition("CONDITION"), mouth()]),
  control_while: control.command([condition("CONDITION"), mouth()]),
  control_for_each: control.command([variable, whole("VALUE", 10), mouth()]),
  control_stop: control.command(
    [choice("STOP_OPTION", values("all", "this script", "other scripts in sprite", "other scripts in stage"))],
    "terminal",
  ),
  control_start_as_clone: control.hat(),
  control_create_clone_of: control.command([menu("CLONE_OPTION", project("sprites", "_myself_"))]),
  control_delete_this_clone: control.command([], "terminal"),
  control_get_counter: control.reporter(),
  control_incr_counter: control.command(),
  control_clear_counter: control.command(),
  control_all_at_once: control.command([mouth()]),

  sensing_touchingobject: sensing.boolean([
    menu("TOUCHINGOBJECTMENU", touchable, { opcode: "sensing_touchingobjectmenu" }),
  ]),
  sensing_touchingcolor: sensing.boolean([colour("COLOR", "#ff5c8a")]),
  sensing_coloristouchingcolor: sensing.boolean([colour("COLOR", "#ff5c8a"), colour("COLOR2", "#35b6e8")]),
  sensing_distanceto: sensing.reporter([
    menu("DISTANCETOMENU", project("sprites", "_mouse_"), { opcode: "sensing_distancetomenu" }),
  ]),
  sensing_askandwait: sensing.command([text("QUESTION", "What's your name?")]),
  sensing_answer: sensing.reporter([], "monitor"),
  sensing_keypressed: sensing.boolean([menu("KEY_OPTION", keys, { opcode: "sensing_keyoptions" })]),
  sensing_mousedown: sensing.boolean(),
  sensing_mousex: sensing.reporter(),
  sensing_mousey: sensing.reporter(),
  sensing_setdragmode: sensing.command([choice("DRAG_MODE", values("draggable", "not draggable"))]),
  sensing_loudness: sensing.reporter([], "monitor"),
  sensing_loud: sensing.boolean(),
  sensing_timer: sensing.reporter([], "monitor"),
  sensing_resettimer: sensing.command(),
  sensing_of: sensing.reporter([
    choice("PROPERTY", properties),
    menu("OBJECT", project("sprites", "_stage_"), { opcode: "sensing_of_object_menu" }),
  ]),
  sensing_current: sensing.reporter(
    [choice("CURRENTMENU", values("YEAR", "MONTH", "DATE", "DAYOFWEEK", "HOUR", "MINUTE", "SECOND"))],
    "monitor",
  ),
  sensing_dayssince2000: sensing.reporter(),
  sensing_username: sensing.reporter([], "monitor"),
  sensing_userid: sensing.reporter([], "hidden"),

  operator_add: operators.reporter([number("NUM1", ""), number("NUM2", "")]),
  operator_subtract: operators.reporter([number("NUM1", ""), number("NUM2", "")]),
  operator_multiply: operators.reporter([number("NUM1", ""), number("NUM2", "")]),
  operator_divide: operators.reporter([number("NUM1", ""), number("NUM2", "")]),
  operator_random: operators.reporter([number("FROM", 1), number("TO", 10)]),
  operator_gt: operators.boolean([text("OPERAND1", ""), text("OPERAND2", "50")]),
  operator_lt: operators.boolean([text("OPERAND1", ""), text("OPERAND2", "50")]),
  operator_equals: operators.boolean([text("OPERAND1", ""), text("OPERAND2", "50")]),
  operator_and: operators.boolean([condition("OPERAND1"), condition("OPERAND2")]),
  operator_or: operators.boolean([condition("OPERAND1"), condition("OPERAND2")]),
  operator_not: operators.boolean([condition("OPERAND")]),
  operator_join: operators.reporter([text("STRING1", "apple "), text("STRING2", "banana")]),
  operator_letter_of: operators.reporter([whole("LETTER", 1), text("STRING", "apple")]),
  operator_length: operators.reporter([text("STRING", "apple")]),
  operator_contains: operators.boolean([text("STRING1", "apple"), text("STRING2", "a")]),
  operator_mod: operators.reporter([number("NUM1", ""), number("NUM2", "")]),
  operator_round: operators.reporter([number("NUM", "")]),
  operator_mathop: operators.reporter([choice("OPERATOR", functions), number("NUM", "")]),

  data_variable: variables.reporter([variable], "monitor"),
  data_setvariableto: variables.command([variable, text("VALUE", 0)]),
  data_changevariableby: variables.command([variable, number("VALUE", 1)]),
  data_showvariable: variables.command([variable]),
  data_hidevariable: variables.command([variable]),
  data_listcontents: lists.reporter([list], "monitor"),
  data_addtolist: lists.command([text("ITEM", "thing"), list]),
  data_deleteoflist: lists.command([index, list]),
  data_deletealloflist: lists.command([list]),
  data_insertatlist: lists.command([text("ITEM", "thing"), index, list]),
  data_replaceitemoflist: lists.command([index, list, text("ITEM", "thing")]),
  data_itemoflist: lists.reporter([index, list]),
  data_itemnumoflist: lists.reporter([text("ITEM", "thing"), list]),
  data_lengthoflist: lists.reporter([list]),
  data_listcontainsitem: lists.boolean([list, text("ITEM", "thing")]),
  data_showlist: lists.command([list]),
  data_hidelist: lists.command([list]),

  // Their slots come from the mutation; the palette is made by the kit.
  procedures_definition: myBlocks.hat([{ input: { name: "custom_block", accepts: "statement", shadow: null } }]),
  procedures_prototype: myBlocks.command([], "hidden"),
  procedures_call: myBlocks.command(),
  procedures_return: myBlocks.command([text("VALUE", "")], "terminal"),
  procedures_call_with_return: myBlocks.reporter([text("PROCEDURE", "")], "hidden"),
  argument_reporter_string_number: myBlocks.reporter([{ field: { name: "VALUE", value: "" } }], "hidden"),
  argument_reporter_boolean: myBlocks.boolean([{ field: { name: "VALUE", value: "" } }], "hidden"),

  music_playDrumForBeats: music.command([extensionMenu("music", "DRUM", "DRUM", numbered(18)), number("BEATS", 0.25)]),
  music_restForBeats: music.command([number("BEATS", 0.25)]),
  music_playNoteForBeats: music.command([note("NOTE", 60), number("BEATS", 0.25)]),
  music_setInstrument: music.command([extensionMenu("music", "INSTRUMENT", "INSTRUMENT", numbered(20))]),
  music_setTempo: music.command([number("TEMPO", 60)]),
  music_changeTempo: music.command([number("TEMPO", 20)]),
  music_getTempo: music.reporter([], "monitor"),
  music_midiPlayDrumForBeats: music.command([number("DRUM", 36), number("BEATS", 0.25)], "hidden"),
  music_midiSetInstrument: music.command([number("INSTRUMENT", 1)], "hidden"),

  pen_clear: pen.command(),
  pen_stamp: pen.command(),
  pen_penDown: pen.command(),
  pen_penUp: pen.command(),
  pen_setPenColorToColor: pen.command([colour("COLOR", "#2f6bff")]),
  pen_changePenColorParamBy: pen.command([penParameter, number("VALUE", 10)]),
  pen_setPenColorParamTo: pen.command([penParameter, number("VALUE", 50)]),
  pen_changePenSizeBy: pen.command([number("SIZE", 1)]),
  pen_setPenSizeTo: pen.command([number("SIZE", 1)]),
  pen_setPenHueToNumber: pen.command([number("HUE", 1)], "hidden"),
  pen_changePenHueBy: pen.command([number("HUE", 10)], "hidden"),
  pen_setPenShadeToNumber: pen.command([number("SHADE", 1)], "hidden"),
  pen_changePenShadeBy: pen.command([number("SHADE", 10)], "hidden"),

  videoSensing_whenMotionGreaterThan: video.hat([number("REFERENCE", 10)], "edge"),
  videoSensing_videoOn: video.reporter([
    extensionMenu("videoSensing", "ATTRIBUTE", "ATTRIBUTE", values("motion", "direction")),
    extensionMenu("videoSensing", "SUBJECT", "SUBJECT", values("stage", "this sprite"), "this sprite"),
  ]),
  videoSensing_videoToggle: video.command([
    extensionMenu("videoSensing", "VIDEO_STATE", "VIDEO_STATE", values("on", "off", "on-flipped")),
  ]),
  videoSensing_setVideoTransparency: video.command([number("TRANSPARENCY", 50)]),

  text2speech_speakAndWaitBlock: speech.command([text("WORDS", "hello")]),
  text2speech_setVoiceBlock: speech.command([
    extensionMenu("text2speech", "VOICE", "voices", values("ALTO", "TENOR", "SQUEAK", "GIANT", "KITTEN")),
  ]),
  text2speech_setLanguageBlock: speech.command([
    extensionMenu("text2speech", "LANGUAGE", "languages", speechLanguages, "en"),
  ]),

  translate_getTranslate: translate.reporter([
    text("WORDS", "hello"),
    extensionMenu("translate", "LANGUAGE", "languages", translationLanguages, "es"),
  ]),
  translate_getViewerLanguage: translate.reporter([], "monitor"),

  makeymakey_whenMakeyKeyPressed: makey.hat(
    [
      extensionMenu(
        "makeymakey",
        "KEY",
        "KEY",
        values("up arrow", "down arrow", "left arrow", "right arrow", "space", "w", "a", "s", "d", "f", "g"),
        "space",
      ),
    ],
    "edge",
  ),
  makeymakey_whenCodePressed: makey.hat(
    [
      extensionMenu(
        "makeymakey",
        "SEQUENCE",
        "SEQUENCE",
        values(
          "LEFT UP RIGHT",
          "RIGHT UP LEFT",
          "LEFT RIGHT",
          "RIGHT LEFT",
          "UP DOWN",
          "DOWN UP",
          "UP RIGHT DOWN LEFT",
          "UP LEFT DOWN RIGHT",
          "UP UP DOWN DOWN LEFT RIGHT LEFT RIGHT",
        ),
      ),
    ],
    "edge",
  ),

  microbit_whenButtonPressed: microbit.hat(
    [extensionMenu("microbit", "BUTTONS", "buttons", values("A", "B", "AB"))],
    "edge",
  ),
  microbit_whenGesture: microbit.hat(
    [
      extensionMenu(
        "microbit",
        "GESTURE_OPTIONS",
        "gestureOptions",
        values("shake", "tilt up", "tilt down", "tilt left", "tilt right", "face up", "face down", "freely"),
      ),
    ],
    "edge",
  ),
  microbit_whenPinPressed: microbit.hat([extensionMenu("microbit", "PINS", "PINS", values("0", "1", "2"))], "edge"),
  microbit_displaySymbol: microbit.command([
    choice(
      "MATRIX",
      values(
        ..."heart happy sad confused angry asleep surprised meh yes no arrow_north arrow_e arrow_s arrow_w".split(" "),
      ),
    ),
  ]),
  microbit_displayText: microbit.command([text("TEXT", "Hello!")]),
  microbit_displayClear: microbit.command(),
  microbit_raiseAlert: microbit.command(),
  microbit_runMagneto: microbit.command(),
  microbit_setMatrix: microbit.command([text("LIGHTS", "01010 11111")]),
  microbit_getMagneticForce: microbit.reporter([], "monitor"),
  microbit_getTilt: microbit.reporter([extensionMenu("microbit", "TILT_AXES", "TILT_AXES", values("x", "y", "z"))]),
  microbit_getCompass: microbit.reporter([], "monitor"),

  ev3_motorOn: ev3.command([ev3Motor]),
  ev3_motorOnFor: ev3.command([ev3Motor, number("DURATION", 1)]),
  ev3_motorStop: ev3.command([ev3Motor]),
  ev3_motorSetPower: ev3.command([ev3Motor, number("POWER", 100)]),
  ev3_motorSetDirection: ev3.command([ev3Motor, choice("DIRECTION_MENU", turns)]),
  ev3_getMotorPosition: ev3.reporter([ev3Motor]),
  ev3_whenDistance: ev3.hat([choice("OP", comparisons), number("DISTANCE", 5)], "edge"),
  ev3_whenBrightness: ev3.hat([choice("OP", comparisons), number("BRIGHTNESS", 50)], "edge"),
  ev3_getDistance: ev3.reporter([], "monitor"),
  ev3_getBrightness: ev3.reporter([], "monitor"),
  ev3_beep: ev3.command([note("NOTE", 60), number("DURATION", 0.5)]),

  boost_motorOn: boost.command([boostMotor]),
  boost_motorOnFor: boost.command([boostMotor, number("DURATION", 1)]),
  boost_motorOff: boost.command([boostMotor]),
  boost_setMotorPower: boost.command([boostMotor, number("POWER", 100)]),
  boost_setMotorDirection: boost.command([
    boostMotor,
    extensionMenu("boost", "BOOST_DIRECTION_MENU", "BOOST_DIRECTION_MENU", turns),
  ]),
  boost_whenTilted: boost.hat([boostTilt], "edge"),
  boost_getTilt: boost.reporter([boostTilt]),
  boost_getColor: boost.reporter([], "monitor"),
  boost_setLight: boost.command([colour("COLOR", "#2f6bff")]),

  wedo2_motor: wedo.command([wedoMotor]),
  wedo2_motorOnFor: wedo.command([wedoMotor, number("DURATION", 1)]),
  wedo2_setMotorPower: wedo.command([wedoMotor, number("POWER", 100)]),
  wedo2_setMotorDirection: wedo.command([
    wedoMotor,
    extensionMenu("wedo2", "MOTOR_DIRECTION", "MOTOR_DIRECTION", values("this way", "that way", "reverse")),
  ]),
  wedo2_getMotorPower: wedo.reporter([wedoMotor]),
  wedo2_getMotorDirection: wedo.reporter([wedoMotor]),
  wedo2_whenDistance: wedo.hat([extensionMenu("wedo2", "OP", "OP", comparisons), number("DISTANCE", 50)], "edge"),
  wedo2_whenTilt: wedo.hat([wedoTilt], "edge"),
  wedo2_getDistance: wedo.reporter([], "monitor"),
  wedo2_getTilt: wedo.reporter([wedoTilt]),

  gdxfor_whenGesture: force.hat(
    [
      extensionMenu(
        "gdxfor",
        "GESTURE_OPTIONS",
        "gestureOptions",
        values("shaken", "thrown", "pushed", "pulled", "freefall", "tilted"),
      ),
    ],
    "edge",
  ),
  gdxfor_whenForcePushedOrPulled: force.hat(
    [extensionMenu("gdxfor", "PUSH_PULL_OPTIONS", "pushPullOptions", values("pushed", "pulled"))],
    "edge",
  ),
  gdxfor_whenTilt: force.hat([forceTilt], "edge"),
  gdxfor_getForce: force.reporter([], "monitor"),
  gdxfor_getTilt: force.reporter([forceTilt]),
  gdxfor_getRotation: force.reporter([], "monitor"),
  gdxfor_isTilted: force.boolean(),
  gdxfor_isFreeFall: force.boolean(),

  pq_lastKeyPressed: pq.reporter([], "monitor"),
  pq_buttonIsDown: pq.boolean([extensionMenu("pq", "MOUSE_BUTTON", "mouseButton", values("0", "1", "2"))]),
};

// A menu block without a name of its own is called after its block.
for (const [opcode, entry] of Object.entries(entries)) {
  // The entry and its inputs are copied and not changed in place, since slots are shared between
  // rows. `motion_goto` leaves its menu unnamed and so gets the shadow "motion_goto_menu". An
  // input without a shadow gives undefined in the test and passes through as it is, and so does a
  // shadow that already has an opcode. Object.entries took its list before the first change, and
  // writing to a key that exists keeps its place, so the palette order survives.
  entries[opcode] = {
    ...entry,
    inputs: entry.inputs.map((input) =>
      input.shadow?.opcode === "" ? { ...input, shadow: { ...input.shadow, opcode: `${opcode}_menu` } } : input,
    ),
  };
}

/** All blocks by opcode, in palette order within a category. */
export const blockCatalog: Readonly<Record<string, BlockEntry>> = entries;
