/*
 * Turns a stored block into one line of text that a search can be compared with. The English
 * templates are parsed into parts when the module loads, and a `Line` joins the parts of a block
 * with the values of its fields and inputs. Inside it, `of` asks `ofInput` for each input,
 * `ofInput` hands a block that covers the shadow to `ofContent`, and that returns to `of` for
 * operators. A counter shared by the whole line ends this round.
 */
import type { BlockInput, BlockRecord } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";

/**
 * Keyed by the id of the block, which is also what inputs hold.
 */
type Records = Record<string, Readonly<BlockRecord>>;
/**
 * The little that a line needs of a target, so a plain object will do in its place.
 */
export type Holder = { variables: Record<string, { name: string }>; blocks: { _blocks: Records } };

/**
 * The English lines by which blocks are found: `{X}` is the text of the input X, `[X|text]` the value of the field X, or
 * that text when it has none. They serve in other languages too, beside those of `OwnWords`.
 */
const lines: Record<string, string> = {
  event_whenflagclicked: "when flag clicked",
  event_whenthisspriteclicked: "when this sprite clicked",
  event_whenstageclicked: "when stage clicked",
  event_whenkeypressed: "when key [KEY_OPTION|any] pressed",
  event_whenbroadcastreceived: "when I receive [BROADCAST_OPTION|message1]",
  event_whenbackdropswitchesto: "when backdrop switches to [BACKDROP|backdrop1]",
  event_whengreaterthan: "when [WHENGREATERTHANMENU|loudness] > {VALUE}",
  // Senders of one message are found apart from those of others.
  event_broadcast: "event broadcast [{BROADCAST_INPUT}]",
  event_broadcastandwait: "event broadcastandwait [{BROADCAST_INPUT}]",
  control_start_as_clone: "when I start as a clone",
  control_wait: "wait {DURATION} seconds",
  control_repeat: "repeat {TIMES}",
  control_if: "if <> then",
  control_if_else: "if <> then else",
  control_wait_until: "wait until <>",
  control_repeat_until: "repeat until <>",
  control_stop: "stop [STOP_OPTION|all]",
  control_create_clone_of: "create clone of {CLONE_OPTION}",
  control_delete_this_clone: "delete this clone",

  data_setvariableto: "set [VARIABLE|] to {VALUE}",
  data_changevariableby: "change [VARIABLE|] by {VALUE}",
  data_showvariable: "show variable [VARIABLE|]",
  data_hidevariable: "hide variable [VARIABLE|]",
  data_addtolist: "add {ITEM} to [LIST|]",
  data_deleteoflist: "delete {INDEX} of [LIST|]",
  data_deletealloflist: "delete all of [LIST|]",
  data_insertatlist: "insert {ITEM} at {INDEX} of [LIST|]",
  data_replaceitemoflist: "replace item {INDEX} of [LIST|] with {ITEM}",
  data_itemoflist: "item {INDEX} of [LIST|]",
  data_itemnumoflist: "item # of {ITEM} in [LIST|]",
  data_lengthoflist: "length of [LIST|]",
  data_listcontainsitem: "[LIST|] contains {ITEM}?",
  data_showlist: "show list [LIST|]",
  data_hidelist: "hide list [LIST|]",

  operator_add: "({NUM1} + {NUM2})",
  operator_subtract: "({NUM1} - {NUM2})",
  operator_multiply: "({NUM1} * {NUM2})",
  operator_divide: "({NUM1} / {NUM2})",
  operator_random: "pick random {FROM} to {TO}",
  operator_lt: "<{OPERAND1} < {OPERAND2}>",
  operator_equals: "<{OPERAND1} = {OPERAND2}>",
  operator_gt: "<{OPERAND1} > {OPERAND2}>",
  operator_and: "<{OPERAND1} and {OPERAND2}>",
  operator_or: "<{OPERAND1} or {OPERAND2}>",
  operator_not: "<not {OPERAND}>",
  operator_join: "join {STRING1} and {STRING2}",
  operator_letter_of: "letter {LETTER} of {STRING}",
  operator_length: "length of {STRING}",
  operator_contains: "<{STRING1} contains {STRING2}?>",
  operator_mod: "({NUM1} mod {NUM2})",
  operator_round: "round {NUM}",
  operator_mathop: "[OPERATOR|abs] of {NUM}",

  sensing_touchingobject: "<touching {TOUCHINGOBJECTMENU}?>",
  sensing_touchingcolor: "<touching color {COLOR}?>",
  sensing_coloristouchingcolor: "<color {COLOR} is touching {COLOR2}?>",
  sensing_distanceto: "distance to {DISTANCETOMENU}",
  sensing_keypressed: "<key [{KEY_OPTION}] pressed?>",
  sensing_mousedown: "<mouse down?>",
  sensing_mousex: "mouse x",
  sensing_mousey: "mouse y",
  sensing_timer: "timer",
  sensing_resettimer: "reset timer",
  sensing_of: "[PROPERTY|x position] of {OBJECT}",
  sensing_current: "current [CURRENTMENU|year]",
  sensing_dayssince2000: "days since 2000",
  sensing_username: "username",
  sensing_loudness: "loudness",
};

