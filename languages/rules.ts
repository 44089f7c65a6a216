import { parseMessage } from "../zorbel-gui/src/addons/runtime/message-format.ts";
import { pluralRules } from "../zorbel-gui/src/lib/locales/locale-names.ts";
import type { TableName } from "./tables.ts";

type Part = ReturnType<typeof parseMessage>[number];

/** What has to be in a translation as often as in the English text, beside values in braces. */
const fixedParts: Partial<Record<TableName, RegExp>> = {
  blocks: /%\d/g,
  editor: /\[[A-Z_\d]+\]|</g,
  addons: /%s|\n|https?:\/\/[\w./-]*\w/g,
};

export const pluralCategories = (language: string): string[] => {
  const order = ["zero", "one", "two", "few", "many", "other"];
  return order.filter((name) => (pluralRules(language).resolvedOptions().pluralCategories as string[]).includes(name));
};

/** Whether a plural form is for one number alone, which then need not be shown. */
function isForOneNumber(language: string, category: string): boolean {
  const rules = pluralRules(language);
  return Array.from({ length: 201 }, (_, n) => n).filter((n) => rules.select(n) === category).length === 1;
}

/** A text as it reads with one plural form, in which counts stand as "#". */
const wording = (parts: readonly Part[], category: string): string =>
  parts
    .map((part) => {
      if (typeof part === "string") return part;
      if (part.branches) return wording(part.branches.get(category) ?? part.branches.get("other") ?? [], category);
      return part.isCount ? "#" : `{${part.name}}`;
    })
    .join("");

const pluralsIn = (parts: readonly Part[]) =>
  parts.flatMap((part) => (typeof part === "object" && part.branches ? [part as Required<Part & object>] : []));

/** What is wrong with a translation, if anything is. */
export function findFault(table: TableName, english: string, text: string, language: string): string | undefined {
  if (text.trim() === "") return "empty";
  // Elsewhere apostrophes are nothing special.
  if (table === "editor" && /'[{}<>]/.test(text)) return "no value is filled in behind ': write ’";

  const [source, target] = [parseMessage(english), parseMessage(text)];
  const [sourcePlurals, plurals] = [pluralsIn(source), pluralsIn(target)];
  const names = (found: typeof plurals) => found.map(({ name }) => name).join(", ");
  if (names(sourcePlurals) !== names(plurals)) return `needs the plural of ${names(sourcePlurals) || "nothing"}`;
  const categories = plurals.length > 0 ? pluralCategories(language) : ["other"];
  if (plurals.some(({ branches }) => [...branches.keys()].sort().join() !== [...categories].sort().join())) {
    return `needs these plural forms: ${categories.join(", ")}`;
  }

  /** A count may stand outside of its plural too. */
  const counts = plurals.map(({ name }) => `{${name}}`);
  const valuesIn = (wording: string) => {
    const values = [...(wording.match(/\{\w+\}/g) ?? []), ...(wording.match(fixedParts[table] ?? /^\b$/) ?? [])];
    return values.filter((value) => !counts.includes(value)).sort();
  };
  const example = wording(source, "other");
  const wanted = valuesIn(example);
  for (const category of categories) {
    const own = wording(target, category);
    if (valuesIn(own).join() !== wanted.join()) return `needs ${JSON.stringify(wanted)}, each as often as in English`;
    if (example.endsWith("\n") && !own.endsWith("\n")) return "has to end with a line break";
    if (plurals.length > 0 && example.includes("#") && !own.includes("#") && !isForOneNumber(language, category)) {
      return `the form "${category}" is for several numbers, so it has to show the number as #`;
    }
  }
}
