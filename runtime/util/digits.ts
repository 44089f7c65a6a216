const isDigit = (code: number): boolean => /\p{Nd}/u.test(String.fromCodePoint(code));

/** The digits of a script follow one another from zero to nine. */
function digitOf(digit: string): string {
  const code = digit.codePointAt(0)!;
  let start = code;
  while (isDigit(start - 1)) start--;
  return String((code - start) % 10);
}

const signs: Readonly<Record<string, string>> = { "٫": ".", "．": ".", "－": "-", "−": "-" };

/**
 * The text with its numbers as programs write them. Keyboards for Arabic, Persian or Hindi have digits of their own, those
 * for Chinese and Japanese wide ones.
 */
export const withPlainDigits = (text: string): string =>
  text.replace(/[^\0-\x7f]/gu, (letter) => (/\p{Nd}/u.test(letter) ? digitOf(letter) : (signs[letter] ?? letter)));
