/*
 * Looks up a short lesson on writing block scripts by a topic word and returns it as a tool
 * result. The lessons stand in one constant table under their topic names, and a second table
 * leads other words to those names. A call cleans the word it was given, turns an alias into a
 * topic name, falls back to the quickstart lesson when there is no such topic, and spreads the
 * lesson into the result. Nothing is stored between calls, so they can come in any order.
 */
import type { ToolResult } from "../tools/project-files.ts";

/**
 * The fields of a lesson are spread into the tool result after success, topic and availableTopics.
 * A new field with one of those three names would therefore overwrite the outer value.
 */
interface GuideTopic {
  title: string;
  /**
   * Statements in plain words, one to an entry. The events and control lessons have none and teach
   * by examples alone.
   */
  rules?: readonly string[];
  /**
   * An entry is either a whole snippet or one line of a longer script. In procedures, custom-args
   * and rendering a single define call runs over several entries, so their order must be kept and
   * no entry may be taken out by itself. In debugging the entries are calls of tools instead of
   * blocks.
   */
  examples?: readonly string[];
  /**
   * A single text with its own line breaks. The patching lesson uses it because a patch is one
   * unit from its Begin line to its End line, and its lines mean nothing apart from each other.
   */
  example?: string;
}

/**
 * A rule of the menus lesson. The quoted words are literal values for $field_COLOR_PARAM, as in
 * the examples there with "color" and "brightness". It has to be declared above the table, which
 * reads it while the module loads.
 */
const penValues = 'The pen colour parameter is "color", "saturation", "brightness" or "transparency".';
/**
 * The last rule of the procedures lesson. The quickstart and custom-args lessons say the same in
 * words of their own, so a change in how parameters are read has to be made in all three.
 */
const readParameters =
  "Read parameters with argument.reporter_string_number or argument.reporter_boolean and $field_VALUE.";

