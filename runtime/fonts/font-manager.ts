import type { AssetLike } from "../model/records.ts";
import { fontFamilies } from "../svg/fonts.ts";
import { Emitter } from "../util/emitter.ts";

/** A font of the project as its users see it. */
export interface FontRecord {
  /** Installed on the computer; the project holds only its name. */
  system: boolean;
  name: string;
  /** A ready font-family value, fallback included. */
  family: string;
  data?: Uint8Array;
  format?: string;
}

interface Font {
  system: boolean;
  name: string;
  fallback: string;
  asset: AssetLike | null;
  record: FontRecord;
}

/** Letters that could end the name inside a style sheet or an attribute. */
const withoutMarks = (name: string): string =>
  name
    .replace(/[\p{Cc}"'`\\,;:<>{}()]/gu, "")
    .replace(/\s+/g, " ")
    .trim();

/** The stage has fonts of its own by these names. */
const stageFonts = new Set(Object.values(fontFamilies).map((family) => family.toLowerCase()));

/** The fonts of the open project. Raises "change" after every change of the list. */
export class FontManager extends Emitter<{ change: [] }> {
  readonly #fonts: Font[] = [];
  readonly #restricted = new Set<string>();
  readonly #rendererOf: () => { setCustomFonts(fonts: FontRecord[]): void } | null;

  constructor(rendererOf: () => { setCustomFonts(fonts: FontRecord[]): void } | null = () => null) {
    super();
    this.#rendererOf = rendererOf;
  }

  getFonts(): FontRecord[] {
    return this.#fonts.map(({ record }) => record);
  }

  addSystemFont(name: string, fallback: string): void {
    this.#add(name, fallback, null);
    this.#changed();
  }

  addCustomFont(name: string, fallback: string, asset: AssetLike): void {
    this.#add(name, fallback, asset);
    this.#changed();
  }

  deleteFont(position: number): void {
    if (this.#fonts.splice(position, 1).length > 0) this.#changed();
  }

  getUnusedSystemFont(name: string): string {
    return this.#unused(name, true);
  }

  getUnusedCustomFont(name: string): string {
    return this.#unused(name, false);
  }

  /** No font file may take this name, which texts of the page use. Fonts of the computer are found by no other name. */
  restrictFont(name: string): void {
    this.#restricted.add(name.toLowerCase());
  }

  /** For files: the fonts with what belongs to them. */
  getStoredFonts(): readonly Readonly<Omit<Font, "record">>[] {
    return this.#fonts;
  }

  /** Takes over the fonts of a loaded project in place of the old ones. */
  replaceFonts(fonts: readonly { name: string; fallback: string; asset: AssetLike | null }[]): void {
    if (this.#fonts.length === 0 && fonts.length === 0) return;
    this.#fonts.length = 0;
    for (const { name, fallback, asset } of fonts) this.#add(name, fallback, asset);
    this.#changed();
  }

  /** Hands the list to the renderer, which draws vector costumes anew; also for a renderer attached later. */
  updateRenderer(): void {
    this.#rendererOf()?.setCustomFonts(this.getFonts());
  }

  #add(givenName: string, givenFallback: string, asset: AssetLike | null): void {
    const name = this.#unused(givenName, asset === null);
    const fallback = withoutMarks(givenFallback) || "sans-serif";
    const record: FontRecord = { system: asset === null, name, family: `"${name}", ${fallback}` };
    if (asset) Object.assign(record, { data: asset.data, format: asset.dataFormat });
    this.#fonts.push({ system: asset === null, name, fallback, asset, record });
  }

  #changed(): void {
    this.updateRenderer();
    this.emit("change");
  }

  #unused(givenName: string, isSystem: boolean): string {
    const name = withoutMarks(givenName);
    if (name === "") return "";
    const isFree = (wanted: string) => {
      const key = wanted.toLowerCase();
      if (stageFonts.has(key) || (!isSystem && this.#restricted.has(key))) return false;
      return !this.#fonts.some((font) => font.name.toLowerCase() === key);
    };
    if (isFree(name)) return name;
    let number = 2;
    while (!isFree(`${name}${number}`)) number++;
    return `${name}${number}`;
  }
}
