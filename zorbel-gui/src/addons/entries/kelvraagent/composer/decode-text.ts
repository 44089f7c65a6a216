/** Encodings that programs wrote in before all of them wrote UTF-8, by language; windows-1252 where none is named. */
const olderEncodings: Readonly<Record<string, string>> = {
  ar: "windows-1256",
  bg: "windows-1251",
  cs: "windows-1250",
  el: "windows-1253",
  fa: "windows-1256",
  he: "windows-1255",
  hr: "windows-1250",
  hu: "windows-1250",
  ja: "shift_jis",
  ko: "euc-kr",
  lt: "windows-1257",
  lv: "windows-1257",
  pl: "windows-1250",
  ro: "windows-1250",
  ru: "windows-1251",
  sk: "windows-1250",
  sl: "windows-1250",
  th: "windows-874",
  tr: "windows-1254",
  uk: "windows-1251",
  vi: "windows-1258",
  zh: "gb18030",
  "zh-tw": "big5",
};

/**
 * Tries the whole language tag before the part in front of the hyphen: "zh-TW" finds big5, "zh-CN"
 * has no entry and gets gb18030 through "zh", and "de" ends at windows-1252. The keys are in lower
 * case, so the tag has to be, too.
 */
const usualEncoding = (language: string): string =>
  olderEncodings[language.toLowerCase()] ?? olderEncodings[language.split("-")[0]!.toLowerCase()] ?? "windows-1252";

/** The text of a file whose encoding nobody tells. */
export async function decodeText(buffer: ArrayBuffer, language = document.documentElement.lang): Promise<string> {
  const bytes = new Uint8Array(buffer);
  const [first, second] = bytes;
  // A byte order mark settles the matter, and the decoder leaves it out of the text. An empty file
  // has no first byte and comes out as empty text from the UTF-8 attempt.
  if (first === 0xff && second === 0xfe) return new TextDecoder("utf-16le").decode(bytes);
  if (first === 0xfe && second === 0xff) return new TextDecoder("utf-16be").decode(bytes);
  try {
    // With fatal, a wrong byte throws instead of becoming a replacement character, and that is
    // what leads to the older encodings.
    return new TextDecoder("utf-8", { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder(await guessEncoding(bytes, usualEncoding(language))).decode(bytes);
  }
}

async function guessEncoding(bytes: Uint8Array, usual: string): Promise<string> {
  const { analyse } = await import("chardet");
  return usual || analyse(bytes)[0]!.name;
}
