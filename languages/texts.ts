/*
 * Runs the translators' commands: it prints what a language lacks, takes answers back, tidies the
 * files or reports their state. A mark ties the steps together. showMissing prints each English
 * text under its mark, and addFile finds the place again by the same mark, so an answer to an
 * older wording matches nothing. The tables are gathered once when the module loads, but the
 * translations are read afresh from disk whenever they are needed.
 */
import fs from "node:fs";
import path from "node:path";
import { findFaults } from "./faults.ts";
import { markOf, readTranslations, type Translation, writeTranslations } from "./files.ts";
import glossary from "./glossary.json";
import notes from "./notes.json";
import { findFault, pluralCategories } from "./rules.ts";
import { findTables, languages, type Table } from "./tables.ts";

interface Place {
  table: Table;
  id: string;
}

const root = path.dirname(import.meta.dirname);
const tables = await findTables(root);

const placesOf = (language: string): Place[] =>
  tables.flatMap((table) =>
    Object.keys(table.english)
      .filter((id) => table.isFor(language, id))
      .sort()
      .map((id) => ({ table, id })),
  );

/** The texts that a language lacks, and those whose English wording is another one by now. */
function missingIn(language: string): Place[] {
  // Each file is read once here rather than for each text. The table object itself is the key.
  const own = new Map(tables.map((table) => [table, readTranslations(table, language)]));
  return placesOf(language).filter(({ table, id }) => {
    const translation = own.get(table)!.get(id);
    // An empty mark tells nothing about the English wording, so such a translation counts as
    // present until tidy gives it a mark.
    return !translation || (translation.mark !== "" && translation.mark !== markOf(table, id));
  });
}

function checkLanguage(language: string | undefined): asserts language is string {
  if (!languages.includes(language!)) throw new Error(`Name one of these languages: ${languages.join(" ")}`);
}

/** The language's words for the things that the program is about, by the English ones. Some have none that is certain. */
function wordsOf(language: string): Record<string, string> {
  // Both lists are matched by position, so a "-" has to hold the place of a word that is missing.
  // A language without a list gives one empty word, and the filter below drops that as well.
  const { en, [language]: own = "" } = glossary as Record<string, string> & typeof glossary;
  const words = own.split(", ");
  const pairs = en.split(", ").map((word, i) => [word, words[i] ?? "-"] as const);
  return Object.fromEntries(pairs.filter(([, word]) => word && word !== "-"));
}

/** What an id begins with tells the place on the screen: an add-on, a window, a kind of block. */
const placeOf = (id: string): string =>
  /^(?:(?:CATEGORY|CONTROL|DATA|EVENT|LOOKS|MENU|MOTION|OPERATOR|SENSING|SOUND|TEXT)(?=_)|[^/]+(?=\/)|.+(?=\.))/.exec(
    id,
  )?.[0] ?? "";

/** A few thousand texts in all, so translators take them in portions. */
function showMissing(language: string | undefined, part = ""): void {
  checkLanguage(language);
  const missing = missingIn(language);
  // "101-200" shows those 100 texts, and "50" the first fifty. With no part, or one that doesn't
  // fit the pattern, the defaults show everything.
  const [, first = "1", last = missing.length] = /^(?:(\d+)-)?(\d+)$/.exec(part) ?? [];
  const shown = missing.slice(Number(first) - 1, Number(last));
  const groups = new Map<string, string[]>();
  const explained: Record<string, string> = {};
  for (const { table, id } of shown) {
    const group = `${table.name} ${placeOf(id)}`.trim();
    const mark = markOf(table, id);
    // Lines are kept as finished JSON, keyed by mark, so that each text stands on a line of its
    // own in the output.
    groups.set(group, [...(groups.get(group) ?? []), `${JSON.stringify(mark)}: ${JSON.stringify(table.english[id])}`]);
    const noteOf = (key: string) => (notes as Record<string, string>)[key];
    if (noteOf(id)) explained[mark] = noteOf(id)!;
    if (noteOf(group)) explained[group] = noteOf(group)!;
  }
  const about = {
    texts: `${shown.length} of the ${missing.length} that are missing`,
    plurals: pluralCategories(language).join(", "),
    words: wordsOf(language),
    notes: explained,
  };
  const texts = [...groups].map(([group, lines]) => `${JSON.stringify(group)}: {\n${lines.join(",\n")}\n}`);
  console.log(
    `{${JSON.stringify(language)}: {\n"about": ${JSON.stringify(about)},\n"texts": {\n${texts.join(",\n")}\n}}}`,
  );
}

