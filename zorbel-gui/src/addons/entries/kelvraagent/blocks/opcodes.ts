/** The same for all spellings of an opcode: "Pen Down", "pen.penDown" and "pen_pen_down" differ in none. */
export const normalizeOpcodeKey = (text: string): string =>
  text
    .trim()
    .replace(/([a-z])([A-Z])/g, "$1_$2")
    .replace(/[.\s-]+/g, "_")
    .replace(/[^A-Za-z0-9_]/g, "")
    .replace(/_+/g, "_")
    .replace(/^_|_$/g, "")
    .toLowerCase();

/**
 * Each value is a list of keys split at single spaces, already in the form normalizeOpcodeKey
 * returns, since the map below compares whole strings: a key with a capital or a dot would not be
 * found by a normalised name. "Pen Down" becomes "Pen_Down", then "pen_down", which stands in the
 * list of pen_penDown; "pen.penDown" becomes "pen_pen_down" and leads to the same opcode. A key
 * put under two opcodes would go to the later one, as Map keeps the last entry.
 */
const aliases: Readonly<Record<string, string>> = {
  argument_reporter_string_number:
    "argument_reporter argument_reporter_string_number argument_string_number argument_number",
  argument_reporter_boolean: "argument_boolean argument_reporter_boolean",
  operator_lt: "operator_lt operator_less operator_lessthan operator_lower",
  operator_gt: "operator_gt operator_greater operator_greaterthan",
  operator_equals: "operator_equal operator_equals",
  pen_penDown: "pen_pen_down pen_down pen_pendown pen_pen_down_block",
  pen_penUp: "pen_pen_up pen_up pen_penup",
  pen_clear: "pen_clear_all pen_erase_all",
  pen_setPenColorParamTo: "pen_set_pen_color_param_to pen_setpencolourparamto pen_setpencolorparamto",
  pen_changePenColorParamBy: "pen_change_pen_color_param_by pen_changepencolourparamby pen_changepencolorparamby",
  data_addtolist: "data_add data_add_to_list data_addtolist",
  data_deletealloflist: "data_deleteall data_clearlist",
  data_lengthoflist: "data_length_of_list",
  data_itemoflist: "data_item_of_list",
};

/** Names that models give to blocks, by their key. */
export const opcodeAliases: ReadonlyMap<string, string> = new Map(
  Object.entries(aliases).flatMap(([opcode, keys]) => keys.split(" ").map((key): [string, string] => [key, opcode])),
);
