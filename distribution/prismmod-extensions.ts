// The extensions of the PrismMod gallery, which keeps no list that could be read from there.

export interface PrismModExtension {
  name: string;
  description: string;
  /** File of the script, below the gallery's `extensions/`. */
  code: string;
  /** File of the picture, below the gallery's `images/`. */
  banner?: string;
  creator: string;
}

const extensions: PrismModExtension[] = [];
export default extensions;
