// Translations stand in files as `"id#mark": "text"`, where the mark tells which English text they were made from, see
// languages/README.md. The program knows them by their ids alone.

import fs from "node:fs";
import path from "node:path";

export const withoutMarks = (json) => json.replace(/^(\s*"[^"#]+)#[^"]*": /gm, '$1": ');

/** For pages. */
export const translatedTexts = () => ({
  name: "translated-texts",
  enforce: "pre",
  transform: {
    filter: { id: /\/messages\/[\w-]+\.json$/ },
    handler: (code) => ({ code: withoutMarks(code), map: null }),
  },
});

/** For programs that read the files as they are. */
export function copyTranslatedTexts(from, to) {
  fs.mkdirSync(to, { recursive: true });
  for (const name of fs.readdirSync(from).filter((name) => name.endsWith(".json"))) {
    fs.writeFileSync(path.join(to, name), withoutMarks(fs.readFileSync(path.join(from, name), "utf8")));
  }
}
