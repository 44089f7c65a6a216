import { blockCatalog, monitorIdFor } from "#runtime/blocks/catalog.ts";
import { escapeXml } from "#runtime/util/xml.ts";
import { type BlockColours, defaultColours } from "./colours.ts";
import { kit } from "./kit.ts";
import { keyOf } from "./messages/english.ts";

/** A category of the runtime: an extension, or "data" in place of the kit's own variables. */
export interface ToolboxCategory {
  id: string;
  xml: string;
}

interface Row {
  opcode: string;
  /** Where the row is offered; everywhere when absent. */
  only?: "sprite" | "stage";
  /** Palette values other than the catalogue's, by field. */
  fields?: Record<string, string>;
  /** Ids of the shadows that show where the sprite stands, by input. */
  shadowIds?: Record<string, string>;
  id?: string;
}

/** A list of rows that stand together; a wider gap parts it from the next. */
type Group = Array<string | Row>;

interface CategoryRow {
  id: string;
  name: string;
  colours: keyof BlockColours;
  groups: Group[];
}

const sprite = (...opcodes: string[]): Row[] => opcodes.map((opcode) => ({ opcode, only: "sprite" }));
const stage = (...opcodes: string[]): Row[] => opcodes.map((opcode) => ({ opcode, only: "stage" }));

/**
 * Stored toolbox layouts name a block by its position in the category:
 * never move or remove a row, and put new ones at the end of their category.
 */
const categories: CategoryRow[] = [
  {
    id: "motion",
    name: "MOTION",
    colours: "motion",
    groups: [
      sprite("motion_movesteps", "motion_turnright", "motion_turnleft"),
      [
        ...sprite("motion_goto"),
        { opcode: "motion_gotoxy", only: "sprite", shadowIds: { X: "movex", Y: "movey" } },
        ...sprite("motion_glideto"),
        { opcode: "motion_glidesecstoxy", only: "sprite", shadowIds: { X: "glidex", Y: "glidey" } },
      ],
      sprite("motion_pointindirection", "motion_pointtowards"),
      [
        ...sprite("motion_changexby"),
        { opcode: "motion_setx", only: "sprite", shadowIds: { X: "setx" } },
        ...sprite("motion_changeyby"),
        { opcode: "motion_sety", only: "sprite", shadowIds: { Y: "sety" } },
      ],
      sprite("motion_ifonedgebounce"),
      sprite("motion_setrotationstyle"),
      sprite("motion_xposition", "motion_yposition", "motion_direction"),
    ],
  },
  {
    id: "looks",
    name: "LOOKS",
    colours: "looks",
    groups: [
      sprite("looks_sayforsecs", "looks_say", "looks_thinkforsecs", "looks_think"),
      [
        ...sprite("looks_switchcostumeto", "looks_nextcostume"),
        "looks_switchbackdropto",
        ...stage("looks_switchbackdroptoandwait"),
        "looks_nextbackdrop",
      ],
      sprite("looks_changesizeby", "looks_setsizeto"),
      ["looks_changeeffectby", "looks_seteffectto", "looks_cleargraphiceffects"],
      sprite("looks_show", "looks_hide"),
      sprite("looks_gotofrontback", "looks_goforwardbackwardlayers"),
      [...sprite("looks_costumenumbername"), "looks_backdropnumbername", ...sprite("looks_size")],
    ],
  },
  {
    id: "sound",
    name: "SOUND",
    colours: "sounds",
    groups: [
      ["sound_playuntildone", "sound_play", "sound_stopallsounds"],
      ["sound_changeeffectby", "sound_seteffectto", "sound_cleareffects"],
      ["sound_changevolumeby", "sound_setvolumeto", "sound_volume"],
    ],
  },
  {
    id: "events",
    name: "EVENTS",
    colours: "event",
    groups: [
      [
        "event_whenflagclicked",
        "event_whenkeypressed",
        ...sprite("event_whenthisspriteclicked"),
        ...stage("event_whenstageclicked"),
        "event_whenbackdropswitchesto",
        "event_whengreaterthan",
      ],
      ["event_whenbroadcastreceived", "event_broadcast", "event_broadcastandwait"],
      sprite("event_whentouchingobject"),
    ],
  },
  {
    id: "control",
    name: "CONTROL",
    colours: "control",
    groups: [
      ["control_wait"],
      [
        "control_repeat",
        "control_forever",
        "control_if",
        "control_if_else",
        "control_wait_until",
        "control_repeat_until",
      ],
      ["control_stop"],
      [...sprite("control_start_as_clone"), "control_create_clone_of", ...sprite("control_delete_this_clone")],
      ["control_while", "control_for_each", "control_all_at_once"],
      ["control_get_counter", "control_incr_counter", "control_clear_counter"],
    ],
  },
  {
    id: "sensing",
    name: "SENSING",
    colours: "sensing",
    groups: [
      sprite("sensing_touchingobject", "sensing_touchingcolor", "sensing_coloristouchingcolor", "sensing_distanceto"),
      ["sensing_askandwait", "sensing_answer"],
      ["sensing_keypressed", "sensing_mousedown", "sensing_mousex", "sensing_mousey"],
      sprite("sensing_setdragmode"),
      ["sensing_loudness"],
      ["sensing_timer", "sensing_resettimer"],
      // The stage has no x position, which the catalogue names first.
      [{ opcode: "sensing_of", id: "of", fields: { PROPERTY: "backdrop #" } }],
      ["sensing_current", "sensing_dayssince2000"],
      ["sensing_username"],
      ["sensing_loud"],
    ],
  },
  {
    id: "operators",
    name: "OPERATORS",
    colours: "operators",
    groups: [
      ["operator_add", "operator_subtract", "operator_multiply", "operator_divide"],
      ["operator_random"],
      ["operator_gt", "operator_lt", "operator_equals"],
      ["operator_and", "operator_or", "operator_not"],
      ["operator_join", "operator_letter_of", "operator_length", "operator_contains"],
      ["operator_mod", "operator_round"],
      ["operator_mathop"],
    ],
  },
];