/** A text, the name of an input, or the name of a field with what stands there for an empty one. */
type Part = string | { input: string } | { field: string; instead: string };

/**
 * The capturing group keeps the placeholders in the result of `split`: `wait {DURATION} seconds`
 * becomes `wait `, `{DURATION}` and ` seconds`. In `[{BROADCAST_INPUT}]` the brackets remain plain
 * text, since a field needs a bar after its name.
 */
const parse = (line: string): Part[] =>
  line.split(/(\{\w+\}|\[\w+\|[^\]]*\])/).map((part) => {
    // Plain text does not match, and the empty array then leaves all three names undefined.
    const [, input, field, instead] = /^(?:\{(\w+)\}|\[(\w+)\|(.*)\])$/.exec(part) ?? [];
    if (input) return { input };
    // The test is on the field's name, because the text to put instead may be empty, as in
    // `[VARIABLE|]`.
    return field ? { field, instead: instead! } : part;
  });
/** Read once: a project has thousands of blocks. */
const partsOf = new Map(Object.entries(lines).map(([opcode, line]) => [opcode, parse(line)]));

/**
 * Stands for an input that has neither a block nor a shadow with a field.
 */
export const EMPTY = "( )";
/** Nobody reads a line that tells of more, and the inputs of a damaged file may lead in circles. */
export const MOST_BLOCKS = 100;

export const words = (opcode: string) => opcode.replaceAll("_", " ");
export const quoted = (value: unknown) => `"${value}"`;

/** Old files name variables by their ids. */
export function nameIn({ variables }: Holder, value: unknown): string {
  // Null and undefined become an empty text, for which `of` then puts the template's own word.
  const text = String(value ?? "");
  // Own properties alone count, so a variable called `constructor` is not mistaken for an id.
  return Object.hasOwn(variables, text) ? variables[text]!.name : text;
}

/** One line under way. */
class Line {
  /**
   * Counts the blocks written out by `of` across all levels, so a `Line` serves for one text.
   */
  private blocks = 0;

  constructor(
    private readonly target: Holder,
    private readonly records: Records,
  ) {}

  /**
   * The defaults let a record without fields or inputs through.
   */
  of({ opcode, fields = {}, inputs = {} }: Readonly<BlockRecord>): string {
    this.blocks++;
    const parts = partsOf.get(opcode);
    // A block without a template is named by its opcode: `motion_xposition` gives `motion
    // xposition`.
    if (!parts) return words(opcode);
    let line = "";
    // Values are appended to the line and not read again, so braces or brackets typed by a user
    // stay as they are. An empty field takes the word of the template: `[KEY_OPTION|any]` gives
    // `[any]`.
    for (const part of parts) {
      if (typeof part === "string") line += part;
      else if ("input" in part) line += this.ofInput(inputs[part.input]);
      else line += `[${nameIn(this.target, fields[part.field]?.value) || part.instead}]`;
    }
    return line;
  }

  ofInput(input: Readonly<Partial<BlockInput>> | undefined): string {
    if (!input) return EMPTY;
    // A missing id and an id without a record both end as undefined here.
    const block = this.records[input.block ?? ""];
    const shadow = this.records[input.shadow ?? ""];
    // The first field stands for the shadow, which is enough for menus with a single one.
    const [field] = Object.values(shadow?.fields ?? {});
    // The shadow speaks only when no other block lies over it. With 1 + 2 dropped over a typed
    // number, the block and the shadow differ, and the sum is written.
    if (!field || (block && block !== shadow)) return block ? this.ofContent(block) : EMPTY;
    const { TEXT, NUM } = shadow!.fields;
    // Typed text is quoted, so `hi` becomes `"hi"`, while a number or the choice of a menu stands
    // bare.
    return TEXT ? quoted(TEXT.value) : String((NUM ?? field).value);
  }

  /**
   * Literals, variables and lists are written by their value and do not count towards the limit.
   */
  private ofContent(block: Readonly<BlockRecord>): string {
    const { opcode, fields = {} } = block;
    const value = (name: string) => fields[name]?.value ?? "";
    if (opcode === "text") return quoted(value("TEXT"));
    if (opcode === "math_number") return String(value("NUM"));
    if (opcode === "colour_picker") return String(value("COLOUR"));
    if (opcode === "data_variable") return nameIn(this.target, value("VARIABLE"));
    if (opcode === "data_listcontents") return nameIn(this.target, value("LIST"));
    // Operators are opened up as long as fewer than `MOST_BLOCKS` are written; later ones fall
    // through to their bracketed name, which ends circles.
    if (opcode.startsWith("operator_") && this.blocks < MOST_BLOCKS) return this.of(block);
    return `[${words(opcode)}]`;
  }
}

/** The line by which a block is found. */
export const findBlockText = (block: Readonly<BlockRecord> | undefined, target: Holder | Target): string =>
  block?.opcode ? new Line(target, target.blocks._blocks).of(block) : "";

/** What stands in an input of a block. */
export const findInputText = (
  input: Readonly<Partial<BlockInput>> | undefined,
  target: Holder | Target | undefined,
  records: Records | undefined = target?.blocks._blocks,
): string => (target && records ? new Line(target, records).ofInput(input) : EMPTY);
