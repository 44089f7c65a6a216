/** What stands in a new input. A function gives another value each time. */
export interface NewShadow {
  shadowType: string;
  value: string | (() => string);
}

/** What an entry of a block's menu makes of the block. */
export interface SwitchEntry {
  /** The other block; without it the type stays. */
  opcode?: string;
  /** Stands for the block itself. */
  isNoop?: boolean;
  /** Shown as it is, in place of the text for the opcode. */
  msg?: string;
  /** Inputs and fields that have another name in the other block. */
  remapInputName?: Record<string, string>;
  /** Inputs that the other block lacks. What stands in them stays as a loose stack. */
  splitInputs?: string[];
  createInputs?: Record<string, NewShadow>;
  /** Inputs that take another kind of value by hand. */
  remapShadowType?: Record<string, string>;
  /** Values of fields, by the field's name in the old block. */
  mapFieldValues?: Record<string, Record<string, string>>;
  /** Attributes of the mutation. */
  mutate?: Record<string, string>;
  /** Only the field `VALUE` changes. */
  fieldValue?: string;
}

/** What tells a block from the others of its group. */
interface Member {
  /** What all of the group have, under a name of its own. */
  names?: Record<string, string>;
  /** Inputs that not all of the group have, with what stands in them at first. */
  inputs?: Record<string, NewShadow | null>;
  shadows?: Record<string, string>;
  /** Values of a field, by what they mean in the whole group. */
  values?: Record<string, Record<string, string>>;
  /** The entries of its menu, where they are not the whole group in its order. */
  menu?: string[];
}
/** Blocks that can take each other's place, by opcode. */
type Group = Record<string, Member>;

const alike = (...opcodes: string[]): Group => Object.fromEntries(opcodes.map((opcode) => [opcode, {}]));

/** The same number under another name. */
const value = (name: string): Member => ({ names: { value: name } });

const randomColour = (): string =>
  `#${Math.floor(Math.random() * 256 ** 3)
    .toString(16)
    .padStart(6, "0")}`;

const seconds = { inputs: { SECS: { shadowType: "math_number", value: "2" } } };
const timedMenu = ["looks_say", "looks_think", "looks_sayforsecs", "looks_thinkforsecs"];

/** By the setting that offers them. */
const groups: Record<string, Group[]> = {
  motion: [
    alike("motion_turnright", "motion_turnleft"),
    {
      motion_setx: value("X"),
      motion_changexby: value("DX"),
      motion_sety: value("Y"),
      motion_changeyby: value("DY"),
    },
    alike("motion_xposition", "motion_yposition"),
  ],
  looks: [
    { looks_seteffectto: value("VALUE"), looks_changeeffectby: value("CHANGE") },
    { looks_setsizeto: value("SIZE"), looks_changesizeby: value("CHANGE") },
    alike("looks_costumenumbername", "looks_backdropnumbername"),
    alike("looks_show", "looks_hide"),
    alike("looks_nextcostume", "looks_nextbackdrop"),
    {
      looks_say: {},
      looks_sayforsecs: { ...seconds, menu: timedMenu },
      looks_think: {},
      looks_thinkforsecs: { ...seconds, menu: timedMenu },
    },
    alike("looks_switchbackdropto", "looks_switchbackdroptoandwait"),
    {
      looks_gotofrontback: {
        names: { way: "FRONT_BACK" },
        values: { way: { front: "front", back: "back" } },
      },
      looks_goforwardbackwardlayers: {
        names: { way: "FORWARD_BACKWARD" },
        values: { way: { front: "forward", back: "backward" } },
        inputs: { NUM: { shadowType: "math_integer", value: "1" } },
      },
    },
  ],
  sound: [
    alike("sound_play", "sound_playuntildone"),
    alike("sound_seteffectto", "sound_changeeffectby"),
    alike("sound_setvolumeto", "sound_changevolumeby"),
  ],
  event: [alike("event_broadcast", "event_broadcastandwait")],
  control: [
    { control_if: {}, control_if_else: { inputs: { SUBSTACK2: null } } },
    {
      control_repeat_until: { inputs: { CONDITION: null, SUBSTACK: null } },
      control_wait_until: { inputs: { CONDITION: null }, menu: ["control_repeat_until", "control_wait_until"] },
      control_forever: { inputs: { SUBSTACK: null }, menu: ["control_repeat_until", "control_forever"] },
    },
  ],
  operator: [
    alike("operator_gt", "operator_equals", "operator_lt"),
    alike("operator_add", "operator_subtract", "operator_multiply", "operator_divide", "operator_mod"),
    alike("operator_and", "operator_or"),
  ],
  sensing: [
    alike("sensing_mousex", "sensing_mousey"),
    {
      sensing_touchingcolor: {},
      sensing_coloristouchingcolor: { inputs: { COLOR2: { shadowType: "colour_picker", value: randomColour } } },
    },
  ],
  data: [
    {
      data_setvariableto: { shadows: { VALUE: "text" } },
      data_changevariableby: { shadows: { VALUE: "math_number" } },
    },
    alike("data_showvariable", "data_hidevariable"),
    alike("data_showlist", "data_hidelist"),
    alike("data_replaceitemoflist", "data_insertatlist"),
    {
      data_deleteoflist: { inputs: { INDEX: { shadowType: "math_integer", value: "1" } } },
      data_deletealloflist: {},
    },
  ],
  extension: [
    alike("pen_penDown", "pen_penUp"),
    alike("pen_setPenColorParamTo", "pen_changePenColorParamBy"),
    alike("pen_setPenHueToNumber", "pen_changePenHueBy"),
    alike("pen_setPenShadeToNumber", "pen_changePenShadeBy"),
    alike("pen_setPenSizeTo", "pen_changePenSizeBy"),
    alike("music_setTempo", "music_changeTempo"),
  ],
};

