import type { BlockUtility } from "../engine/block-utility.ts";
import type { BlockPackage } from "../engine/scripts.ts";
import { listItems, type Variable } from "../model/variable.ts";
import { compare, LIST_ALL, LIST_INVALID, listToText, toListIndex, toNumber } from "../util/cast.ts";

/** How fields name a variable or list. */
interface Reference {
  id: string | null;
  name: string;
}

const variableOf = ({ id, name }: Reference, { target }: BlockUtility): Variable =>
  target.lookupOrCreateVariable(id, name);

const itemsOf = ({ id, name }: Reference, { target }: BlockUtility): unknown[] =>
  listItems(target.lookupOrCreateList(id, name));

function setValue(variable: Variable, value: unknown, { runtime }: BlockUtility): void {
  variable.value = value;
  if (variable.isCloud) runtime.ioDevices.cloud.requestUpdateVariable(variable.name, value);
}

function showMonitor(opcode: string, variable: Variable, { runtime, target }: BlockUtility, visible: boolean): void {
  const holder = target.isStage || !target.variables[variable.id] ? null : target.sprite.clones[0]!;
  const params = { [opcode === "data_variable" ? "VARIABLE" : "LIST"]: variable.name };
  runtime.monitors.setVisible(opcode, params, variable.id, holder, visible);
}

/** Position of the first equal item, or -1. */
function findItem(items: readonly unknown[], wanted: unknown): number {
  // Most finds are exact; comparing loosely costs much more.
  const exact = items.indexOf(wanted);
  for (let i = 0; i < (exact < 0 ? items.length : exact); i++) if (compare(items[i], wanted) === 0) return i;
  return exact;
}

export const dataBlocks: BlockPackage = {
  primitives: {
    data_variable: ({ VARIABLE }, util) => variableOf(VARIABLE, util).value,
    data_setvariableto: ({ VARIABLE, VALUE }, util) => setValue(variableOf(VARIABLE, util), VALUE, util),
    data_changevariableby({ VARIABLE, VALUE }, util) {
      const variable = variableOf(VARIABLE, util);
      setValue(variable, toNumber(variable.value) + toNumber(VALUE), util);
    },
    data_showvariable: ({ VARIABLE }, util) => showMonitor("data_variable", variableOf(VARIABLE, util), util, true),
    data_hidevariable: ({ VARIABLE }, util) => showMonitor("data_variable", variableOf(VARIABLE, util), util, false),
    data_showlist: ({ LIST }, util) =>
      showMonitor("data_listcontents", util.target.lookupOrCreateList(LIST.id, LIST.name), util, true),
    data_hidelist: ({ LIST }, util) =>
      showMonitor("data_listcontents", util.target.lookupOrCreateList(LIST.id, LIST.name), util, false),
    data_listcontents: ({ LIST }, util) => listToText(itemsOf(LIST, util)),
    data_addtolist({ LIST, ITEM }, util) {
      itemsOf(LIST, util).push(ITEM);
    },
    data_deleteoflist({ LIST, INDEX }, util) {
      const items = itemsOf(LIST, util);
      const index = toListIndex(INDEX, items.length, true);
      if (index === LIST_ALL) items.length = 0;
      else if (index !== LIST_INVALID) items.splice(index - 1, 1);
    },
    data_deletealloflist({ LIST }, util) {
      itemsOf(LIST, util).length = 0;
    },
    data_insertatlist({ LIST, INDEX, ITEM }, util) {
      const items = itemsOf(LIST, util);
      // One behind the last is a place too.
      const index = toListIndex(INDEX, items.length + 1);
      if (typeof index === "number") items.splice(index - 1, 0, ITEM);
    },
    data_replaceitemoflist({ LIST, INDEX, ITEM }, util) {
      const items = itemsOf(LIST, util);
      const index = toListIndex(INDEX, items.length);
      if (typeof index === "number") items[index - 1] = ITEM;
    },
    data_itemoflist({ LIST, INDEX }, util) {
      const items = itemsOf(LIST, util);
      const index = toListIndex(INDEX, items.length);
      return typeof index === "number" ? items[index - 1] : "";
    },
    data_itemnumoflist: ({ LIST, ITEM }, util) => findItem(itemsOf(LIST, util), ITEM) + 1,
    data_lengthoflist: ({ LIST }, util) => itemsOf(LIST, util).length,
    data_listcontainsitem: ({ LIST, ITEM }, util) => findItem(itemsOf(LIST, util), ITEM) >= 0,
  },
};