/** All texts below, whatever groups they stand in. */
function* textsIn(value: object): Generator<[mark: string, text: string]> {
  for (const [key, inner] of Object.entries(value)) {
    if (typeof inner === "string") yield [key, inner];
    else if (inner && typeof inner === "object") yield* textsIn(inner);
  }
}

function addFile(file: string): void {
  for (const [language, answer] of Object.entries<{ texts?: object }>(JSON.parse(fs.readFileSync(file, "utf8")))) {
    checkLanguage(language);
    // Only texts that the language should have are in here, so a mark of any other text is refused
    // like an unknown one.
    const places = new Map(placesOf(language).map((place) => [markOf(place.table, place.id), place]));
    const added = new Map<Table, Map<string, Translation>>();
    let refused = 0;
    const refuse = (what: string, reason: string) => {
      refused++;
      console.error(`${language}, ${what}: ${reason}`);
    };
    // The printed form can be filled in and handed back whole: where there is a "texts" part,
    // "about" is not looked at. A plain object of marks and texts does as well.
    for (const [mark, answered] of textsIn(answer.texts ?? answer)) {
      const place = places.get(mark);
      if (!place) {
        refuse(mark, "no text has this mark, or its English wording has changed");
        continue;
      }
      const { table, id } = place;
      const english = table.english[id]!;
      // "=" says that the English text is right in this language. It is stored as that text with
      // isSame set, and skips findFault.
      const isSame = answered === "=";
      const text = isSame ? english : answered;
      const fault =
        text === english && !isSame
          ? 'is the English text. If that is right, answer "="'
          : isSame
            ? undefined
            : findFault(table.name, english, text, language);
      if (fault) {
        refuse(`${mark}, ${table.name} ${id}`, `${fault}\n    ${JSON.stringify(english)}\n    ${JSON.stringify(text)}`);
        continue;
      }
      // A table is read only when its first text is accepted, so files without accepted answers
      // are not rewritten.
      if (!added.has(table)) added.set(table, readTranslations(table, language));
      added.get(table)!.set(id, { text, mark, isSame });
    }
    // Writing comes after the loop, and accepted texts are kept even if others were refused. The
    // count below reads the files again, so it has to follow.
    for (const [table, translations] of added) writeTranslations(table, language, translations);
    const left = missingIn(language).length;
    console.log(`${language}: ${refused} refused, ${left} still missing`);
    // Only the exit code is set, so the languages after this one still get their turn.
    if (refused > 0) process.exitCode = 1;
  }
}

/** Sorts the files, drops what nothing needs any more, and notes the English text where nobody has. */
function tidy(): void {
  for (const table of tables) {
    for (const language of languages) {
      // The check for undefined has to come before isFor, which needs an English text. A mark that
      // is there is kept even if it is outdated, so missingIn goes on listing that text. Without
      // one, the present English wording is taken as the source, and a text equal to it counts as
      // meant.
      const own = [...readTranslations(table, language)]
        .filter(([id]) => table.english[id] !== undefined && table.isFor(language, id))
        .map(([id, translation]): [string, Translation] => {
          if (translation.mark) return [id, translation];
          return [id, { ...translation, mark: markOf(table, id), isSame: translation.text === table.english[id] }];
        });
      // If nothing is left, this removes the file.
      writeTranslations(table, language, new Map(own));
    }
  }
}

function showState(): void {
  // A language without a single translation is not listed as incomplete.
  const begun = languages.filter((language) => tables.some((table) => readTranslations(table, language).size > 0));
  const counts = begun.map((language) => [language, missingIn(language).length] as const);
  const open = counts.filter(([, count]) => count > 0).map(([language, count]) => `${language} ${count}`);
  if (open.length > 0) console.log(`These texts are missing and show in English: ${open.join(", ")}`);
  const faults = findFaults(tables);
  for (const fault of faults) console.error(fault);
  // Faults make the command fail, while missing texts are only reported.
  if (faults.length > 0) process.exitCode = 1;
}

export function run([command, ...values]: string[]): void {
  if (command === undefined) showState();
  else if (command === "missing") showMissing(values[0], values[1]);
  else if (command === "add") values.forEach(addFile);
  else if (command === "tidy") tidy();
  else throw new Error("Commands: missing, add, tidy");
}
