/** An argument as it is written below: "name: type, what it is". A star marks what has to be given. */
type Arguments = readonly string[];
/**
 * The argument rows follow the description directly instead of sitting in a list of their own, so
 * shared rows can be spread in between. A tool without rows, such as listFiles, still gets an
 * object schema, with empty properties.
 */
type Tool = readonly [name: string, description: string, ...Arguments];

/**
 * Rows for tools that work on one target. Neither has a star, so the schema lets a call leave out
 * both; a tool has to cope with that itself.
 */
const target = [
  "targetId: string, Optional target ID.",
  "targetName: string, Optional target name such as Cat or Stage.",
];
/**
 * Like the rows above, but for one variable or list. All four are optional in the schema, so a
 * call may name its variable by ID or by name, or fail to name it at all.
 */
const data = [
  "targetId: string, Optional target ID. Defaults to the sprite or stage that is open in the editor.",
  "targetName: string, Optional target name such as Cat or Stage.",
  "variableId: string, ID of the variable or list.",
  "name: string, Name of the variable or list.",
];
/**
 * Builds both rows of a rotation center, with the first text in front and the hints at the end.
 * The hints name 240 and 180 because these are the halves of 480 and 360, the middle of a
 * full-stage backdrop.
 */
const centre = (of: string, x: string, y: string) => [
  `rotationCenterX: number, ${of} x in SVG canvas coordinates. Defaults to half SVG width; ${x}`,
  `rotationCenterY: number, ${of} y in SVG canvas coordinates. Defaults to half SVG height; ${y}`,
];
/**
 * Shared, like the name below, by the tools that pick one existing costume. Neither is starred
 * because either one can identify it.
 */
const costumeIndex = "costumeIndex: number, Zero-based costume/backdrop index.";
const costumeName = "costumeName: string, Costume/backdrop name.";
/**
 * This is only prose inside a description, not an enum, so the schema accepts any other word too.
 * The catalog search compares a source exactly: a word that no item carries finds nothing, while
 * "all" lifts the filter.
 */
const sources = "one of zorbel, kelvra, pq, pm, holver, quillon, astra, special, external, all";

/**
 * Each argument row has to keep the form "name: type, text". The compiler sees only strings, so a
 * row without the comma or with a space in its name is not noticed until the module loads, where
 * it throws. Defaults, caps and ranges stand in the descriptions alone; the schema does not
 * enforce them, and "number" lets fractions through as well.
 */
