import { toBase64 } from "../util/base64.ts";

/** Letters of a stage font that its main file lacks, such as those of Polish or of Russian. */
export interface LetterFile {
  family: string;
  /** Which ones, as style sheets write it. */
  range: string;
  address: string;
}

interface Letters extends LetterFile {
  pattern: RegExp;
  loading: Promise<void> | null;
}

/** Nearly all drawings have none of these, and need no closer look. */
const UNUSUAL = /[\u0100-\u05ff\u1c80-\u1fff]/;

let known: Letters[] = [];

const patternOf = (range: string): RegExp => {
  const parts = range.replace(/U\+([\dA-F]+)(?:-([\dA-F]+))?,?/g, (_, from, to) =>
    to ? `\\u{${from}}-\\u{${to}}` : `\\u{${from}}`,
  );
  return new RegExp(`[${parts}]`, "u");
};

/** Registers where the letters come from. None of the files is read before a text needs it. */
export function setLetterFiles(files: readonly LetterFile[]): void {
  known = files.map((file) => ({ ...file, pattern: patternOf(file.range), loading: null }));
}

export const hasUnusualLetters = (text: string): boolean => UNUSUAL.test(text);

/** Those of these families, in small letters, that a text has. */
export const lettersIn = (text: string, families: ReadonlySet<string>): Letters[] =>
  hasUnusualLetters(text)
    ? known.filter(({ family, pattern }) => families.has(family.toLowerCase()) && pattern.test(text))
    : [];

/** The address holds the whole file. */
const isLoaded = ({ address }: LetterFile): boolean => address.startsWith("data:");

async function load(letters: Letters): Promise<void> {
  try {
    const response = await fetch(letters.address);
    if (!response.ok) throw new Error(`${letters.address}: ${response.status}`);
    letters.address = `data:font/woff2;base64,${toBase64(new Uint8Array(await response.arrayBuffer()))}`;
  } catch (error) {
    console.warn("Cannot load letters of a font:", error);
    // Nothing is in there, so the browser takes them from another font.
    letters.address = "data:,";
  }
}

/** Afterwards their addresses hold the whole files. Null when there is nothing to wait for. */
export function loadLetters(text: string, families: ReadonlySet<string>): Promise<unknown> | null {
  const missing = lettersIn(text, families).filter((letters) => !isLoaded(letters));
  return missing.length > 0 ? Promise.all(missing.map((letters) => (letters.loading ??= load(letters)))) : null;
}

/**
 * The rules for what is loaded. They have to follow those of the main files, which would be asked first for the same
 * letters.
 */
export const letterRules = (text: string, families: ReadonlySet<string>): string[] =>
  lettersIn(text, families).filter(isLoaded).map(letterRule);

export const letterRule = ({ address, family, range }: LetterFile): string =>
  `@font-face{font-family:"${family}";src:url("${address}");unicode-range:${range};}`;
