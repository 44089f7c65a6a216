// The texts of all languages. They stand in folders `messages/`, one file for each language.
//
//   npm run texts                             tells how many texts are missing
//   npm run texts -- missing [LANGUAGE ...]   prints the English texts that a language lacks, as JSON
//   npm run texts -- add FILE                 takes over translations in the same form, each into its place
//   npm run texts -- tidy                     sorts the files, and drops translations that nothing needs any more
//
// Without languages it goes by those that are kept complete.

import fs from "node:fs";
import path from "node:path";
import { runnerImport } from "vite";

const COMPLETE = ["ar", "de", "zh-cn"];

const root = path.dirname(import.meta.dirname);
const load = async (file) => (await runnerImport(path.join(root, file), { root, logLevel: "error" })).module;
const fileOf = (folder, language) => path.join(root, folder, `${language}.json`);

function read(folder, language) {
  const file = fileOf(folder, language);
  const { "~": _last, ...texts } = fs.existsSync(file) ? JSON.parse(fs.readFileSync(file, "utf8")) : {};
  return texts;
}

function write(folder, language, texts) {
  const sorted = Object.entries(texts).sort(([a], [b]) => (a < b ? -1 : 1));
  fs.mkdirSync(path.join(root, folder), { recursive: true });
  // With this line at the end all others end alike, so that Git can put together what two people have added.
  const table = { ...Object.fromEntries(sorted), "~": "" };
  fs.writeFileSync(fileOf(folder, language), `${JSON.stringify(table, null, 2)}\n`);
}

/** Every folder of texts with its English ones, and the languages that it is for if these are not all. */
async function findTables() {
  const ADDONS = "zorbel-gui/src/addons";
  const [editor, records, catalogue, packager] = await Promise.all([
    load("zorbel-gui/src/vite-plugins/english-messages.ts"),
    load(`${ADDONS}/settings/record-texts.ts`),
    load(`${ADDONS}/catalogue.ts`),
    load("packager/locales/names.ts"),
  ]);
  const { messages } = await editor.gatherEnglishMessages(editor.messageFolders(root));
  const entries = fs.readdirSync(path.join(root, ADDONS, "entries")).map((id) => `entries/${id}`);
  const addons = [...entries, "shared"].map((folder) => `${ADDONS}/${folder}/messages`);
  return [
    { folder: "zorbel-gui/src/lib/locales/messages", english: messages },
    { folder: "block-kit/messages" },
    { folder: "src-main/l10n/messages" },
    { folder: "packager/locales/messages", languages: packager.names.map(([code]) => code) },
    { folder: `${ADDONS}/settings/messages`, english: records.recordTexts(catalogue.builtinAddonManifests) },
    ...addons.filter((folder) => fs.existsSync(fileOf(folder, "en"))).map((folder) => ({ folder })),
  ].map((table) => ({ ...table, english: { ...table.english, ...read(table.folder, "en") } }));
}

/** By folder, the English texts that a language lacks. */
function missingIn(language, tables) {
  const parts = tables
    .filter(({ languages }) => languages?.includes(language) ?? true)
    .map(({ folder, english }) => {
      const own = read(folder, language);
      return [folder, Object.fromEntries(Object.entries(english).filter(([id]) => !own[id]))];
    });
  return Object.fromEntries(parts.filter(([, texts]) => Object.keys(texts).length > 0));
}

const [command, ...values] = process.argv.slice(2);
const tables = await findTables();

if (command === undefined) {
  for (const language of COMPLETE) {
    const texts = Object.values(missingIn(language, tables)).flatMap(Object.keys);
    if (texts.length > 0) console.log(`${language}: ${texts.length} texts are missing and show in English`);
  }
} else if (command === "missing") {
  const languages = values.length > 0 ? values : COMPLETE;
  console.log(JSON.stringify(Object.fromEntries(languages.map((each) => [each, missingIn(each, tables)])), null, 2));
} else if (command === "add") {
  for (const [language, parts] of Object.entries(JSON.parse(fs.readFileSync(values[0], "utf8")))) {
    for (const [folder, texts] of Object.entries(parts)) {
      const table = tables.find((each) => each.folder === folder);
      const known = Object.entries(texts).filter(([id]) => table?.english[id]);
      for (const id of Object.keys(texts)) if (!table?.english[id]) console.warn(`There is no text ${id} in ${folder}`);
      if (known.length > 0) write(folder, language, { ...read(folder, language), ...Object.fromEntries(known) });
    }
  }
} else if (command === "tidy") {
  for (const { folder, english } of tables) {
    for (const file of fs.readdirSync(path.join(root, folder)).filter((name) => name.endsWith(".json"))) {
      const language = path.basename(file, ".json");
      write(folder, language, Object.fromEntries(Object.entries(read(folder, language)).filter(([id]) => english[id])));
    }
  }
} else {
  console.error("Commands: missing, add, tidy");
  process.exitCode = 1;
}
