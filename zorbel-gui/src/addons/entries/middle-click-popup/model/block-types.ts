import type { Hat } from "#block-kit/render/outline.ts";
import type { BlockPlan } from "./plan.ts";

/** What a shape lets a block do. A reporter goes into slots. */
export interface ShapeKind {
  readonly name: "Round" | "Boolean" | "Hat" | "End" | "Stack";
  readonly canStackUp?: true;
  readonly canStackDown?: true;
  readonly canBeRound?: true;
}

export const shapes = {
  Round: { name: "Round", canBeRound: true },
  Boolean: { name: "Boolean", canBeRound: true },
  Hat: { name: "Hat", canStackDown: true },
  End: { name: "End", canStackUp: true },
  Stack: { name: "Stack", canStackUp: true, canStackDown: true },
} satisfies Record<string, ShapeKind>;

/** An entry of a menu: the stored value, and how it reads. */
export interface MenuOption {
  value: string;
  string: string;
  /** How it reads in English, where that differs. */
  english?: string;
}

/** What can stand in a slot. Null leaves it as the palette has it. */
export type SlotValue = string | MenuOption | BlockPlan | null;

/** A field of the block itself, or an input, and the field of the shadow in it if there is one. */
export interface SlotPlace {
  input?: string;
  field?: string;
}

interface Slot<Kind extends string, Value extends SlotValue> {
  kind: Kind;
  place: SlotPlace;
  /** What it holds when nothing is said. */
  defaultValue: Value;
}

export interface MenuSlot extends Slot<"menu", MenuOption | null> {
  values: readonly MenuOption[];
  /** Reporters can be dropped into it. */
  isRound: boolean;
}

export interface ColourSlot extends Slot<"colour", null> {
  /** The colour that the palette shows. */
  shown: string;
}

/** A place on a block that a query can fill. A stack slot is the mouth of a block. */
export type BlockSlot = Slot<"text" | "number", string> | Slot<"boolean" | "stack", null> | ColourSlot | MenuSlot;

/** A label, or a slot. */
export type BlockPart = string | BlockSlot;

export interface BlockCategory {
  name: string;
  colorPrimary: string;
  colorSecondary: string;
  colorTertiary: string;
}

/** A block that the palette offers. */
export interface PaletteBlockType {
  id: string;
  shape: ShapeKind;
  /** How its upper edge is drawn. */
  hat: Hat;
  category: BlockCategory;
  /** What the block shows, in its order. */
  parts: readonly BlockPart[];
  /** The same in English, around the same slots. Missing where it reads alike. */
  englishParts?: readonly BlockPart[];
  /** The slots among the parts. */
  inputs: readonly BlockSlot[];
  /** A fresh copy of the XML of the palette's block. */
  readXml(): Element;
}

export const slotsOf = (parts: readonly BlockPart[]): BlockSlot[] => parts.filter((part) => typeof part !== "string");
