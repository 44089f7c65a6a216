/*
 * Reads and changes variables and lists for the data blocks, and shows or hides their monitors.
 * Each primitive first resolves its field, by id and name, to a variable or to the item array of a
 * list on the running target. List helpers then work on that array in place, so there is no step
 * that stores a list back. Positions are counted from 1 in blocks and from 0 in arrays; the
 * helpers convert between them.
 */
import type { BlockUtility } from "../engine/block-utility.ts";
import type { BlockPackage } from "../engine/scripts.ts";
import { listItems, type Variable } from "../model/variable.ts";
import { compare, isPlainText, LIST_ALL, LIST_INVALID, listToText, toListIndex, toNumber } from "../util/cast.ts";

/** How fields name a variable or list. */
interface Reference {
  id: string | null;
  name: string;
}

const variableOf = ({ id, name }: Reference, { target }: BlockUtility): Variable =>
  target.lookupOrCreateVariable(id, name);

const itemsOf = ({ id, name }: Reference, { target }: BlockUtility): unknown[] =>
  listItems(target.lookupOrCreateList(id, name));

/**
 * Variable writes of the blocks go through here, because a cloud variable must also pass its new
 * value on to the cloud device. The local value changes at once, without waiting for an answer.
 */
function setValue(variable: Variable, value: unknown, { runtime }: BlockUtility): void {
  variable.value = value;
  if (variable.isCloud) runtime.ioDevices.cloud.requestUpdateVariable(variable.name, value);
}

function showMonitor(opcode: string, variable: Variable, { runtime, target }: BlockUtility, visible: boolean): void {
  // Null stands for a variable that isn't the sprite's own: the target is the stage, or the id is
  // missing from its variables. For a sprite's own variable the first entry of its clones is the
  // holder, so whichever clone runs the block, the same monitor is addressed.
  const holder = target.isStage || !target.variables[variable.id] ? null : target.sprite.clones[0]!;
  const params = { [opcode === "data_variable" ? "VARIABLE" : "LIST"]: variable.name };
  runtime.monitors.setVisible(opcode, params, variable.id, holder, visible);
}

/** Position of the first equal item, or -1. */
export function findItem(items: readonly unknown[], wanted: unknown): number {
  const { length } = items;
  // Numbers match other numbers by plain equality, which spares the costlier compare; only items
  // of other types need it. NaN equals nothing under ===, so it is left to the general loop at the
  // end.
  if (typeof wanted === "number" && !Number.isNaN(wanted)) {
    for (let i = 0; i < length; i++) {
      const item = items[i];
      if (item === wanted) return i;
      if (typeof item !== "number" && compare(item, wanted) === 0) return i;
    }
    return -1;
  }
  if (typeof wanted === "string" && isPlainText(wanted)) {
    const lower = wanted.toLowerCase();
    // Texts keep their length in lower case, but for one letter that gains this dot.
    const isDotted = lower.includes("\u0307");
    // Unequal lengths rule out most items before they are put in lower case. The dotted capital I
    // (U+0130) breaks that shortcut: it has length 1 but becomes an i plus a combining dot, length
    // 2. When the wanted text contains that dot, lengths are therefore ignored.
    for (let i = 0; i < length; i++) {
      const item = items[i];
      if (item === wanted) return i;
      if (typeof item !== "string") {
        if (compare(item, wanted) === 0) return i;
      } else if ((item.length === lower.length || isDotted) && item.toLowerCase() === lower) return i;
    }
    return -1;
  }
  for (let i = 0; i < length; i++) if (compare(items[i], wanted) === 0) return i;
  return -1;
}

/** The item at a position of any kind; the empty text where there is none. */
export function itemAt(items: readonly unknown[], index: unknown): unknown {
  const place = toListIndex(index, items.length);
  // Places that aren't numbers give the empty text, and so does an item that is null or undefined.
  return typeof place === "number" ? (items[place - 1] ?? "") : "";
}

/**
 * This is the only helper that passes true to toListIndex and handles LIST_ALL, which empties the
 * list. An invalid index leaves the list as it was.
 */
export function deleteItem(items: unknown[], index: unknown): void {
  const place = toListIndex(index, items.length, true);
  if (place === LIST_ALL) items.length = 0;
  else if (place === items.length) items.pop();
  else if (place !== LIST_INVALID) items.splice(place - 1, 1);
}

/**
 * With three items, place 4 appends, while place 2 inserts at array index 1 and moves the second
 * and third items back. Any other result that isn't a number changes nothing.
 */
export function insertItem(items: unknown[], item: unknown, index: unknown): void {
  // One behind the last is a place too.
  const place = toListIndex(index, items.length + 1);
  if (place === items.length + 1) items.push(item);
  else if (typeof place === "number") items.splice(place - 1, 0, item);
}

export function replaceAnyItem(items: unknown[], index: unknown, item: unknown): void {
  const place = toListIndex(index, items.length);
  if (typeof place === "number") items[place - 1] = item;
}

export const dataBlocks: BlockPackage = {
  primitives: {
    data_variable: ({ VARIABLE }, util) => variableOf(VARIABLE, util).value,
    data_setvariableto: ({ VARIABLE, VALUE }, util) => setValue(variableOf(VARIABLE, util), VALUE, util),
    data_changevariableby({ VARIABLE, VALUE }, util) {
      const variable = variableOf(VARIABLE, util);
      // Both sides are cast first, so a stored text "5" changed by 2 gives 7 and not the joined
      // text "52".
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
    data_deleteoflist: ({ LIST, INDEX }, util) => deleteItem(itemsOf(LIST, util), INDEX),
    data_deletealloflist({ LIST }, util) {
      itemsOf(LIST, util).length = 0;
    },
    data_insertatlist: ({ LIST, INDEX, ITEM }, util) => insertItem(itemsOf(LIST, util), ITEM, INDEX),
    data_replaceitemoflist: ({ LIST, INDEX, ITEM }, util) => replaceAnyItem(itemsOf(LIST, util), INDEX, ITEM),
    data_itemoflist: ({ LIST, INDEX }, util) => itemAt(itemsOf(LIST, util), INDEX),
    // A miss is -1 and becomes 0, which can't be mistaken for a place, as those begin at 1.
    data_itemnumoflist: ({ LIST, ITEM }, util) => findItem(itemsOf(LIST, util), ITEM) + 1,
    data_lengthoflist: ({ LIST }, util) => itemsOf(LIST, util).length,
    data_listcontainsitem: ({ LIST, ITEM }, util) => findItem(itemsOf(LIST, util), ITEM) >= 0,
  },
};