const element = (tag: string, attributes: Record<string, string | undefined>, content = ""): string => {
  const written = Object.entries(attributes)
    .map(([name, value]) => (value === undefined ? "" : ` ${name}="${escapeXml(value)}"`))
    .join("");
  return `<${tag}${written}>${content}</${tag}>`;
};

/** Names that the palette's menus start with; empty ones leave the choice to the menu. */
type ProjectNames = Partial<Record<string, string>>;

/** The store makes a first toolbox before the kit has texts. */
const startText = (value: string): string => kit.Msg?.[`TEXT_${keyOf(value)}`] ?? value;

/** The text of one palette block with its shadows, as the catalogue has them. */
export function paletteBlock(opcode: string, row: Partial<Row> = {}, names: ProjectNames = {}, targetId = ""): string {
  const entry = blockCatalog[opcode];
  const fieldText = (menuName: string, name: string, value: string): string => {
    const source = entry.menus[menuName]?.from;
    const shown = row.fields?.[menuName] ?? (source && names[source]) ?? value;
    // An empty menu field takes the first entry of its menu.
    return shown === "" && source ? "" : element("field", { name }, escapeXml(shown));
  };
  const fields = entry.fields.map(({ name, value }) => fieldText(name, name, value));
  const inputs = entry.inputs.map(({ name, shadow }) => {
    if (!shadow) return "";
    const value = shadow.opcode === "text" ? startText(shadow.value) : shadow.value;
    const content = fieldText(name, shadow.field, value);
    return element("value", { name }, element("shadow", { type: shadow.opcode, id: row.shadowIds?.[name] }, content));
  });
  const id = row.id ?? (entry.monitor ? monitorIdFor(opcode, targetId) : opcode);
  return element("block", { type: opcode, id }, fields.join("") + inputs.join(""));
}

/**
 * The text of the whole toolbox for one target.
 * The names are those of its last costume, the last backdrop and its last sound.
 */
export function makeToolboxXML(
  isInitialSetup: boolean,
  isStage = false,
  targetId = "",
  extensions: readonly ToolboxCategory[] = [],
  costumeName = "",
  backdropName = "",
  soundName = "",
  colours: Partial<BlockColours> = defaultColours,
): string {
  const names: ProjectNames = isInitialSetup
    ? {}
    : { costumes: costumeName, backdrops: backdropName, sounds: soundName };
  const here = isStage ? "stage" : "sprite";
  const shades = (key: keyof BlockColours) => {
    const { primary, tertiary } = (colours[key] ?? defaultColours[key]) as { primary: string; tertiary: string };
    return { colour: primary, secondaryColour: tertiary };
  };

  const builtIn = categories.map(({ id, name, colours: key, groups }) => {
    const content = groups
      .map((group) =>
        group
          .map((row) => (typeof row === "string" ? { opcode: row } : row))
          .filter((row: Row) => !row.only || row.only === here)
          .map((row: Row) => paletteBlock(row.opcode, row, names, targetId))
          .join(""),
      )
      .filter((text) => text)
      .join('<sep gap="36"></sep>');
    return element(
      "category",
      { id, name: `%{BKY_CATEGORY_${name}}`, ...shades(key) },
      content || element("label", { text: "%{BKY_MOTION_STAGE_SELECTED}" }),
    );
  });
  const variables =
    extensions.find(({ id }) => id === "data")?.xml ??
    element("category", {
      id: "variables",
      name: "%{BKY_CATEGORY_VARIABLES}",
      ...shades("data"),
      custom: "VARIABLE",
    });
  const myBlocks = element("category", {
    id: "myBlocks",
    name: "%{BKY_CATEGORY_MYBLOCKS}",
    ...shades("more"),
    custom: "PROCEDURE",
  });
  const others = extensions.filter(({ id }) => id !== "data").map(({ xml }) => xml);
  return `<xml style="display: none">${[...builtIn, variables, myBlocks, ...others].join("\n")}</xml>`;
}
