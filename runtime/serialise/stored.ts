/** The records of `project.json` and `sprite.json`. All of them may hold further members, which are kept. */

export interface More {
  /**
   * Unknown on purpose: whoever reads a member not declared below has to check its kind first, as
   * `readTarget` does.
   */
  [member: string]: unknown;
}

/** [code, value, id?, x?, y?] in place of a simple block. */
export type StoredPrimitive = [code: number, value: unknown, id?: string | null, x?: number, y?: number];

/** [state, block, covered shadow?]; each an id, a primitive or null. */
export type StoredInput = [state: number, first: StoredSlot, second?: StoredSlot];
export type StoredSlot = string | StoredPrimitive | null;

export interface StoredBlock extends More {
  opcode: string;
  next?: string | null;
  parent?: string | null;
  inputs?: Record<string, StoredInput>;
  fields?: Record<string, [value: unknown, id?: string | null]>;
  shadow?: boolean;
  topLevel?: boolean;
  x?: number;
  y?: number;
  mutation?: More;
  comment?: string;
}

export interface StoredComment extends More {
  blockId: string | null;
  x: number | null;
  y: number | null;
  /**
   * Read as 200 unless it is above zero, and so is the height.
   */
  width: number;
  height: number;
  minimized: boolean;
  text: string;
}

export interface StoredCostume extends More {
  name: string;
  assetId: string;
  /**
   * When missing or empty, the name is put together from the other two: `abc` and `png` give
   * `abc.png`.
   */
  md5ext?: string;
  dataFormat: string;
  bitmapResolution?: number;
  rotationCenterX?: number;
  rotationCenterY?: number;
}

export interface StoredSound extends More {
  name: string;
  assetId: string;
  md5ext?: string;
  dataFormat: string;
  format?: string;
  /**
   * Together with `sampleCount` it gives the length: 480,000 samples at 48,000 take 10 seconds of
   * what may be decoded early. If either is missing or zero, the size of the file serves as an
   * estimate.
   */
  rate?: number;
  sampleCount?: number;
}

export interface StoredTarget extends More {
  id?: string;
  isStage: boolean;
  name: string;
  variables?: Record<string, [name: string, value: unknown, isCloud?: boolean]>;
  /**
   * Items that are not an array are read as an empty list.
   */
  lists?: Record<string, [name: string, items: unknown]>;
  broadcasts?: Record<string, string>;
  blocks?: Record<string, StoredBlock | StoredPrimitive>;
  comments?: Record<string, StoredComment>;
  /**
   * Cut to a whole number and kept within the costumes: with three of them, 7 becomes 2, and -1
   * becomes 0.
   */
  currentCostume?: number;
  /**
   * May be empty, in which case `readTarget` adds an empty costume, but has to be an array.
   */
  costumes: StoredCostume[];
  sounds: StoredSound[];
  volume?: number;
  layerOrder?: number;
}

export interface StoredMonitor extends More {
  id: string;
  mode?: string;
  opcode: string;
  params?: Record<string, unknown>;
  spriteName?: string | null;
  value?: unknown;
  width?: number;
  height?: number;
  x?: number | null;
  y?: number | null;
  visible?: boolean;
  sliderMin?: number;
  sliderMax?: number;
  isDiscrete?: boolean;
}

export interface StoredFont extends More {
  system: boolean;
  family: string;
  fallback: string;
  md5ext?: string;
}

export interface StoredProject extends More {
  targets: StoredTarget[];
  monitors?: StoredMonitor[];
  extensions?: string[];
  extensionURLs?: Record<string, string>;
  extensionStorage?: Record<string, unknown>;
  customFonts?: StoredFont[];
  meta?: More;
}

export const isRecord = (value: unknown): value is More =>
  typeof value === "object" && value !== null && !Array.isArray(value);

/** The members of a record that are not among the known ones, as they stood. */
export function otherMembers(record: object, known: ReadonlySet<string>): More {
  // The copy is shallow: a member that is an object is shared with the record, so changing it in
  // one place changes it in both. With `x` known, `{ x: 1, extra: 2 }` gives `{ extra: 2 }`.
  return Object.fromEntries(Object.entries(record).filter(([name]) => !known.has(name)));
}