const changed = <Value>(record: Record<string, Value>) => (Object.keys(record).length > 0 ? record : undefined);

/** What has to change when one member of a group becomes another one. */
function entryFor(from: Member, to: Member, opcode: string): SwitchEntry {
  const { names = {}, inputs = {}, values = {} } = from;
  const pairs = Object.keys(names).map((name) => [names[name]!, to.names![name]!]);
  const fields = Object.entries(values).map(([name, own]) => [
    names[name]!,
    Object.fromEntries(Object.entries(own).map(([meaning, old]) => [old, to.values![name]![meaning]!])),
  ]);
  const missing = Object.entries(to.inputs ?? {}).filter(([name, shadow]) => !(name in inputs) && shadow);
  const lost = Object.keys(inputs).filter((name) => !(name in (to.inputs ?? {})));
  return {
    opcode,
    remapInputName: changed(Object.fromEntries(pairs)),
    splitInputs: lost.length > 0 ? lost : undefined,
    createInputs: changed(Object.fromEntries(missing) as Record<string, NewShadow>),
    remapShadowType: to.shadows,
    mapFieldValues: changed(Object.fromEntries(fields)),
  };
}

/** By opcode: the entries of the block's menu, in their order. */
export function buildBlockSwitches(isOffered: (setting: string) => boolean): Record<string, SwitchEntry[]> {
  const switches: Record<string, SwitchEntry[]> = { data_variable: [], data_listcontents: [] };
  for (const group of Object.keys(groups)
    .filter(isOffered)
    .flatMap((setting) => groups[setting]!)) {
    for (const [opcode, member] of Object.entries(group)) {
      switches[opcode] = (member.menu ?? Object.keys(group)).map((other) =>
        other === opcode ? { isNoop: true } : entryFor(member, group[other]!, other),
      );
    }
  }
  return switches;
}

/** Keeps the names of the debugger's blocks apart from those that users give. */
const HIDDEN = "\u200b\u200b";
const debuggerBlocks = ["log", "warn", "error"];
const codeOf = (name: string): string => `${HIDDEN}${name}${HIDDEN} %s`;

/** The same for blocks of add-ons, by their procedure code. `translate` gives their texts. */
export function buildProcCodeSwitches(
  isOffered: (setting: string) => boolean,
  translate: (key: string) => string,
): Record<string, SwitchEntry[]> {
  if (!isOffered("za")) return {};
  const entries = (own: string): SwitchEntry[] =>
    debuggerBlocks.map((name) => {
      const msg = translate(`debugger_${name}`);
      return name === own ? { isNoop: true, msg } : { mutate: { proccode: codeOf(name) }, msg };
    });
  return Object.fromEntries(debuggerBlocks.map((name) => [codeOf(name), entries(name)]));
}
