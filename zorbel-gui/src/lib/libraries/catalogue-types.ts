/** What the four lists of the built-in libraries hold. Every asset that an entry names is among the library files. */

interface CatalogueAsset {
  /** MD5 of the file's bytes, in hexadecimal digits. */
  assetId: string;
  /** `assetId`, a point and `dataFormat`. */
  md5ext: string;
}

interface LibraryEntry {
  /** The only one of its name in the list. */
  name: string;
  /** In lower case. Those of `library-tags.ts` have a button; all of them are searched. */
  tags: string[];
}

export interface CatalogueCostume extends CatalogueAsset {
  name: string;
  /** Pixels of the picture for each unit of the stage: 1 for drawings, 2 for bitmaps. */
  bitmapResolution: number;
  dataFormat: "svg" | "png";
  /** In the picture's own pixels. */
  rotationCenterX: number;
  rotationCenterY: number;
}

export interface CatalogueSound extends CatalogueAsset {
  name: string;
  dataFormat: "wav";
  /** How the samples are stored: plainly, or with four bits for each. */
  format: "" | "adpcm";
  /** Samples in a second. */
  rate: number;
  sampleCount: number;
}

/** A costume or a backdrop. */
export type CostumeCatalogueEntry = LibraryEntry &
  CatalogueCostume & {
    /** What the project calls it, if not by its name here: scripts find the costume of a letter by the letter. */
    costumeName?: string;
  };
export type SoundCatalogueEntry = LibraryEntry & CatalogueSound;

/** A whole sprite, as projects store it. */
export interface SpriteCatalogueEntry extends LibraryEntry {
  isStage: false;
  variables: Record<string, never>;
  /** The first one is worn. */
  costumes: CatalogueCostume[];
  sounds: CatalogueSound[];
  blocks: Record<string, never>;
}

/** Where the small copies of the pictures lie: some ten on a sheet, since each drawing by itself takes long to show. */
export interface CataloguePreviews {
  /** Pixels of the sheets for one of the page. */
  density: number;
  /** By the picture's `assetId`: number of the sheet, then the place in its one row. */
  places: Record<string, [sheet: number, x: number, width: number, height: number] | undefined>;
}
