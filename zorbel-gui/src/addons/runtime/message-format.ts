/*
 * Parses a text into nested parts and fills them in for given values and a locale. Parsing moves
 * one shared position forward: parts reads up to the end or a closing brace, plural reads the
 * branches, and they call each other. Formatting descends into the chosen branch in the same way.
 */
import { formattingLocale, pluralRules } from "../../lib/locales/locale-names.ts";

export type Values = Record<string, string | number>;
type Part = string | { name: string; isCount?: boolean; branches?: Map<string, Part[]> };

/**
 * Sticky, so it matches at the current position or not at all.
 */
const argument = /\{\s*(\w+)\s*(?:\}|,\s*plural\s*,)/y;
const branch = /\s*(\w+)\s*\{/y;

/**
 * Reads a text with arguments: `{name}`, and `{count, plural, one {# block} other {# blocks}}`, where # is the number.
 * Other characters stand for themselves, apostrophes too, which the usual readers of this format take for quotes.
 * `write` may change the plain text between the arguments.
 */
export function parseMessage(text: string, write = (plain: string) => plain): Part[] {
  let position = 0;
  const take = (pattern: RegExp) => {
    pattern.lastIndex = position;
    const match = pattern.exec(text);
    // A failed match leaves the position alone, so something else can be tried there.
    if (match) position = pattern.lastIndex;
    return match;
  };
  const parts = (insidePlural: string | null): Part[] => {
    const found: Part[] = [];
    let plain = "";
    const endPlain = () => {
      if (plain) found.push(write(plain));
      plain = "";
    };
    const add = (part: Part) => {
      endPlain();
      found.push(part);
    };
    // A closing brace ends a branch; outside of plurals it is plain text.
    while (position < text.length && !(insidePlural !== null && text[position] === "}")) {
      const match = take(argument);
      if (match) {
        const [all, name] = match;
        // A match that ends in a comma has stopped right before the first branch.
        add(all.endsWith("}") ? { name } : { name, branches: plural(name) });
      } else if (insidePlural !== null && text[position] === "#") {
        position++;
        add({ name: insidePlural, isCount: true });
      } else {
        plain += text[position++];
      }
    }
    endPlain();
    return found;
  };
  const plural = (name: string) => {
    const branches = new Map<string, Part[]>();
    for (let match = take(branch); match; match = take(branch)) {
      branches.set(match[1], parts(name));
      // Steps over the brace at which parts stopped. If the text broke off instead, the position
      // lands past the end, where nothing matches and the loops stop.
      position++;
    }
    take(/\s*\}/y);
    return branches;
  };
  return parts(null);
}

export function formatMessage(message: readonly Part[], values: Values, locale: string): string {
  return message
    .map((part) => {
      if (typeof part === "string") return part;
      const { name, isCount, branches } = part;
      const value = values[name];
      if (branches) {
        return formatMessage(
          branches.get(pluralRules(locale).select(Number(value))) ?? branches.get("other") ?? [],
          values,
          locale,
        );
      }
      // The # is grouped, 1200 as "1,200" in English; a named value is written as it is, and a
      // missing one as its name in braces.
      return isCount ? Number(value).toLocaleString(formattingLocale(locale)) : String(value ?? `{${name}}`);
    })
    .join("");
}
