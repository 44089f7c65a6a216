/*
 * Compiles the style modules below the listed folders and checks that the names in the two tables
 * are still defined there.
 */
import { readdirSync, readFileSync } from "node:fs";
import path from "node:path";
import { expect, it } from "vitest";
import { compileStyleModule } from "../vite-plugins/style-modules.ts";
import { paintSurfaceNames, surfaceNames } from "./surface-names.ts";

it.each([
  { names: surfaceNames, folders: ["zorbel-gui/src", "widgets"] },
  { names: paintSurfaceNames, folders: ["paint-editor/src"] },
])("style modules keep the names that add-ons look for, in $folders", ({ names: wanted, folders }) => {
  const defined = new Map<string, Set<string>>();
  for (const folder of folders) {
    const source = path.join(import.meta.dirname, "../../..", folder);
    for (const entry of readdirSync(source, { recursive: true }) as string[]) {
      if (!entry.endsWith(".module.css")) continue;
      const stem = path.basename(entry, ".module.css");
      const { names } = compileStyleModule(readFileSync(path.join(source, entry), "utf8"), entry);
      // Modules with the same file name add up across folders, so a name is present as soon as one
      // of them defines it.
      defined.set(stem, new Set([...(defined.get(stem) ?? []), ...names.keys()]));
    }
  }
  // A stem without a module in these folders is passed over. A missing name is reported as stem,
  // underscore, name.
  const missing = Object.entries(wanted).flatMap(([stem, names]) =>
    defined.has(stem) ? names.filter((name) => !defined.get(stem)!.has(name)).map((name) => `${stem}_${name}`) : [],
  );
  expect(missing).toEqual([]);
});
