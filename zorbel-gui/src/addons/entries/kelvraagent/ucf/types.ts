import type { BlockShadow } from "#runtime/blocks/catalog.ts";
import type { BlockRecord } from "#runtime/model/records.ts";

/** A block record with the comment that is attached to it. */
export interface UcfBlock extends BlockRecord {
  commentText?: string;
  /** A value that the text leaves out. */
  isLeftOut?: true;
}

export interface MenuOption {
  text: string;
  value: unknown;
}

/** "placeable" menus take a reporter in place of a chosen value. */
export type MenuType = "placeable" | "non_placeable";

/** A slot whose value is chosen: a menu, a variable, a list, a message. */
export interface FieldMeta {
  type: string;
  menu: string | null;
  defaultValue?: unknown;
  menuType?: MenuType;
  menuOptions?: MenuOption[] | null;
  /** The menu block that holds the choice; only of placeable menus. */
  shadow?: BlockShadow;
}

/** A slot for a value, or a mouth for blocks. */
export interface InputMeta {
  type: string;
  menu: null;
  defaultValue?: unknown;
  /** The block that holds a plain value; none for Boolean slots and mouths. */
  shadow?: BlockShadow;
}

export interface MenuMeta {
  menuType: MenuType;
  options: MenuOption[] | null;
  sources: { sourceType: "field" | "input"; sourceName: string }[];
}

export type UcfBlockType = "hat" | "reporter" | "boolean" | "command";

/** What the agent knows about a block. */
export interface BlockMetadata {
  opcode: string;
  found: boolean;
  type: UcfBlockType | null;
  blockType: UcfBlockType | null;
  fields: Record<string, FieldMeta>;
  inputs: Record<string, InputMeta>;
  /** Names of the mouths. */
  substacks: string[];
  text: string | null;
  extensionId: string | null;
  menus?: Record<string, MenuMeta>;
  /** Nothing can follow it; only told of blocks of loaded extensions. */
  isTerminal?: boolean;
}

export const unknownBlock = (opcode: string): BlockMetadata => ({
  opcode,
  found: false,
  type: null,
  blockType: null,
  fields: {},
  inputs: {},
  substacks: [],
  text: null,
  extensionId: null,
});
