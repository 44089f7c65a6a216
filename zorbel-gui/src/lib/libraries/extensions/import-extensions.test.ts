/*
 * Checks which address reaches the loader for each kind of library item. Every case runs the whole
 * path, from `normalizeItem` through `toImportQueueEntry` to `importExtension`, with a stubbed
 * fetch in place of the network. The outcome is either the loader's argument or the message of the
 * error.
 */
import "#distribution/testing/addresses.ts";
import { createIntl } from "react-intl";
import { expect, it, vi } from "vitest";
import { importExtension, toImportQueueEntry } from "./import-extensions.ts";
import type { ExtensionLibraryItem } from "./index.ts";
import { normalizeItem } from "./listing.ts";

const intl = createIntl({ locale: "en", onError() {} });
/**
 * An address that is not a key here is answered with an empty 404, which is how Vantle's extension
 * 8 comes to fail.
 */
const answers: Record<string, string> = {
  "https://api.vantle.example/extensions/7": JSON.stringify({
    body: { versions: [{ assetUri: "https://v.test/7.js" }] },
  }),
  "own.js": "a b",
};
vi.stubGlobal(
  "fetch",
  async (address: string) => new Response(answers[address] ?? "", { status: answers[address] ? 200 : 404 }),
);

it.each<[string, Partial<ExtensionLibraryItem>, string]>([
  ["a built-in one by its id", { extensionId: "pen" }, "pen"],
  ["one of a gallery from its address", { extensionURL: "https://g.test/x.js" }, "https://g.test/x.js"],
  [
    "one of Vantle from the address that is asked for",
    { extensionId: "vantle_7", vantleId: "7" },
    "https://v.test/7.js",
  ],
  ["one of the editor's own files as text", { extensionURL: "own.js" }, "data:application/javascript,a%20b"],
  ["one that Vantle does not know as a failure", { extensionId: "vantle_8", vantleId: "8" }, "8 has no address."],
])("imports %s", async (_name, more, outcome) => {
  const item = normalizeItem({ name: "X", description: "", extensionId: "x", ...more }, intl, "en");
  const loadExtensionURL = vi.fn(async () => {});
  const entry = await toImportQueueEntry(item);
  const error = await importExtension(entry, "normal", { loadExtensionURL }).catch(({ message }) => message);
  // A successful import resolves to undefined, so `??` goes on to the first argument of the first
  // loader call.
  expect(error ?? (loadExtensionURL.mock.calls as unknown[][])[0]![0]).toBe(outcome);
});
