/** Functions of CSS that take an address, other than url(). */
const FETCHING = /(?:-webkit-)?(?:image-set|cross-fade|image|src|element)\s*\(/gi;

/** Escapes can spell "url" or "@import"; comments can part them. */
const spellOut = (css: string): string =>
  css
    .replace(/\/\*[\s\S]*?(?:\*\/|$)/g, " ")
    .replace(/\\([0-9a-f]{1,6})\s?|\\([^\n])/gi, (_, code?: string, plain?: string) => {
      if (!code) return plain!;
      const point = Number.parseInt(code, 16);
      return point > 0 && point <= 0x10ffff ? String.fromCodePoint(point) : "\uFFFD";
    });

/** A style or presentation attribute in which addresses lead only into the drawing itself. */
export function cleanStyle(css: string): string {
  if (!/[\\(]/.test(css)) return css;
  const text = css.includes("\\") ? spellOut(css) : css;
  const clean = text
    .replace(/url\(\s*(?:"([^"]*)"?|'([^']*)'?|([^)]*))\s*\)?/gi, (all, double, single, bare) => {
      const address = String(double ?? single ?? bare ?? "").trim();
      return /^(?:#|data:(?:image|font|application\/(?:x-)?font)[/;,-])/i.test(address) ? all : "none";
    })
    .replace(FETCHING, "none(");
  return clean === text ? css : clean;
}

export function cleanStyleSheet(css: string): string {
  const text = /[\\]|\/\*/.test(css) ? spellOut(css) : css;
  const clean = cleanStyle(text.replace(/@import\b(?:"[^"]*"|'[^']*'|[^;"'])*;?/gi, ""));
  return clean === text ? css : clean;
}
