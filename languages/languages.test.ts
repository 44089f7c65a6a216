/*
 * Holds the translation files themselves to the rules, and the rules to worked examples. The
 * tables are gathered once, when the module loads, and the tests share them without changing them.
 * The first three tests read real catalogues and gap lists, so an edit to a JSON file can break
 * them. The last one hands made-up pairs straight to findFault and needs no files.
 */
import path from "node:path";
import { expect, test } from "vitest";
import { findFaults } from "./faults.ts";
import { readTranslations } from "./files.ts";
import { findFault } from "./rules.ts";
import { findTables, gapsOf, languages, type TableName } from "./tables.ts";

const tables = await findTables(path.dirname(import.meta.dirname));

test("every translation has what its English text has, in the forms of its language", () => {
  expect(findFaults(tables)).toEqual([]);
});

test("the lights of a micro:bit can show what their block holds for a start", () => {
  const editor = tables.find(({ name }) => name === "editor")!;
  // A language without this translation gives undefined here, which the check below lets pass.
  const greetings = languages.map((language) => [
    language,
    readTranslations(editor, language).get("microbit.hello")?.text,
  ]);
  // The class runs from space to tilde, so one accented letter or a typographic apostrophe is
  // enough to fail. The language stays beside its text so that the failure names it.
  expect(greetings.filter(([, text]) => text && /[^ -~]/.test(text))).toEqual([]);
});

/** How many texts each of the older catalogues has, of those that there were when it was made. */
const sizes: Partial<Record<TableName, { all: number; carried: Record<string, number> }>> = {
  addons: {
    all: 290,
    carried: {
      ...{ de: 264, es: 255, fi: 272, fr: 259, hu: 264, it: 263, ja: 271, ko: 264, nl: 255, pl: 252, pt: 237 },
      // Four that came later stay English with all others of the debugger.
      ...{ ro: 143 - 4, ru: 264, sl: 266, tr: 270, "zh-cn": 282, "zh-tw": 233 },
    },
  },
  "addon-settings": {
    all: 443,
    carried: {
      ...{ de: 402, es: 391, fi: 409, fr: 383, hu: 335, it: 402, ja: 401, ko: 336, nl: 406, pl: 318, pt: 304 },
      ...{ ro: 130, ru: 386, sl: 402, tr: 393, "zh-cn": 403, "zh-tw": 290 },
    },
  },
  packager: {
    all: 205,
    carried: {
      ...{ ca: 160, cs: 98, de: 187, es: 163, fi: 191, fr: 98, hu: 153, it: 185, ja: 191, ko: 191, lt: 151, nb: 177 },
      ...{ nl: 188, pl: 142, pt: 123, "pt-br": 162, ru: 191, sl: 156, sv: 171, tr: 176, uk: 190, "zh-cn": 204 },
      "zh-tw": 126,
    },
  },
};

test("what a language leaves in English is a text, and no more than it should be", () => {
  for (const table of tables) {
    const carried: Record<string, number> = {};
    for (const language of languages) {
      const gaps = gapsOf(language)[table.name];
      if (!gaps) continue;
      // A gap whose id has left the English table would count below as a text left in English, so
      // it has to go from the list first.
      expect(gaps.filter((id) => table.english[id] === undefined)).toEqual([]);
      // The set counts an id listed twice once. For German add-ons, 290 texts less 26 gaps give
      // the 264 above.
      carried[language] = sizes[table.name]!.all - new Set(gaps).size;
    }
    // A table without sizes is compared with an empty record, so no language may list gaps for it.
    expect(carried).toEqual(sizes[table.name]?.carried ?? {});
  }
});

test.each([
  ["blocks", "go to x: %1 y: %2", "x: %1 y: %1", "de", /needs/],
  ["blocks", "go to x: %1 y: %2", "y: %2 x: %1", "de", undefined],
  ["packager", "{a} and {b}", "{b}と", "ja", /needs/],
  ["editor", "the {name}", "l'{name}", "fr", /’/],
  ["addons", "the {name}", "l'{name}", "fr", undefined],
  ["addons", "{n, plural, one {1 day} other {# days}}", "{n, plural, one {1 день} other {# дней}}", "ru", /few, many/],
  [
    ...["addons", "{n, plural, one {1 day} other {# days}}"],
    ...["{n, plural, one {1 день} few {# дня} many {# дней} other {# дня}}", "ru", /several numbers/],
  ],
  ["addons", "{n, plural, one {1 day} other {# days}}", "{n, plural, one {1 Tag} other {# Tage}}", "de", undefined],
  ["addons", "{n, plural, one {1 day} other {# days}}", "{n, plural, other {# 日}}", "ja", undefined],
  ["addons", "log %s", "protokolliere", "de", /%s/],
] as [TableName, string, string, string, RegExp | undefined][])("%s: %s, %s in %s", (...row) => {
  const [table, english, text, language, fault] = row;
  // A RegExp asks for a fault whose message matches it, and undefined asks for none at all.
  if (fault) expect(findFault(table, english, text, language)).toMatch(fault);
  else expect(findFault(table, english, text, language)).toBeUndefined();
});