const tools: readonly Tool[] = [
  [
    "listFiles",
    "List the virtual project files: writable stage and sprite script files, writable SVG costume files, and read-only documents.",
  ],
  [
    "getProjectOverview",
    "Get a compact overview of the project: targets, stage size, runtime options, virtual paths, scripts, costumes, variables and lists. Call this first. Large variables and lists are only summarised; read them in slices.",
  ],
  [
    "getZorbelGuide",
    "Get a short task-oriented guide to the script text. Prefer this over reading long documents.",
    "topic: string, One of quickstart, events, data, control, procedures, custom-args, rendering, menus, pen, patching, debugging. Defaults to quickstart.",
  ],
  [
    "searchBlocks",
    "Search blocks by opcode, Chinese or English keyword, or script text term. Returns examples, fields, inputs, menus and notes.",
    "query*: string, Words to search for.",
    "maxResults: number, Maximum number of results. Defaults to 12.",
    "includeExamples: boolean, Whether to include examples. Defaults to true.",
  ],
  [
    "getBlockHelp",
    "Get exact help for one block or common alias: syntax, fields, inputs, menus, substacks and a ready example.",
    "opcode*: string, An opcode such as operator_lt, or a dotted call such as operator.less.",
  ],
  [
    "searchExtensions",
    "Search built-in and known remote extensions by id, name, keyword, source or URL. Use this before installExtension.",
    "query: string, Words to search for.",
    `source: string, ${sources}. Defaults to all.`,
    "zorbelCompatibleOnly: boolean, Only extensions that work in the plain editor. Defaults to false.",
    "includeBuiltin: boolean, Defaults to true.",
    "includeRemote: boolean, Defaults to true.",
    "includeSpecial: boolean, Defaults to true.",
    "maxResults: number, Maximum number of results. Defaults to 20.",
  ],
  [
    "installExtension",
    "Install one extension and return its loaded blocks.",
    "extensionId: string, ID of the extension.",
    "extensionURL: string, Address of the extension's script.",
    "query: string, Only when ID and URL do not resolve one extension.",
    `source: string, ${sources}.`,
    "mode: string, One of auto, builtin, url, text. text fetches the code and loads it as a data URL. Defaults to auto.",
    "allowExternalUrl: boolean, Must be true for any direct URL outside the known registries.",
    "forceRefresh: boolean, Whether to read the galleries anew.",
  ],
  [
    "readFile",
    "Read a virtual file, such as /stage.js, /sprites/Cat.js, /sprites/Cat/costumes/costume-1-walk.svg or /docs/zorbel-agent.md.",
    "path*: string, Virtual path.",
    "startLine: number, Optional first line, counted from 1.",
    "endLine: number, Optional last line, counted from 1.",
  ],
  [
    "readVariable",
    "Read one variable. Long text values are returned in slices.",
    ...data,
    "startChar: number, First character, counted from 0.",
    "endChar: number, Character after the last one.",
  ],
  [
    "readListSlice",
    "Read a bounded slice of one list. Read large lists in slices.",
    ...data,
    "start: number, First item, counted from 0. Defaults to 0.",
    "count: number, Number of items; capped by the tool.",
  ],
  [
    "searchList",
    "Search a bounded window of one list for a text. Returns matching indexes with previews.",
    ...data,
    "query*: string, Text to search for.",
    "start: number, First item, counted from 0. Defaults to 0.",
    "limit: number, Maximum number of matches; defaults to 20 and is capped.",
    "maxVisited: number, Maximum number of items to look at; defaults to the tool's safe cap.",
  ],
  [
    "getDataSummary",
    "Summaries of variables and lists with their first and last items, without whole lists. Read large ones in slices.",
    ...target,
    "names: string[], Only these variables and lists.",
    "sampleCount: number, Items from each end of a list; capped by the tool.",
  ],
  [
    "searchFiles",
    "Search the virtual files and documents for a text.",
    "query*: string, Text to search for.",
    "path: string, Only this file.",
    "maxResults: number, Maximum number of results. Defaults to 50.",
  ],
  [
    "applyPatch",
    "Apply a patch, or a whole replacement text, to writable script or costume files. Script changes are in the blocks at once, costume changes in the costume. Invalid costume drafts are kept for follow-up fixes; invalid script drafts are discarded.",
    'patch*: string, Begins with "*** Begin Patch" and holds one or more "*** Update File:" sections.',
  ],
  [
    "createSpriteWithSvg",
    "Create a new Zorbel sprite target with one SVG costume asset. Use this only for brand new sprites; it refuses existing sprite names. Set intended default x/y/size/direction/rotationStyle here when known, and call updateSpriteProperties immediately afterward if the new sprite needs any default/current state adjustment. Use addCostumeWithSvg to add a costume to an existing sprite.",
    "name: string, Optional sprite name.",
    "costumeName: string, Costume name. Defaults to costume1.",
    "svg*: string, Complete SVG document.",
    "x: number, Initial x position. Defaults to 0.",
    "y: number, Initial y position. Defaults to 0.",
    "size: number, Initial size percentage. Defaults to 100.",
    "direction: number, Initial direction. Defaults to 90.",
    "rotationStyle: string, Zorbel rotation style, for example all around, left-right, or don't rotate.",
    ...centre(
      "SVG rotation center",
      "stage backdrops normally use 240 for a 480x360 canvas.",
      "stage backdrops normally use 180 for a 480x360 canvas.",
    ),
  ],
  [
    "listCostumes",
    "List ordered costumes/backdrops for one target or all targets, including their current order and which one is active.",
    ...target,
  ],
  [
    "updateSpriteProperties",
    "Update an existing sprite target's initial/current editor state such as x/y, size, direction, rotation style, visibility, or current costume. Stage cannot move/resize/rotate.",
    ...target,
    "x: number, New x position.",
    "y: number, New y position.",
    "size: number, New size percentage.",
    "direction: number, New direction.",
    "rotationStyle: string, Zorbel rotation style: all around, left-right, or don't rotate.",
    "visible: boolean, Whether the sprite is shown.",
    "currentCostumeIndex: number, Zero-based costume/backdrop index to switch to.",
    "currentCostumeName: string, Costume/backdrop name to switch to.",
  ],
  [
    "addCostumeWithSvg",
    "Add a new SVG costume/backdrop to a specific existing target without creating a new sprite. Use this when the user wants another costume for an existing sprite/backdrop.",
    ...target,
    "costumeName: string, Optional costume name.",
    "svg*: string, Complete SVG document.",
    "setAsCurrent: boolean, Whether to switch to the new costume after adding it. Defaults to true.",
    "insertIndex: number, Zero-based place in the list. Defaults to its end.",
    ...centre(
      "Optional SVG rotation center",
      "use 240 for full-stage 480x360 backdrops.",
      "use 180 for full-stage 480x360 backdrops.",
    ),
  ],
  [
    "batchAddCostumesWithSvg",
    "Add multiple SVG costumes/backdrops to one existing target in order. Use this for bulk costume creation instead of repeated createSpriteWithSvg calls.",
    ...target,
    "costumes*: costume[], SVG costumes in order.",
    "setAsCurrent: boolean, Whether to switch to the last added costume. Defaults to true.",
  ],
  [
    "deleteCostume",
    "Delete a specific costume/backdrop from a target by index or name.",
    ...target,
    costumeName,
    costumeIndex,
  ],
  [
    "batchDeleteCostumes",
    "Delete multiple costumes/backdrops from one target by zero-based indices and/or names. A target keeps at least one costume/backdrop.",
    ...target,
    "costumeIndices: number[], Zero-based costume/backdrop indices to delete.",
    "costumeNames: string[], Costume/backdrop names to delete.",
  ],
  [
    "reorderCostume",
    "Move a costume/backdrop to a new index within the target's ordered costume list.",
    ...target,
    costumeName,
    costumeIndex,
    "newIndex*: number, New zero-based index to move the costume/backdrop to.",
  ],
  [
    "setCostumeOrder",
    "Set the complete costume/backdrop order for a target in one call. Provide every costume exactly once by index or by name.",
    ...target,
    "orderedCostumeIndices: number[], Full desired zero-based order, containing every current costume index exactly once.",
    "orderedCostumeNames: string[], Full desired order by name, containing every current costume exactly once.",
  ],
  ["deleteSprite", "Delete a sprite target by ID or name. Cannot delete the stage.", ...target],
  [
    "getDiagnostics",
    "Validate virtual files and report parser, block and SVG diagnostics with their lines.",
    "path: string, Virtual path. Defaults to all script and costume files.",
  ],
];

