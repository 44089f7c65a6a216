import fs from "node:fs";
import path from "node:path";

/** Ends each file, so that all texts above it end alike and Git can put those of two people together. */
const LAST_LINE = '  "~": ""\n}\n';

/**
 * What is wrong with the texts of a folder. One that is missing is no fault, since it shows in English, nor is one that
 * nothing uses any more.
 */
export function findTextFaults(folder: string, english: Readonly<Record<string, string>>): string[] {
  const faults: string[] = [];
  for (const file of fs.readdirSync(folder).filter((name) => name.endsWith(".json"))) {
    const content = fs.readFileSync(path.join(folder, file), "utf8");
    if (!content.endsWith(LAST_LINE)) faults.push(`${file} has lost its last line, which is ${LAST_LINE.trim()}`);
    for (const [id, text] of Object.entries<string>(JSON.parse(content))) {
      if (english[id] && valuesIn(text) !== valuesIn(english[id])) {
        faults.push(`${file}, ${id}: other values than in English: ${text}`);
      }
    }
    // Two people may have translated the same text, and both lines are there.
    const ids = [...new Set(content.split("\n"))].flatMap((line) => /^ {2}"(.*?)": /.exec(line)?.[1] ?? []);
    const twice = ids.filter((id, i) => ids.indexOf(id) !== i);
    for (const id of twice) faults.push(`${file}, ${id}: two texts, of which one has to go`);
  }
  return faults;
}

/** The places for values: `{name}`, `{count, plural, one {...} other {...}}`, `%1`. */
function valuesIn(text: string): string {
  const names = new Set<string>();
  let depth = 0;
  for (const [brace, name] of text.matchAll(/\{\s*(\w*)|\}/g)) {
    // Every second level holds the wordings of a plural.
    if (brace !== "}" && depth % 2 === 0) names.add(name!);
    depth += brace === "}" ? -1 : 1;
  }
  return [...names, ...(text.match(/%\d/g) ?? [])].sort().join(" ");
}
