/*
 * Searches the source text of the actions and operations for thrown messages and fails for those
 * that inLanguage gives back unchanged.
 */
import fs from "node:fs";
import path from "node:path";
import { expect, it } from "vitest";
import { inLanguage } from "./git-texts.ts";

/** Nobody sees these: the window offers nothing that ends in them. */
const unseen = [
  "Repository not initialized",
  "These folders were written in another way",
  "The project is missing from its history",
];

it("knows every problem that actions and operations tell of, so that each language has it", () => {
  const operations = path.join(import.meta.dirname, "../operations");
  const files = fs.readdirSync(operations).filter((name) => !name.includes(".test."));
  const sources = [path.join(import.meta.dirname, "actions.ts"), ...files.map((name) => path.join(operations, name))];
  // The back reference makes the closing quote match the opening one. Each inserted expression
  // becomes "x", so `Pull failed: ${reason}` is tried as "Pull failed: x".
  const told = sources.flatMap((file) =>
    [...fs.readFileSync(file, "utf8").matchAll(/new Error\((["`])([A-Z].+?)\1\)/g)].map(([, , text]) =>
      text!.replace(/\$\{[^}]*\}/g, "x"),
    ),
  );
  // Answers any message id, so a recognized text comes back as something else.
  const messages = new Proxy({}, { get: () => "translated" });
  // Without this, a search that found nothing would pass.
  expect(told.length).toBeGreaterThan(20);
  expect(told.filter((text) => inLanguage(text, messages) === text && !unseen.includes(text))).toEqual([]);
});
