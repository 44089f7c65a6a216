/*
 * Collects the selectors of the style sheets below the listed folders and fails with those that
 * put a universal part after `~`.
 */
import fs from "node:fs";
import path from "node:path";
import { expect, test } from "vitest";

const root = path.join(import.meta.dirname, "../../..");
const folders = ["zorbel-gui/src", "widgets", "block-kit", "paint-editor", "packager", "src-renderer"];

test("no style looks through the neighbours of every element, which makes long lists slow", () => {
  const found = folders.flatMap((folder) =>
    fs
      .readdirSync(path.join(root, folder), { recursive: true, encoding: "utf8" })
      .filter((file) => file.endsWith(".css") && !file.includes("node_modules"))
      .flatMap((file) => {
        // Comments go first, or a brace or "~ *" inside one would be taken for part of a selector.
        const text = fs.readFileSync(path.join(root, folder, file), "utf8").replace(/\/\*[\s\S]*?\*\//g, "");
        const selectors = (text.match(/[^{}]+(?=\{)/g) ?? []).map((selector) => selector.trim());
        // A first part that names the parent keeps the search there.
        const isWide = (selector: string) =>
          /~\s*\*/.test(selector.replace(/:where\([^()]* > \*\):where\([^()]*\)/g, ""));
        return selectors.filter(isWide).map((selector) => `${file}: ${selector}`);
      }),
  );
  // Comparing with an empty list makes a failure print the file and selector of each hit.
  expect(found).toEqual([]);
});
