/*
 * Turns a chosen palette block and the values for its slots into the XML from which the editor can
 * make it. `createBlock` pairs values with slots, and `planToXml` takes a fresh copy of the
 * palette's XML and fills it slot by slot, calling itself for nested plans. Values are checked
 * only at that point: one that does not fit throws, and no XML is returned.
 */
import type { BlockSlot, MenuOption, PaletteBlockType, SlotValue } from "./block-types.ts";

/** A block of the palette with what is to stand in each of its slots. */
export interface BlockPlan {
  typeInfo: PaletteBlockType;
  /**
   * Same length and order as the slots of `typeInfo`, as the two are matched by index.
   */
  inputs: readonly SlotValue[];
}

/** Takes the values in the order of the slots. A slot without one has its default. */
export const createBlock = (typeInfo: PaletteBlockType, values: readonly SlotValue[] = []): BlockPlan => ({
  typeInfo,
  inputs: typeInfo.inputs.map(({ defaultValue }, index) => values[index] ?? defaultValue),
});

/**
 * A menu entry is an object as well, so the key decides. Null has to be ruled out first, as its
 * type is "object" too and `in` would throw on it.
 */
export const isPlan = (value: SlotValue): value is BlockPlan =>
  typeof value === "object" && value !== null && "typeInfo" in value;

/** Tells plans apart that would make different blocks. */
export const keyOf = ({ inputs, typeInfo }: BlockPlan): string => {
  const values = inputs.map((value) =>
    isPlan(value) ? keyOf(value) : typeof value === "string" ? value : value?.value,
  );
  // The labels are needed because calls of custom blocks share one id, so two of them with equal
  // values would otherwise look the same.
  return JSON.stringify([typeInfo.id, typeInfo.parts.filter((part) => typeof part === "string"), values]);
};

/** The XML of the block and of all that is in it. */
export function planToXml({ inputs, typeInfo }: BlockPlan): Element {
  const block = typeInfo.readXml();
  for (const [index, slot] of typeInfo.inputs.entries()) {
    const value = inputs[index]!;
    // Null keeps what the palette has, such as the colour shown in a colour slot.
    if (value !== null) setValue(block, slot, value);
  }
  return block;
}

/**
 * Looks at direct children only, so a field of the same name in a nested block is not taken. A
 * missing parent gives undefined, which lets calls be chained.
 */
const childOf = (parent: Element | undefined, tag: string, name?: string): Element | undefined =>
  [...(parent?.children ?? [])].find(
    (child) => child.localName.toLowerCase() === tag && (name === undefined || child.getAttribute("name") === name),
  );

function setValue(block: Element, slot: BlockSlot, value: NonNullable<SlotValue>): void {
  // Checked before anything is changed.
  const reason = refusal(slot, value);
  if (reason) throw new Error(reason);
  const { input, field } = slot.place;
  if (isPlan(value)) {
    const tag = slot.kind === "stack" ? "statement" : "value";
    let holder = childOf(block, tag, input);
    // An empty boolean or stack slot has no element in the palette's XML, so one is made. Where
    // there is one, the block is added beside the shadow, which stays.
    if (!holder) {
      holder = block.ownerDocument.createElementNS(block.namespaceURI, tag);
      holder.setAttribute("name", input!);
      block.append(holder);
    }
    holder.append(planToXml(value));
    return;
  }
  // Without an input the field belongs to the block itself, otherwise to the shadow in that input.
  const owner = input === undefined ? block : childOf(childOf(block, "value", input), "shadow");
  const element = childOf(owner, "field", field);
  if (!element) throw new Error(`The block has no field "${field}".`);
  if (typeof value === "string") element.textContent = value;
  else if (element.hasAttribute("id")) {
    // A variable or a message.
    element.setAttribute("id", value.value);
    element.textContent = value.string;
  } else element.textContent = value.value;
}

/** Why a value does not belong into a slot. */
function refusal(slot: BlockSlot, value: string | MenuOption | BlockPlan): string | null {
  const { kind } = slot;
  if (isPlan(value)) {
    const { id, shape } = value.typeInfo;
    const refused = (type: string) => `Cannot put block "${id}" into a ${type} type input.`;
    if (kind === "boolean") return shape.name === "Boolean" ? null : refused("boolean");
    // An end block fits into a mouth, but a hat does not, since nothing can stand above it.
    if (kind === "stack") return shape.canStackUp ? null : refused("block");
    if (kind === "colour") return "Cannot set color type input to value of type object";
    // Boolean blocks count as round here, so they fit into text and number slots too. A menu takes
    // reporters only if it is round.
    return shape.canBeRound && (kind !== "menu" || slot.isRound) ? null : refused("round");
  }
  if (kind === "boolean") return "Boolean type inputs can only contain blocks.";
  if (kind === "stack") return "Block type inputs can only contain blocks.";
  if (kind === "menu") {
    const isOption = typeof value === "object" && slot.values.includes(value);
    return isOption ? null : "Invalid enum value. Expected item from the values list.";
  }
  if (typeof value !== "string") {
    return `Cannot set ${kind === "colour" ? "color" : "round"} type input to value of type ${typeof value}`;
  }
  if (kind === "colour") return /^#[\da-f]{6}$/i.test(value) ? null : `Invalid color "${value}".`;
  // An empty text passes for a number slot, "-3.5" is read as a number, and "abc" gives NaN and is
  // refused.
  const isNumber = kind === "text" || value === "" || !Number.isNaN(Number.parseFloat(value));
  return isNumber ? null : `Cannot set numeric type input to string "${value}".`;
}
