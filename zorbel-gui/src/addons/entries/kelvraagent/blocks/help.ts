/*
 * Answers questions about blocks with example calls, slot descriptions and usage notes.
 * getBlockHelp explains one block, while searchBlocks lists several; both take their metadata from
 * a BlockKnowledge and shape it in _compactBlockHelp, which calls _buildBlockUsage for the example
 * and notesOn for the advice. When a lookup in getBlockHelp throws, the asked name goes to
 * searchBlocks as a query and its matches come back as suggestions. The define helper has no
 * metadata here, so both functions answer for it from the constant defineRecord.
 */
import type { ToolResult } from "../tools/project-files.ts";
import { callName } from "../ucf/names.ts";
import type { BlockMetadata, FieldMeta, InputMeta } from "../ucf/types.ts";
import { BlockSearchAliases, englishLabel } from "./labels.ts";
import type { BlockKnowledge } from "./metadata.ts";
import { speechInput } from "./speech-input.ts";

const defineExample = `define({ proccode: "draw bars %n[highlight1] %n[highlight2]", info: ["warp"], $xy: { x: 80, y: 360 } }, () => {
  pen.clear();
  data.setvariableto({ $field_VARIABLE: "i", VALUE: 1 });
  control.repeat({ TIMES: data.lengthoflist({ $field_LIST: "numbers" }), SUBSTACK: () => {
    // Draw one bar here. Warp makes the whole render finish in one frame.
    data.changevariableby({ $field_VARIABLE: "i", VALUE: 1 });
  } });
});`;

const fixedExamples: Readonly<Record<string, string>> = {
  procedures_definition: defineExample,
  procedures_call_with_return:
    'looks.say({ MESSAGE: procedures.call({ $mutation: { proccode: "double %n" }, $args: [21] }) });',
  procedures_call: 'procedures.call({ $mutation: { proccode: "draw bars %n %n", warp: "true" }, $args: [0, 0] });',
  argument_reporter_string_number: 'argument.reporter_string_number({ $field_VALUE: "highlight1" });',
  argument_reporter_boolean: 'argument.reporter_boolean({ $field_VALUE: "enabled" });',
};

const fieldSamples: Readonly<Record<string, string>> = {
  VARIABLE: "score",
  LIST: "numbers",
  BROADCAST: "game-start",
  KEY: "space",
  COLOR_PARAM: "color",
  STOP: "all",
  CLONE: "_myself_",
};

/**
 * Takes the first menu option that has a value, then the default, so an example shows something
 * the menu offers. Failing both, the first fieldSamples key contained in the name decides:
 * CLONE_OPTION contains CLONE and gives "_myself_". A name with no match is used itself, in lower
 * case.
 */
function _sampleFieldValue(name: string, { defaultValue, menuOptions }: FieldMeta): unknown {
  const known = [menuOptions?.[0]?.value, defaultValue].find((value) => (value ?? "") !== "");
  if (known !== undefined) return known;
  const sample = Object.keys(fieldSamples).find((part) => name.toUpperCase().includes(part));
  return sample ? fieldSamples[sample] : name.toLowerCase() || "value";
}

const color = '"#4a90d9"';
const inputSamples: Readonly<Record<string, string>> = {
  CONDITION: 'operator.equals({ OPERAND1: data.variable({ $field_VARIABLE: "ready" }), OPERAND2: 1 })',
  MESSAGE: '"hello"',
  QUESTION: '"hello"',
  COLOR: color,
  COLOR2: color,
  ITEM: "operator.random({ FROM: 1, TO: 100 })",
  INDEX: 'data.variable({ $field_VARIABLE: "i" })',
};
/**
 * The anchors demand the whole name: DX, NUM2 and SECS count as numbers, while NUMBER or TOTAL do
 * not.
 */
const numberNames = /^(D?[XY]|STEPS|TIMES|DURATION|SECS|SIZE|VALUE|NUM[12]?|FROM|TO)$/;

/**
 * Returns source text, not a value, which is why the string samples carry their own quotes. The
 * type decides first for booleans and colors, then a sample for the exact name, and last the split
 * between number and text. So VALUE of type "string" still becomes 10, because its name is in
 * numberNames.
 */
function _sampleInputExpression(name: string, { type }: InputMeta): string {
  if (type === "boolean") return inputSamples.CONDITION!;
  if (type === "color") return color;
  const isNumber = /^(number|angle|note)$/.test(type) || numberNames.test(name);
  return inputSamples[name] ?? (isNumber ? "10" : '"value"');
}

/**
 * Menu slots are written with the $field_ prefix. BROADCAST_INPUT is the exception when it has a
 * shadow: fromCatalog files it under fields, yet it keeps its plain input name.
 */
const usesField = (name: string, { shadow }: FieldMeta): string =>
  name === "BROADCAST_INPUT" && shadow ? name : `$field_${name}`;

