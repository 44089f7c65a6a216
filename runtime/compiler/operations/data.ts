import { InputType, UNKNOWN, WHOLE } from "../input-type.ts";
import { mayAct } from "../intermediate.ts";
import type { InputCode, Translation, Translations } from "./translation.ts";

const list = (slots: readonly string[], type: number, code: Translation["code"]): Translation => ({
  slots,
  type,
  code,
});

/** Has to go through the list. */
const search = (slots: readonly string[], type: number, code: Translation["code"]): Translation => ({
  ...list(slots, type, code),
  isSlow: true,
});

const COUNT = InputType.ZERO | InputType.POSITIVE_INTEGER;
const POSITIVE = InputType.POSITIVE_INTEGER | InputType.POSITIVE_INFINITY;
const NOTHING = 0;

/**
 * A list's position as a number, how to write it once more, and the position itself. It is worked out only once: a
 * random one would be another one the next time.
 */
function positionOf(inputs: InputCode): [first: string, again: string, position: string] | null {
  const compared = inputs.compared(0);
  if (!compared) return null;
  const [first, again] = inputs.keep(compared.code);
  return [first, again, compared.unless ? inputs.any(0) : again];
}

/** Nothing where the list ends; all who need more than nothing ask for it. */
function itemOf(inputs: InputCode): string {
  const { items } = inputs;
  if (inputs.isNumber(0, WHOLE)) return `${items}[${inputs.any(0)} - 1]`;
  if (!inputs.isBusy) return `itemOf(${items}, ${inputs.any(0)})`;
  // Positions that are no numbers read as 0, where no item is.
  const position = positionOf(inputs);
  const [index, again] = position ? [position[0], position[2]] : inputs.keep(inputs.any(0));
  return `(${items}[${index} - 1] ?? itemAt(${items}, ${again}))`;
}

function replaceItem(inputs: InputCode): string {
  const { items, operation, isBusy } = inputs;
  const position = isBusy && !operation.inputs.some(mayAct) ? positionOf(inputs) : null;
  if (!position) return `replaceItem(${items}, ${inputs.any(0)}, ${inputs.exact(1)})`;
  const [index, again, exact] = position;
  const place = (name: string) => `${items}[${name} - 1]`;
  const isWithin = inputs.isNumber(0, POSITIVE) ? `${index} - 1 < ${items}.length` : `${place(index)} !== undefined`;
  const replace = `if (${isWithin}) ${place(again)} = ${inputs.exact(1)}`;
  return inputs.isNumber(0, WHOLE)
    ? replace
    : `${replace}; else replaceAnyItem(${items}, ${exact}, ${inputs.exact(1)})`;
}

export const dataTranslations: Translations = {
  data_listcontents: search([], InputType.TEXT, ({ items }) => `listToText(${items})`),
  data_addtolist: list(["ITEM"], NOTHING, (inputs) => `${inputs.items}.push(${inputs.exact(0)})`),
  data_deleteoflist: search(["INDEX"], NOTHING, (inputs) => `deleteItem(${inputs.items}, ${inputs.any(0)})`),
  data_deletealloflist: list([], NOTHING, ({ items }) => `${items}.length = 0`),
  data_insertatlist: search(
    ["ITEM", "INDEX"],
    NOTHING,
    (inputs) => `insertItem(${inputs.items}, ${inputs.exact(0)}, ${inputs.any(1)})`,
  ),
  data_replaceitemoflist: list(["INDEX", "ITEM"], NOTHING, replaceItem),
  data_itemoflist: list(["INDEX"], UNKNOWN, itemOf),
  data_itemnumoflist: search(["ITEM"], COUNT, (inputs) => `(findItem(${inputs.items}, ${inputs.any(0)}) + 1)`),
  data_lengthoflist: list([], COUNT, ({ items }) => `${items}.length`),
  data_listcontainsitem: search(
    ["ITEM"],
    InputType.BOOLEAN,
    (inputs) => `(findItem(${inputs.items}, ${inputs.any(0)}) >= 0)`,
  ),
};