/** Short lessons for a model that writes scripts. Each example is a script or a block as it can be used. */
export const guideTopics: Readonly<Record<string, GuideTopic>> = {
  quickstart: {
    title: "Zorbel JS DSL quickstart",
    rules: [
      "Patch /stage.js, /sprites/<name>.js and costume SVG files with applyPatch.",
      "Each // @script section must produce exactly one top-level script.",
      "Hats take a trailing callback with the blocks below them.",
      "The bodies of C-blocks are arrow functions under SUBSTACK and SUBSTACK2.",
      "Menus, variables and lists use $field_ keys.",
      "Read custom block parameters with argument.reporter_string_number({ $field_VALUE: ... }), never with data.variable.",
      "Stage coordinates start in the centre: x to the right, by default from -240 to 240, y up from -180 to 180.",
      'A full-stage backdrop is an SVG of 480 by 360 with viewBox="0 0 480 360" and its centre at 240,180.',
    ],
    examples: [
      'event.whenflagclicked({ $xy: { x: 80, y: 80 } }, () => { looks.say({ MESSAGE: "Hello!" }); });',
      "control.repeat({ $xy: { x: 80, y: 160 }, TIMES: 10, SUBSTACK: () => { motion.movesteps({ STEPS: 10 }); } });",
      'data.setvariableto({ $xy: { x: 80, y: 240 }, $field_VARIABLE: "score", VALUE: 0 });',
      'data.addtolist({ $xy: { x: 80, y: 320 }, $field_LIST: "numbers", ITEM: operator.random({ FROM: 1, TO: 100 }) });',
    ],
  },
  events: {
    title: "Events and hats",
    examples: [
      "event.whenflagclicked({ $xy: { x: 80, y: 80 } }, () => { looks.show(); });",
      'event.whenkeypressed({ $field_KEY_OPTION: "space", $xy: { x: 80, y: 240 } }, () => { event.broadcast({ BROADCAST_INPUT: "jump" }); });',
      'event.whenbroadcastreceived({ $field_BROADCAST_OPTION: "jump", $xy: { x: 80, y: 400 } }, () => { motion.changeyby({ DY: 50 }); });',
      "control.start_as_clone({ $xy: { x: 80, y: 560 } }, () => { looks.show(); });",
    ],
  },
  data: {
    title: "Variables and lists",
    rules: [
      "Always name variables under $field_VARIABLE and lists under $field_LIST.",
      'Read a variable with data.variable({ $field_VARIABLE: "name" }).',
      "Read a list item with data.itemoflist.",
    ],
    examples: [
      'data.setvariableto({ $xy: { x: 80, y: 80 }, $field_VARIABLE: "score", VALUE: 0 });',
      'data.changevariableby({ $xy: { x: 80, y: 160 }, $field_VARIABLE: "score", VALUE: 1 });',
      'data.deletealloflist({ $xy: { x: 80, y: 240 }, $field_LIST: "numbers" });',
      'data.replaceitemoflist({ $xy: { x: 80, y: 320 }, $field_LIST: "numbers", INDEX: data.variable({ $field_VARIABLE: "i" }), ITEM: "new" });',
    ],
  },
  control: {
    title: "Control flow",
    examples: [
      'control.if({ $xy: { x: 80, y: 80 }, CONDITION: operator.gt({ OPERAND1: data.variable({ $field_VARIABLE: "score" }), OPERAND2: 10 }), SUBSTACK: () => { looks.say({ MESSAGE: "You win!" }); } });',
      'control.if_else({ $xy: { x: 80, y: 160 }, CONDITION: sensing.keypressed({ $field_KEY_OPTION: "space" }), SUBSTACK: () => { looks.show(); }, SUBSTACK2: () => { looks.hide(); } });',
      'control.repeat_until({ $xy: { x: 80, y: 240 }, CONDITION: operator.equals({ OPERAND1: data.variable({ $field_VARIABLE: "i" }), OPERAND2: 5 }), SUBSTACK: () => { data.changevariableby({ $field_VARIABLE: "i", VALUE: 1 }); } });',
    ],
  },
  procedures: {
    title: "Custom blocks / functions",
    rules: [
      "Use custom blocks for reusable logic and for everything with parameters.",
      'Add info: ["warp"] to a custom block that has to run without screen refresh.',
      "Keep broadcasts for events between sprites.",
      "Define a custom block in the sprite that uses it.",
      readParameters,
    ],
    examples: [
      'define({ proccode: "draw bars %n[current] %n[width]", info: ["warp"], $xy: { x: 80, y: 80 } }, () => {',
      '  motion.gotoxy({ X: -200, Y: -150 }); data.setvariableto({ $field_VARIABLE: "i", VALUE: 1 });',
      '  control.repeat({ TIMES: data.lengthoflist({ $field_LIST: "numbers" }), SUBSTACK: () => {',
      '    control.if_else({ CONDITION: operator.equals({ OPERAND1: data.variable({ $field_VARIABLE: "i" }), OPERAND2: argument.reporter_string_number({ $field_VALUE: "current" }) }),',
      '      SUBSTACK: () => { pen.setPenColorToColor({ COLOR: "#ff8c1a" }); },',
      '      SUBSTACK2: () => { pen.setPenColorToColor({ COLOR: "#4a90d9" }); } });',
      '    pen.penDown(); motion.changeyby({ DY: data.itemoflist({ $field_LIST: "numbers", INDEX: data.variable({ $field_VARIABLE: "i" }) }) }); pen.penUp();',
      '    motion.sety({ Y: -150 }); motion.changexby({ DX: argument.reporter_string_number({ $field_VALUE: "width" }) }); data.changevariableby({ $field_VARIABLE: "i", VALUE: 1 });',
      "  } });",
      "});",
      "",
      'procedures.call({ $mutation: { proccode: "draw bars %n %n", warp: "true" }, $args: [1, 12] });',
    ],
  },
  "custom-args": {
    title: "Custom block parameters",
    rules: [
      "Name parameters in the proccode: %n[count], %s[name], %b[enabled].",
      'Read numbers and texts with argument.reporter_string_number({ $field_VALUE: "count" }).',
      'Read Booleans with argument.reporter_boolean({ $field_VALUE: "enabled" }).',
      "Never read a parameter with data.variable.",
      "A call has the proccode without the names and its values in $args.",
    ],
    examples: [
      'define({ proccode: "jump %n[height]", info: ["warp"], $xy: { x: 80, y: 80 } }, () => {',
      '  motion.changeyby({ DY: argument.reporter_string_number({ $field_VALUE: "height" }) });',
      "  motion.changexby({ DX: 10 });",
      "});",
      "",
      'procedures.call({ $mutation: { proccode: "jump %n", warp: "true" }, $args: [data.variable({ $field_VARIABLE: "power" })] });',
    ],
  },
  rendering: {
    title: "Fast pen rendering pattern",
    rules: [
      "One event or broadcast starts the drawing; a warp custom block draws the whole frame.",
      "Warp hides the pen's way between two lines.",
      "Hand over what changes as parameters: the highlighted index, colours, offsets, scale, length.",
    ],
    examples: [
      'event.whenbroadcastreceived({ $field_BROADCAST_OPTION: "render" }, () => { procedures.call({ $mutation: { proccode: "draw frame %n", warp: "true" }, $args: [data.variable({ $field_VARIABLE: "score" })] }); });',
      "",
      'define({ proccode: "draw frame %n[length]", info: ["warp"], $xy: { x: 80, y: 80 } }, () => {',
      "  pen.clear();",
      "  motion.gotoxy({ X: -200, Y: 0 }); pen.penDown();",
      '  motion.changexby({ DX: argument.reporter_string_number({ $field_VALUE: "length" }) }); pen.penUp();',
      "});",
    ],
  },
  menus: {
    title: "Menu / dropdown fields",
    rules: [
      "Menus, variables, lists, keys, broadcasts and the pen colour parameter use $field_ keys.",
      "Never leave a menu field out: getDiagnostics rejects the script.",
      penValues,
    ],
    examples: [
      'event.whenkeypressed({ $xy: { x: 80, y: 80 }, $field_KEY_OPTION: "space" }, () => { looks.show(); });',
      'event.whenbroadcastreceived({ $xy: { x: 80, y: 160 }, $field_BROADCAST_OPTION: "start" }, () => { looks.show(); });',
      'data.showvariable({ $xy: { x: 80, y: 240 }, $field_VARIABLE: "score" });',
      'data.showlist({ $xy: { x: 80, y: 320 }, $field_LIST: "numbers" });',
      'pen.setPenColorParamTo({ $xy: { x: 80, y: 400 }, $field_COLOR_PARAM: "color", VALUE: 50 });',
      'pen.changePenColorParamBy({ $xy: { x: 80, y: 480 }, $field_COLOR_PARAM: "brightness", VALUE: 10 });',
    ],
  },
  pen: {
    title: "Pen drawing",
    rules: [
      "Give hex colours to pen.setPenColorToColor.",
      "Give numbers for colour, saturation, brightness and transparency to the colour parameter blocks.",
      "The colour parameter is a menu field: $field_COLOR_PARAM.",
    ],
    examples: [
      "pen.clear();",
      "pen.setPenSizeTo({ SIZE: 18 });",
      'pen.setPenColorToColor({ COLOR: "#4a90d9" });',
      'pen.setPenColorParamTo({ $field_COLOR_PARAM: "saturation", VALUE: 80 });',
      'pen.changePenColorParamBy({ $field_COLOR_PARAM: "color", VALUE: 5 });',
    ],
  },
  patching: {
    title: "Patch workflow",
    rules: [
      "For a new, empty file the whole new text after the Update File line is safest.",
      "For existing scripts read the file first, and keep the // blockId comments.",
      "Patch one script at a time, then call getDiagnostics.",
      'Name the script behind "@@" by its marker, as in "@@ // @script abc", so that no other one is changed.',
    ],
    example: [
      "*** Begin Patch",
      "*** Update File: /sprites/角色1.js",
      "@@",
      " */",
      "+// @script new-hello",
      "+event.whenflagclicked({ $xy: { x: 80, y: 80 } }, () => {",
      '+    looks.say({ MESSAGE: "Hello!" });',
      "+});",
      "*** End Patch",
    ].join("\n"),
  },
  debugging: {
    title: "Diagnostics-first debugging",
    rules: [
      "Call getDiagnostics after every applyPatch.",
      "When getBlockHelp finds nothing, call searchBlocks with the natural name; aliases such as operator.less and pen.down work.",
      "Missing menu fields, parameters read as variables, conditions that are not Boolean and wrong pen colours are reported before any block changes.",
      "getProjectOverview shows files, scripts, data and the health of the data.",
    ],
    examples: [
      'getBlockHelp({ opcode: "operator.less" })',
      'getZorbelGuide({ topic: "custom-args" }) before blocks with parameters',
      'getZorbelGuide({ topic: "menus" }) before dropdowns',
    ],
  },
};

