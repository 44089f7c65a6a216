// The editor's translations, in zorbel-gui/src/lib/locales/messages/.
//
//   node zorbel-gui/src/vite-plugins/texts.mjs missing [LANGUAGE...]   prints the English texts that a language lacks, as JSON
//   node zorbel-gui/src/vite-plugins/texts.mjs add FILE                takes over translations: {"de": {"gui.some.id": "..."}}
//   node zorbel-gui/src/vite-plugins/texts.mjs tidy                    drops texts that no component uses any more
//
// Without languages `missing` takes those that are kept complete.

import fs from "node:fs";
import path from "node:path";
import { runnerImport } from "vite";

const folder = import.meta.dirname;
const tables = path.join(folder, "../lib/locales/messages");
const { module } = await runnerImport(path.join(folder, "english-messages.ts"));
const { messages: english } = await module.gatherEnglishMessages(
  module.messageFolders(path.resolve(folder, "../../..")),
);

const fileOf = (locale) => path.join(tables, `${locale}.json`);
const read = (locale) => (fs.existsSync(fileOf(locale)) ? JSON.parse(fs.readFileSync(fileOf(locale), "utf8")) : {});
const write = (locale, texts) => {
  const sorted = Object.fromEntries(Object.entries(texts).sort(([a], [b]) => (a < b ? -1 : 1)));
  // Written in one go, since several people may add texts at the same time.
  const fresh = `${fileOf(locale)}.${process.pid}`;
  fs.writeFileSync(fresh, `${JSON.stringify(sorted, null, 2)}\n`);
  fs.renameSync(fresh, fileOf(locale));
};

const [command, ...values] = process.argv.slice(2);
if (command === "missing") {
  const locales = values.length > 0 ? values : module.COMPLETE_LANGUAGES;
  const missing = locales.map((locale) => {
    const known = read(locale);
    return [locale, Object.fromEntries(Object.entries(english).filter(([id]) => !Object.hasOwn(known, id)))];
  });
  console.log(JSON.stringify(Object.fromEntries(missing), null, 2));
} else if (command === "add") {
  for (const [locale, texts] of Object.entries(JSON.parse(fs.readFileSync(values[0], "utf8")))) {
    for (const id of Object.keys(texts))
      if (!Object.hasOwn(english, id)) console.warn(`No component has the text ${id}`);
    write(locale, { ...read(locale), ...texts });
  }
} else if (command === "tidy") {
  for (const file of fs.readdirSync(tables)) {
    const locale = path.basename(file, ".json");
    write(locale, Object.fromEntries(Object.entries(read(locale)).filter(([id]) => Object.hasOwn(english, id))));
  }
} else {
  console.error("Commands: missing, add, tidy");
  process.exitCode = 1;
}
