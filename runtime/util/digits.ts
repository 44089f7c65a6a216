const isDigit = (code: number): boolean => /\p{Nd}/u.test(String.fromCodePoint(code));

/** The digits of a script follow one another from zero to nine. */
function digitOf(digit: string): string {
  const code = digit.codePointAt(0)!;
  let start = code;
  while (isDigit(start - 1)) start--;
  return String((code - start) % 10);
}

const signs: Readonly<Record<string, string>> = { "٫": ".", "．": ".", "－": "-", "−": "-" };

/** Most languages write 1,5 where others write 1.5. */
const writesComma = (language: string): boolean => new Intl.NumberFormat(language || "en").format(1.5).includes(",");

/**
 * What was typed as a number in a page of this language, as programs write it. Keyboards for Arabic, Persian or Hindi have
 * digits of their own, those for Chinese and Japanese wide ones.
 */
export function readTypedNumber(text: string, language: string): string {
  const plain = text.replace(/[^\0-\x7f]/gu, (letter) =>
    /\p{Nd}/u.test(letter) ? digitOf(letter) : (signs[letter] ?? letter),
  );
  return plain.includes(",") && writesComma(language) ? plain.replaceAll(",", ".") : plain;
}