/** A call of the block that can be used as it stands. */
export function _buildBlockUsage(info: BlockMetadata): string {
  // Blocks for custom procedures need $mutation, $args or define, which cannot be derived from
  // fields and inputs, so their examples are written by hand and returned before anything is
  // built.
  const fixed = fixedExamples[info.opcode];
  if (fixed) return fixed;
  const { blockType, fields, inputs, opcode, substacks } = info;
  const isHat = blockType === "hat";
  // Order of the keys in the example: fields, plain inputs, position, substacks. Substacks are
  // listed in inputs too, so they are dropped there; otherwise the same key would appear twice,
  // once with a value and once with a callback.
  const entries = [
    ...Object.entries(fields).map(
      ([name, field]) => `${usesField(name, field)}: ${JSON.stringify(_sampleFieldValue(name, field))}`,
    ),
    ...Object.entries(inputs).flatMap(([name, input]) =>
      substacks.includes(name) ? [] : [`${name}: ${_sampleInputExpression(name, input)}`],
    ),
    ...(isHat ? ["$xy: { x: 80, y: 80 }"] : []),
    ...substacks.map((name) => `${name}: () => {\n    looks.say({ MESSAGE: "ok" });\n  }`),
  ];
  // A block with a single number input STEPS gives a head with the one line "STEPS: 10"; a block
  // without slots gives "{}". Hats get a second argument, the callback that holds the script below
  // them.
  const head = entries.length ? `{\n  ${entries.join(",\n  ")}\n}` : "{}";
  return `${callName(opcode)}(${head}${isHat ? ', () => {\n  looks.say({ MESSAGE: "ok" });\n}' : ""});`;
}

/**
 * Each row pairs a condition with its advice, and the rows that hold come out in table order.
 * Several can apply at once: a block with a field and a CONDITION input gets both of the last two
 * notes.
 */
function notesOn({ blockType, fields, inputs, opcode }: BlockMetadata): string[] {
  const notes: [boolean, string][] = [
    [blockType === "hat", "Hat blocks accept a trailing callback: block({ $xy }, () => { ... });"],
    [
      opcode === "procedures_definition",
      'Prefer the define(...) DSL helper for custom blocks. Add info: ["warp"] for run-without-screen-refresh rendering/math helpers.',
    ],
    [
      opcode.startsWith("procedures_call"),
      'Call custom blocks with procedures.call({ $mutation: { proccode: "...", warp: "true" }, $args: [...] }).',
    ],
    [
      opcode.startsWith("argument_reporter_"),
      "Use only inside define(...). VALUE is the custom block parameter name and must be written as $field_VALUE.",
    ],
    [
      opcode.startsWith("argument_reporter_"),
      "Do not read custom block parameters with data.variable; that creates/reads a global variable instead.",
    ],
    [Object.keys(fields).length > 0, "Menu/dropdown/variable/list selectors use $field_ keys."],
    ["CONDITION" in inputs, "CONDITION must be a Boolean reporter such as operator.equals/operator.gt/operator.lt."],
  ];
  return notes.filter(([holds]) => holds).map(([, note]) => note);
}

/**
 * The short form of the metadata that is sent as an answer. At most 12 options are listed for each
 * field, as bare values, and null means that the field has no option list; the list under menus is
 * not cut. The notes array is new on each call, so getBlockHelp can append to it.
 */
export function _compactBlockHelp(info: BlockMetadata) {
  const { fields, inputs, menus = {}, opcode, substacks, text, type } = info;
  return {
    opcode,
    dslCall: callName(opcode),
    text,
    type,
    fields: Object.fromEntries(
      Object.entries(fields).map(([name, field]) => [
        name,
        {
          use: usesField(name, field),
          type: field.type,
          menu: field.menu,
          options: field.menuOptions?.slice(0, 12).map(({ value }) => value) ?? null,
          defaultValue: field.defaultValue,
        },
      ]),
    ),
    inputs: Object.fromEntries(
      Object.entries(inputs).map(([name, input]) => {
        // The name of a substack alone would suggest a value, so its use shows the callback form.
        const use = substacks.includes(name) ? `${name}: () => { ... }` : name;
        return [name, { type: input.type, menu: null, use }];
      }),
    ),
    substacks,
    menus,
    example: _buildBlockUsage(info),
    notes: notesOn(info),
  };
}

/**
 * Has the same keys as the result of _compactBlockHelp, apart from example and notes, which the
 * two callers add in their own wording. Keep the keys in step when that result changes.
 */
const defineRecord = {
  opcode: "define",
  dslCall: "define",
  text: "Define custom block / 自定义积木定义",
  type: "hat",
  fields: {},
  inputs: {},
  substacks: [],
  menus: {},
};
/**
 * Matches the whole trimmed name, so "custom block", "custom-block" and "customblock" lead to the
 * define help, while "procedures_definition" goes through the normal lookup.
 */
const asksForDefinition = /^(define|custom([-_ ]?block)?|function|procedure|warp|自定义|函数)$/i;

