import fs from "node:fs";
import path from "node:path";

/** Lets the engine find the built scripts of packaged projects, which lie beside the packager's page. */
export function provideBuiltScripts(): void {
  const folder = path.join(import.meta.dirname, "../../build/pages/pq-packager/scaffolding");
  globalThis.__ASSETS__ = Object.fromEntries(
    fs.readdirSync(folder).map((name) => [`scaffolding/${name}`, fs.readFileSync(path.join(folder, name), "utf8")]),
  );
}
