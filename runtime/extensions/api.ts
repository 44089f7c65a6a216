import { Cast } from "../util/cast.ts";

/** What extensions are described with. The values stand in their scripts as well, so they never change. */

export const BlockType = {
  COMMAND: "command",
  CONDITIONAL: "conditional",
  LOOP: "loop",
  REPORTER: "reporter",
  BOOLEAN: "Boolean",
  HAT: "hat",
  EVENT: "event",
  BUTTON: "button",
  LABEL: "label",
} as const;

export const ArgumentType = {
  STRING: "string",
  NUMBER: "number",
  BOOLEAN: "Boolean",
  ANGLE: "angle",
  COLOR: "color",
  NOTE: "note",
  IMAGE: "image",
} as const;

export const TargetType = { SPRITE: "sprite", STAGE: "stage" } as const;

export const OUTPUT_SHAPE_HEXAGONAL = 1;
export const OUTPUT_SHAPE_ROUND = 2;
export const OUTPUT_SHAPE_SQUARE = 3;

export const BlockShape = {
  HEXAGONAL: OUTPUT_SHAPE_HEXAGONAL,
  ROUND: OUTPUT_SHAPE_ROUND,
  SQUARE: OUTPUT_SHAPE_SQUARE,
} as const;

export const extensionApiConstants = { ArgumentType, BlockType, BlockShape, TargetType, Cast };

export interface ArgumentInfo {
  type?: string;
  defaultValue?: unknown;
  menu?: string;
  /** Of images. */
  dataURI?: string;
  alt?: string;
  flipRTL?: boolean;
}

export interface BlockInfo {
  opcode: string;
  blockType: string;
  /** Extensions may give a list for blocks with mouths: the first text stands at the top, each other one below a mouth. */
  text: string;
  arguments: Record<string, ArgumentInfo>;
  /** Name of the function that runs it, when it differs from the opcode. */
  func?: string;
  isDynamic?: boolean;
  isTerminal?: boolean;
  isEdgeActivated?: boolean;
  shouldRestartExistingThreads?: boolean;
  disableMonitor?: boolean;
  hideFromPalette?: boolean;
  /** Mouths of a block that holds others. */
  branchCount?: number;
  /** Target types that the palette offers it for. */
  filter?: readonly string[];
  color1?: string;
  color2?: string;
  color3?: string;
  blockIconURI?: string;
}

export type MenuItem = string | number | { text: string; value: unknown };

export interface MenuInfo {
  acceptReporters?: boolean;
  /** The entries, or the name of the function that gives them. */
  items: readonly MenuItem[] | string;
}

/** A kind of value with an editor of its own. */
export interface CustomFieldType {
  output?: string | null;
  outputShape?: number;
  [more: string]: unknown;
}

/** An extension's description of itself, as `getInfo` gives it. */
export interface ExtensionInfo {
  id: string;
  name?: unknown;
  color1?: string;
  color2?: string;
  color3?: string;
  blockIconURI?: string;
  menuIconURI?: string;
  docsURI?: string;
  /** The category shows whether the extension's device is connected, and leads to the dialog that connects it. */
  showStatusButton?: boolean;
  /** The text "---" makes a gap. */
  blocks?: readonly (Partial<BlockInfo> | "---")[];
  menus?: Readonly<Record<string, MenuInfo | readonly MenuItem[] | string>>;
  customFieldTypes?: Record<string, CustomFieldType>;
}
