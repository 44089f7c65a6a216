/** An asset as the model sees it; the storage makes them. */
export interface AssetLike {
  assetId: string;
  dataFormat: string;
  data: Uint8Array;
  assetType?: unknown;
  clean?: boolean;
  decodeText(): string;
  encodeDataURI(contentType?: string): string;
}

export interface BlockInput {
  name: string;
  /** The block in the slot, or null. Equal to `shadow` when the slot holds only its shadow. */
  block: string | null;
  shadow: string | null;
}

export interface BlockField {
  name: string;
  value: unknown;
  /** Of the variable, list or message that the field names. */
  id?: string | null;
  variableType?: string;
  /** Of scripts outside a project: the variable belongs to one sprite. */
  isLocal?: boolean;
}

export interface Mutation {
  tagName: string;
  children: Mutation[];
  [attribute: string]: unknown;
}

export interface BlockRecord {
  id: string;
  opcode: string;
  inputs: Record<string, BlockInput>;
  fields: Record<string, BlockField>;
  next: string | null;
  parent: string | null;
  topLevel: boolean;
  shadow: boolean;
  x?: number;
  y?: number;
  mutation?: Mutation;
  /** Id of its comment. */
  comment?: string;
  /** Of scripts outside a project: the comment itself, see `carried-comments.ts`. */
  carriedComment?: unknown;
  /** Further members, such as `collapsed`, `hidden` and `locked`, are kept. */
  [more: string]: unknown;
}

export interface Costume {
  name: string;
  assetId: string;
  dataFormat: string;
  md5: string;
  md5ext: string;
  bitmapResolution: number;
  rotationCenterX: number;
  rotationCenterY: number;
  asset?: AssetLike | null;
  /** Its own file, which the browser cannot draw; `asset` stands in for it. Other programs may know the format. */
  undrawn?: AssetLike;
  /** The renderer's picture; new per costume, kept by edits. Null without a renderer. */
  skinId?: number | null;
  /** Pixels of the stored image. */
  size?: [number, number];
  [more: string]: unknown;
}

export interface Sound {
  name: string;
  /** The player's name in the sprite's bank; kept by edits. */
  soundId: string;
  assetId: string;
  dataFormat: string;
  format: string;
  rate: number;
  sampleCount: number;
  md5: string;
  md5ext: string;
  asset?: AssetLike | null;
  [more: string]: unknown;
}

/** A map from ids. Ids come from files, so it has no inherited members that one could hit. */
export const idMap = <T>(): Record<string, T> => Object.create(null) as Record<string, T>;