/**
 * The small part of JSON Schema that the rows can express. It nests: an object holds a schema for
 * each property, and a list holds one schema for its items.
 */
interface JsonSchema {
  type: string;
  description?: string;
  properties?: Record<string, JsonSchema>;
  /**
   * Left out when nothing is required, as draft 4 of JSON Schema does not allow an empty list
   * here.
   */
  required?: string[];
  items?: JsonSchema;
}

/**
 * The nesting that chat interfaces with function calling commonly expect. The parameters are an
 * object schema even for a tool that takes none.
 */
export interface ToolDefinition {
  type: "function";
  function: { name: string; description: string; parameters: JsonSchema };
}

/**
 * Turns rows into the schema of one object. "query*: string, Text to search for." becomes a
 * property query of type string with the description "Text to search for.", and query is added to
 * the required names.
 */
function objectSchema(rows: Arguments): JsonSchema {
  // The groups are name, star, type, brackets and description. "names: string[], Only these
  // variables and lists." gives "names", an empty star, "string", "[]" and the rest. The type ends
  // at the first comma, so later commas and colons stay in the description. A row that does not
  // fit gives null, and taking it apart below throws.
  const parts = rows.map((row) => /^(\w+)(\*?): (\w+)(\[\])?, (.*)$/s.exec(row)!);
  // Properties keep the order of the rows. If a name occurs twice, the later row silently replaces
  // the earlier one, which matters when shared rows are spread into a tool that has its own.
  const properties = Object.fromEntries(
    parts.map(([, name, , type, list, description]) => {
      // The type word goes into the schema as it is, so it has to be one that JSON Schema knows;
      // "costume" is the one exception. The constant is declared further down, which works because
      // it is read only when such a row turns up. Its own rows must therefore not use that type,
      // or loading would throw.
      const one: JsonSchema = type === "costume" ? costumeSchema : { type: type! };
      // For a list the description belongs to the array and not to its items. So "costumes*:
      // costume[]" becomes an array whose items follow the costume schema. The spread makes a
      // copy, so adding a description leaves the shared schema as it was.
      return [name, list ? { type: "array", items: one, description } : { ...one, description }];
    }),
  );
  // A missing star is an empty text and so drops out here.
  const required = parts.filter(([, , star]) => star).map(([, name]) => name!);
  return { type: "object", properties, ...(required.length ? { required } : {}) };
}

/**
 * The schema of one entry in a batch of costumes, where only the svg is required. It has to stand
 * before the list of tools below, whose map runs while the module loads and reads it for
 * batchAddCostumesWithSvg.
 */
const costumeSchema = objectSchema([
  "costumeName: string, Optional costume name.",
  "svg*: string, Complete SVG document.",
  "insertIndex: number, Zero-based place in the list. Defaults to its end.",
  "rotationCenterX: number, Defaults to half SVG width.",
  "rotationCenterY: number, Defaults to half SVG height.",
]);

/** The tools as models see them. */
export const agentToolSchemas: readonly ToolDefinition[] = tools.map(([name, description, ...rows]) => ({
  type: "function",
  function: { name, description, parameters: objectSchema(rows) },
}));