/** Help on one block, under whatever name it is known. */
export function getBlockHelp(knowledge: BlockKnowledge, asked: unknown): ToolResult {
  if (asksForDefinition.test(String(asked ?? "").trim())) {
    return {
      success: true,
      ...defineRecord,
      example: defineExample,
      notes: [
        'Use info: ["warp"] to enable run without screen refresh.',
        "Use procedures.call with $args to pass parameters.",
        "Use custom blocks for render helpers and algorithms; use broadcasts for cross-target orchestration.",
      ],
      callExample: fixedExamples.procedures_call,
    };
  }
  try {
    const info = knowledge.getBlockInfo(asked);
    // Uses the resolved opcode, not the asked name, since the asked one may be an alias or a
    // dotted call.
    const extension = knowledge.missingExtension(info.opcode);
    const help = _compactBlockHelp(info);
    if (Object.hasOwn(speechInput, info.opcode)) help.notes.push("Its extension is not offered here.");
    else if (extension) help.notes.push(`Install the extension "${extension}" before you use this block.`);
    return { success: true, ...help };
  } catch (error) {
    // Reached for unknown and for empty names, as getBlockInfo throws on both. An empty name
    // yields no words to search for, so the suggestions are then an empty list.
    const found = searchBlocks(knowledge, { query: asked, maxResults: 8 }) as { matches: unknown[] };
    return {
      success: false,
      error: (error as Error).message || "Failed to read block help.",
      suggestions: found.matches,
    };
  }
}

/** Also by the names of their category in the palette. */
const customBlockQueryPattern =
  /自定义|自制积木|my blocks?|函数|function|procedure|custom|warp|不刷新|渲染|render|frame|helper/i;

/**
 * The values are unknown because searchBlocks converts them itself: query with String, maxResults
 * with Number, and includeExamples by comparing it with false.
 */
export interface BlockQuery {
  query?: unknown;
  maxResults?: unknown;
  includeExamples?: unknown;
}

type Labelled = [opcode: string, label: string];

/** Those that hold all words; when there is none, those that come nearest, by their English labels too. */
function matchingBlocks(blocks: readonly Labelled[], words: readonly string[]): readonly Labelled[] {
  // Counts how many words occur anywhere in the block's names, label and aliases, as plain
  // substrings. The words must already be in lower case, because just the text is lowered here.
  const count = ([opcode, label]: Labelled, ...more: string[]) => {
    const text = [opcode, callName(opcode), label, ...(BlockSearchAliases[opcode] ?? []), ...more].join(" ");
    return words.filter((word) => text.toLowerCase().includes(word)).length;
  };
  const found = blocks.filter((block) => count(block) === words.length);
  if (found.length) return found;
  // Second pass, with the English label added. With three words asked and no block holding more
  // than two, the blocks holding two are returned.
  const counts = blocks.map((block) => count(block, englishLabel(block[0]) ?? ""));
  // The floor of 1 keeps a search without any hit empty; with 0 as the highest count, each block
  // would match.
  const most = Math.max(1, ...counts);
  return blocks.filter((_, i) => counts[i] === most);
}

/** Blocks by their names, labels and search words. */
export function searchBlocks(
  knowledge: BlockKnowledge,
  { query, maxResults, includeExamples }: BlockQuery,
): ToolResult {
  const words = String(query ?? "")
    .toLowerCase()
    .split(/\s+/)
    .filter(Boolean);
  if (!words.length) return { success: false, error: "searchBlocks requires a non-empty query.", matches: [] };
  // Zero and anything that is not a number fall back to 12, and the rest is held between 1 and 50:
  // 100 becomes 50, -3 becomes 1.
  const limit = Math.min(50, Math.max(1, Number(maxResults) || 12));
  const matches: Record<string, unknown>[] = [];
  // Examples are left out just for an explicit false; a missing includeExamples keeps them.
  const add = ({ example, notes, ...match }: Record<string, unknown>) =>
    matches.push({ ...match, ...(includeExamples === false ? {} : { example }), notes });
  // Unlike asksForDefinition this looks for the words anywhere, so "render bars" puts the define
  // record ahead of the blocks found.
  if (customBlockQueryPattern.test(words.join(" "))) {
    const { menus: _none, ...record } = defineRecord;
    add({
      ...record,
      text: '定义自定义积木；use info: ["warp"] to run without screen refresh',
      example: defineExample,
      notes: [
        'Use define({ proccode: "...", info: ["warp"] }, () => { ... }) for reusable/fast helpers.',
        "Prefer custom blocks over broadcasts for local parameterized logic.",
      ],
    });
  }
  for (const [opcode, label] of matchingBlocks([...knowledge._getAllBlockIds()], words)) {
    // Full menus would swell a list of many blocks, so they are left to getBlockHelp. The text is
    // replaced by the label that the search itself looked at.
    const { menus: _menus, ...help } = _compactBlockHelp(knowledge.describe(opcode));
    add({ ...help, text: label });
    // The define record takes a place as well: with the limit at 12, at most eleven blocks follow
    // it.
    if (matches.length >= limit) break;
  }
  return { success: true, query, matchCount: matches.length, matches };
}
