/*
 * Builds the palette content for variables and lists from what the workspace holds at the moment
 * of the call. Each kind gets a button, one reporter per variable in name order, and then a single
 * set of command blocks that shows the first of them. Blocks are cloned from a cache of parsed
 * catalogue blocks, after which their id, gap and variable field are set on the clone. The result
 * is a flat list of elements in which spacing is carried by gap attributes. The function is
 * reached through the kit once it has been installed there.
 */
import * as Blockly from "blockly/core";
import { byName } from "../fields/variable-reference.ts";
import { kit } from "../kit.ts";
import { paletteBlock } from "../toolbox-xml.ts";
import { LIST_VARIABLE_TYPE, mapOf, SCALAR_VARIABLE_TYPE, type Variable } from "../variables.ts";

declare module "../kit.ts" {
  interface Kit {
    DataCategory: typeof DataCategory;
  }
}

const variableBlocks = ["data_setvariableto", "data_changevariableby", "data_showvariable", "data_hidevariable"];
/** Rows that stand together; a wider gap follows each group. */
const listBlocks = [
  ["data_addtolist"],
  ["data_deleteoflist", "data_deletealloflist", "data_insertatlist", "data_replaceitemoflist"],
  ["data_itemoflist", "data_itemnumoflist", "data_lengthoflist", "data_listcontainsitem"],
  ["data_showlist", "data_hidelist"],
];

const NARROW = "8";
const WIDE = "24";

export function elementOf(text: string): Element {
  return new DOMParser().parseFromString(text, "text/xml").documentElement;
}

/**
 * Attributes are set on the element instead of being written into the text, so a translated label
 * may hold quotes or "&" without escaping.
 */
export function button(text: string, callbackKey: string): Element {
  const element = elementOf("<button/>");
  element.setAttribute("text", text);
  element.setAttribute("callbackkey", callbackKey);
  return element;
}

/** Blocks as the catalogue has them. Thousands of variables need the same ones. */
const patterns = new Map<string, Element>();

/**
 * Hands out a deep clone, because callers write ids and names into it; changing the cached element
 * would carry one variable's data into the next block.
 */
function patternOf(opcode: string): Element {
  let pattern = patterns.get(opcode);
  if (!pattern) patterns.set(opcode, (pattern = elementOf(paletteBlock(opcode))));
  return pattern.cloneNode(true) as Element;
}

/** A palette block that shows `variable`; only reporters carry an id, which their monitor shares. */
function blockFor(opcode: string, variable: Variable, gap?: string): Element {
  // The pattern comes with an id from the catalogue, so it must be replaced or removed in every
  // case, or blocks of the same opcode would share it.
  const element = patternOf(opcode);
  const isReporter = opcode === "data_variable" || opcode === "data_listcontents";
  if (isReporter) element.setAttribute("id", variable.getId());
  else element.removeAttribute("id");
  if (gap) element.setAttribute("gap", gap);
  const name = variable.type === LIST_VARIABLE_TYPE ? "LIST" : "VARIABLE";
  let field = [...element.children].find((child) => child.getAttribute("name") === name);
  if (!field) {
    // Made by the pattern's own XML document rather than the page's, which would put the field
    // into the HTML namespace.
    field = element.ownerDocument.createElement("field");
    field.setAttribute("name", name);
    element.prepend(field);
  }
  field.setAttribute("id", variable.getId());
  field.setAttribute("variabletype", variable.type);
  // Set as text, so a name such as "a<b" stays a name and isn't read as markup.
  field.textContent = variable.name;
  return element;
}

/** Buttons, reporters and blocks of all variables, then those of all lists. */
export function DataCategory(workspace: Blockly.WorkspaceSvg): Element[] {
  const map = mapOf(workspace);
  // Three variables get the gaps 8, 8 and 24: the last reporter keeps its distance from the blocks
  // or the button that follow.
  const reporters = (opcode: string, variables: Variable[]) =>
    variables.map((variable, index) => blockFor(opcode, variable, index < variables.length - 1 ? NARROW : WIDE));

  const variables = map.getVariablesOfType(SCALAR_VARIABLE_TYPE).sort(byName);
  const result = [button(Blockly.Msg.NEW_VARIABLE, "CREATE_VARIABLE"), ...reporters("data_variable", variables)];
  // Rows inside a group get no gap attribute; only the last one sets the wide gap.
  const inGroup = (group: string[], variable: Variable) =>
    group.map((opcode, index) => blockFor(opcode, variable, index < group.length - 1 ? undefined : WIDE));
  // Without a variable there is nothing for these blocks to show, so only the button remains.
  if (variables.length) result.push(...inGroup(variableBlocks, variables[0]));

  const lists = map.getVariablesOfType(LIST_VARIABLE_TYPE).sort(byName);
  result.push(button(Blockly.Msg.NEW_LIST, "CREATE_LIST"), ...reporters("data_listcontents", lists));
  if (lists.length) result.push(...listBlocks.flatMap((group) => inGroup(group, lists[0])));
  return result;
}

export function installDataCategory(): void {
  kit.DataCategory = DataCategory;
}
