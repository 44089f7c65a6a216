/** What programs wrote in before all of them wrote UTF-8, by the language of their users. */
const olderEncodings: Readonly<Record<string, string>> = {
  "windows-1250": "cs hr hu pl ro sk sl",
  "windows-1251": "be bg mk ru sr uk",
  "windows-1253": "el",
  "windows-1254": "tr",
  "windows-1255": "he",
  "windows-1256": "ar fa",
  "windows-1257": "et lt lv",
  "windows-1258": "vi",
  "windows-874": "th",
  big5: "zh-tw",
  "euc-kr": "ko",
  gb18030: "zh zh-cn",
  shift_jis: "ja",
};
/** Those whose letters are mostly the plain ones. */
const latin: ReadonlySet<string> = new Set(
  "iso-8859-2 iso-8859-9 windows-1250 windows-1252 windows-1254 windows-1257 windows-1258".split(" "),
);

function usualEncoding(language: string): string {
  const ofLanguage = (name: string) =>
    Object.keys(olderEncodings).find((key) => olderEncodings[key]!.split(" ").includes(name));
  return ofLanguage(language) ?? ofLanguage(language.split("-")[0]!) ?? "windows-1252";
}

function decode(bytes: Uint8Array, encoding: string): string | undefined {
  try {
    return new TextDecoder(encoding, { fatal: true }).decode(bytes);
  } catch {
    return undefined;
  }
}

/** How sure a guess has to be to count more than the user's language. */
const SURE = 60;
/** More of them tell nothing new. */
const MOST_BYTES = 100_000;

/** The text of a file, which does not tell its encoding. `language` is that of the user. */
export async function decodeText(buffer: ArrayBuffer, language: string): Promise<string> {
  const bytes = new Uint8Array(buffer);
  const [first, second] = bytes;
  if (first === 0xff && second === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  if (first === 0xfe && second === 0xff) return new TextDecoder("utf-16be").decode(bytes);
  return decode(bytes, "utf-8") ?? new TextDecoder(await guessEncoding(bytes, language.toLowerCase())).decode(bytes);
}

/** Letters that are not plain stand alone among others in Latin texts, and together elsewhere. */
function isLatinText(foreign: readonly string[], text: string): boolean {
  const plain = text.replace(/[^a-z]/gi, "").length;
  return foreign.every(({ length }) => length <= 3) && foreign.join("").length < plain;
}

async function guessEncoding(bytes: Uint8Array, language: string): Promise<string> {
  const { analyse } = await import("chardet");
  const start = bytes.findIndex((byte) => byte > 127);
  const sample = bytes.subarray(Math.max(0, start - 1000), start + MOST_BYTES);
  // Each byte as a character.
  const text = new TextDecoder("latin1").decode(sample);
  const foreign = text.match(/[^\0-\x7f]+/g) ?? [];
  const isLatin = isLatinText(foreign, text);
  const fits = (encoding: string) => latin.has(encoding) === isLatin && decode(bytes, encoding) !== undefined;
  const best = analyse(sample)
    .map(({ confidence, name }) => ({ confidence, encoding: name.toLowerCase().replace("iso-8859-1", "windows-1252") }))
    .find(({ confidence, encoding }) => confidence > 0 && fits(encoding));
  if (best && best.confidence >= SURE) return best.encoding;
  const usual = usualEncoding(language);
  if (fits(usual)) return usual;
  const arePairs = foreign.every(({ length }) => length % 2 === 0);
  return arePairs && fits("gb18030") ? "gb18030" : (best?.encoding ?? usual);
}

/** The text of a file; fails for one that holds something else. */
export async function readText(buffer: ArrayBuffer): Promise<string> {
  const text = await decodeText(buffer, document.documentElement.lang);
  if (text.includes("\0")) throw new Error("These bytes are no text");
  return text;
}
