/** One argument of a block definition: a field, an input, or anything an extension has registered. */
export interface BlockArgument {
  type: string;
  name?: string;
  [option: string]: unknown;
}

/** A block definition as `defineBlocksWithJsonArray` and `jsonInit` take it. */
export interface BlockJson {
  type?: string;
  message0?: string;
  args0?: BlockArgument[];
  colour?: string;
  colourSecondary?: string;
  colourTertiary?: string;
  colourQuaternary?: string;
  category?: string;
  outputShape?: number;
  output?: string | string[] | null;
  previousStatement?: string | string[] | null;
  nextStatement?: string | string[] | null;
  inputsInline?: boolean;
  checkboxInFlyout?: boolean;
  extensions?: string[];
  tooltip?: string;
  /** The same definition with English texts. */
  english?: () => BlockJson;
  [key: string]: unknown;
}
