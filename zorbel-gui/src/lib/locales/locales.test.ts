// @vitest-environment fresh-jsdom
import { readdirSync, readFileSync } from "node:fs";
import path from "node:path";
import { createIntl, createIntlCache } from "react-intl";
import { beforeEach, describe, expect, it } from "vitest";
import { findTextFaults } from "#testing/translations.ts";
import { findMessages, gatherEnglishMessages, messageFolders } from "../../vite-plugins/english-messages.ts";
import { formattingLocale } from "./locale-names.ts";
import { mergeGuiTranslations } from "./messages.ts";
import { findStartLocale } from "./start-locale.ts";

describe("the start language", () => {
  beforeEach(() => localStorage.clear());

  it.each([
    ["de", "?locale=fr", "en", "fr"],
    ["de", "?lang=fr", "en", "de"],
    [null, "", "pt-BR", "pt-br"],
    [null, "", "de-AT", "de"],
    [null, "?locale=FR", "de", "fr"],
    [null, "?locale=&lang=es", "de", "es"],
    ["klingon", "", "xx", "en"],
    [null, "", "ja-Hira", "ja"],
    [null, "?locale=ja-Hira", "de", "ja-Hira"],
  ])("stored %s, address %j, system %s: %s", (stored, query, system, expected) => {
    if (stored) localStorage.setItem("pq:language", stored);
    expect(findStartLocale(query, system)).toBe(expected);
  });
});

it("Latin American Spanish takes the additions' texts from Spanish", () => {
  const spanish = { "gui.a": "es", "pq.a": "es" };
  expect(mergeGuiTranslations({ "gui.a": "en", "pq.b": "en" }, { "gui.a": "419", "pq.a": "419" }, spanish)).toEqual({
    "gui.a": "419",
    "pq.a": "es",
    "pq.b": "en",
  });
});

describe("texts", () => {
  it("are found wherever a component gives an id and a wording", () => {
    const source = `
      const messages = defineMessages({ a: { id: "a", defaultMessage: "A" + " b", description: "x" } });
      const b = <FormattedMessage id="b" defaultMessage={"B"} values={{ c: <F id="c" defaultMessage="C" /> }} />;`;
    expect(findMessages(source, "x.tsx")).toEqual({ a: "A b", b: "B", c: "C" });
  });

  it("have one wording each, and translations with the same values", async () => {
    const { messages: english, conflicts } = await gatherEnglishMessages(messageFolders(process.cwd()));
    expect(conflicts).toEqual([]);

    const folder = path.join(import.meta.dirname, "messages");
    const problems = findTextFaults(folder, english);
    for (const file of readdirSync(folder)) {
      const texts: Record<string, string> = JSON.parse(readFileSync(path.join(folder, file), "utf8"));
      const locale = formattingLocale(path.basename(file, ".json"));
      const onError = (error: Error) => problems.push(`${file}: ${error.message}`);
      const intl = createIntl({ locale, messages: texts, onError }, createIntlCache());
      for (const [id, text] of Object.entries(texts)) {
        const values = Array.from(text.matchAll(/\{(\w+)/g), ([, name]) => [name, 3]);
        if (/[{<']/.test(text)) intl.formatMessage({ id }, Object.fromEntries(values));
      }
    }
    expect(problems).toEqual([]);
  });
});
