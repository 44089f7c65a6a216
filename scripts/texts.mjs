// The texts of all languages. They stand in folders `messages/`, one file for each language.
//
//   npm run texts                              tells how many texts are missing, and which are faulty
//   npm run texts -- missing LANGUAGE [PART]   prints the English texts that a language lacks: all, 400 or 401-800
//   npm run texts -- add FILE ...              takes over the answers, each into its place
//   npm run texts -- tidy                      sorts the files, and drops translations that nothing needs any more
//
// languages/README.md tells translators more.

import path from "node:path";
import { runnerImport } from "vite";

const root = path.dirname(import.meta.dirname);
const { module } = await runnerImport(path.join(root, "languages/texts.ts"), { root, logLevel: "error" });
try {
  module.run(process.argv.slice(2));
} catch (error) {
  console.error(error.message);
  process.exitCode = 1;
}
