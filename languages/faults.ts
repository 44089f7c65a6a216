import fs from "node:fs";
import path from "node:path";
import { fileOf, LAST_LINE, readTranslations } from "./files.ts";
import { findFault } from "./rules.ts";
import { gapsOf, languages, type Table } from "./tables.ts";

/** What is wrong with the translations that there are, each with its language and id. */
export function findFaults(tables: readonly Table[]): string[] {
  return tables.flatMap((table) =>
    fs
      .readdirSync(table.folder)
      .filter((name) => name.endsWith(".json") && name !== "en.json")
      .flatMap((name) => findFaultsIn(table, path.basename(name, ".json"))),
  );
}

function findFaultsIn(table: Table, language: string): string[] {
  if (!languages.includes(language)) return [`${language}, ${table.name}: the menu has no such language`];
  const faults: string[] = [];
  const report = (id: string, fault: string) => faults.push(`${language}, ${table.name} ${id}: ${fault}`);

  const content = fs.readFileSync(fileOf(table, language), "utf8");
  if (!content.endsWith(LAST_LINE)) report("", `the file has lost its last line, which is ${LAST_LINE.trim()}`);
  // Two people may have translated the same text, and both lines are there.
  const ids = new Set<string>();
  for (const [, id] of content.matchAll(/^ {2}"([^"#]+)/gm)) {
    if (ids.has(id!)) report(id!, "two texts, of which one has to go");
    ids.add(id!);
  }

  const gaps = gapsOf(language)[table.name];
  for (const [id, { text, mark, isSame }] of readTranslations(table, language)) {
    const english = table.english[id];
    // One that nothing uses any more is no fault.
    if (english === undefined) continue;
    if (gaps?.includes(id)) report(id, "this language leaves it in English");
    if (text === english && mark && !isSame) report(id, "is the English text, and nobody has said that it should be");
    const fault = isSame ? undefined : findFault(table.name, english, text, language);
    if (fault) report(id, `${fault}: ${JSON.stringify(text)}`);
  }
  return faults;
}
