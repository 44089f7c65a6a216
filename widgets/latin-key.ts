/** What a key is called in lower case. Keyboards for other scripts tell the Latin letter on it only by its code. */
export const latinKey = ({ key, keyCode }: KeyboardEvent): string =>
  (key > "\u024f" ? String.fromCharCode(keyCode) : key).toLowerCase();