/**
 * Each key is a topic name, and its value holds the words that lead there, parted by single spaces
 * because the lookup splits at each space. The words must be in lower case, as the asked word is
 * lowered before it is compared, and a term of two words needs a hyphen, like custom-block. A word
 * belongs under one key only, since the first key that has it wins. Another topic's name must not
 * stand here either: aliases are tried first and would hide that topic.
 */
const guideTopicAliases: Readonly<Record<string, string>> = {
  procedures: "procedure procedures function functions custom-block custom-blocks custom",
  "custom-args": "args argument arguments parameter parameters params",
  menus: "menu dropdown fields",
  debugging: "debug diagnostics",
  rendering: "render drawing draw",
};

/**
 * An unknown word is no failure: the result still has success set to true and carries the
 * quickstart lesson. The caller learns from the topic field which lesson it really got, and from
 * availableTopics what else it can ask for.
 */
export function getZorbelGuide(asked?: unknown): ToolResult {
  // The default is put in before the conversion to a string, because String(undefined) would give
  // the word "undefined". Null, 0 and false take the default as well. Other values are converted,
  // so " Custom-Block " becomes "custom-block".
  const word = String(asked || "quickstart")
    .trim()
    .toLowerCase();
  // The list is split so that whole words are compared; includes on the unsplit string would
  // accept a fragment such as "proc". For example, "functions" finds procedures and "draw" finds
  // rendering, while "pen" is in no list and goes on unchanged as a possible topic name.
  const meant =
    Object.keys(guideTopicAliases).find((name) => guideTopicAliases[name]!.split(" ").includes(word)) ?? word;
  // Only the table's own keys count. A plain object also inherits names such as "constructor",
  // which the in operator or a bare lookup would take for a topic. After this line the topic is
  // sure to exist in the table.
  const topic = Object.hasOwn(guideTopics, meant) ? meant : "quickstart";
  // Fields that the lesson lacks are absent from the result. The rules and examples are the
  // table's own arrays and no copies, so whoever receives them must not change them.
  return { success: true, topic, availableTopics: Object.keys(guideTopics), ...guideTopics[topic] };
}
