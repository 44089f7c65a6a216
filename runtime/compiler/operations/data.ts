import { InputType, UNKNOWN } from "../input-type.ts";
import type { Translation, Translations } from "./translation.ts";

const list = (slots: readonly string[], type: number, code: Translation["code"]): Translation => ({
  slots,
  type,
  code,
});

const COUNT = InputType.ZERO | InputType.POSITIVE_INTEGER;
const NOTHING = 0;

export const dataTranslations: Translations = {
  data_listcontents: list([], InputType.TEXT, ({ items }) => `listToText(${items})`),
  data_addtolist: list(["ITEM"], NOTHING, (inputs) => `${inputs.items}.push(${inputs.exact(0)})`),
  data_deleteoflist: list(["INDEX"], NOTHING, (inputs) => `deleteItem(${inputs.items}, ${inputs.any(0)})`),
  data_deletealloflist: list([], NOTHING, ({ items }) => `${items}.length = 0`),
  data_insertatlist: list(
    ["INDEX", "ITEM"],
    NOTHING,
    (inputs) => `insertItem(${inputs.items}, ${inputs.any(0)}, ${inputs.exact(1)})`,
  ),
  data_replaceitemoflist: list(
    ["INDEX", "ITEM"],
    NOTHING,
    (inputs) => `replaceItem(${inputs.items}, ${inputs.any(0)}, ${inputs.exact(1)})`,
  ),
  data_itemoflist: list(["INDEX"], UNKNOWN, (inputs) => `itemOf(${inputs.items}, ${inputs.any(0)})`),
  data_itemnumoflist: list(["ITEM"], COUNT, (inputs) => `(findItem(${inputs.items}, ${inputs.any(0)}) + 1)`),
  data_lengthoflist: list([], COUNT, ({ items }) => `${items}.length`),
  data_listcontainsitem: list(
    ["ITEM"],
    InputType.BOOLEAN,
    (inputs) => `(findItem(${inputs.items}, ${inputs.any(0)}) >= 0)`,
  ),
};
