import * as Blockly from "blockly/core";
import { copyOf } from "../xml-element.ts";

/** What a stored block has beyond its definition: kept here and written back as it was. */
export interface Kept {
  attributes: Record<string, string>;
  children: Element[];
}

const kept = new WeakMap<Blockly.Block, Kept>();
export const keptOf = (block: Blockly.Block): Kept | undefined => kept.get(block);

export function keep(block: Blockly.Block): Kept {
  let found = kept.get(block);
  if (!found) kept.set(block, (found = { attributes: {}, children: [] }));
  return found;
}

/** A copy of a shadow's XML that stands for another shadow. */
export function withNewIds(xml: Element): Element {
  const shadow = copyOf(xml);
  for (const each of [shadow, ...shadow.querySelectorAll("shadow")]) {
    each.setAttribute("id", Blockly.utils.idGenerator.genUid());
  }
  return shadow;
}

export const isMouth = (input: Blockly.Input): boolean => input.type === Blockly.inputs.inputTypes.STATEMENT;
