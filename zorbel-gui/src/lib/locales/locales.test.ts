// @vitest-environment fresh-jsdom
import { beforeEach, describe, expect, it } from "vitest";
import { findMessages, gatherEnglishMessages, messageFolders } from "../../vite-plugins/english-messages.ts";
import { formattingLocale, supportedLocales } from "./locale-names.ts";
import { mergeGuiTranslations } from "./messages.ts";
import { findStartLocale } from "./start-locale.ts";

// Chinese of Taiwan must keep its own characters and spacing instead of falling to its parent
// "zh", while "ab" is written as Russian, its parent.
it("writes times as people of the place do", () => {
  const ago = (locale: string) => new Intl.RelativeTimeFormat(formattingLocale(locale)).format(-3, "minute");
  expect(["zh-cn", "zh-tw", "ab"].map(ago)).toEqual(["3分钟前", "3 分鐘前", "3 минуты назад"]);
});

describe("the start language", () => {
  // A language stored by one row would otherwise win over the system's in later rows that store
  // none.
  beforeEach(() => localStorage.clear());

  // An exact locale in the address beats the stored choice, but lang does not: with "de" stored,
  // "?locale=fr" gives "fr" and "?lang=fr" gives "de". "FR" is no exact key and counts once
  // lowered, after the stored choice. The system's "ja-Hira" is lowered too, matches no key and
  // ends at "ja".
  it.each([
    ["de", "?locale=fr", "en", "fr"],
    ["de", "?lang=fr", "en", "de"],
    [null, "", "pt-BR", "pt-br"],
    [null, "", "de-AT", "de"],
    [null, "?locale=FR", "de", "fr"],
    [null, "?locale=&lang=es", "de", "es"],
    ["klingon", "", "xx", "en"],
    [null, "", "ja-Hira", "ja"],
    [null, "", "de-CH", "de"],
    [null, "", "es-MX", "es-419"],
    [null, "", "es-ES", "es"],
    [null, "", "no", "nb"],
    [null, "", "nn-NO", "nn"],
    [null, "", "iw-IL", "he"],
    [null, "", "tl-PH", "fil"],
    [null, "", "zh-TW", "zh-tw"],
    [null, "", "zh-Hant-HK", "zh-tw"],
    [null, "", "zh-Hans-SG", "zh-cn"],
    [null, "?locale=ja-Hira", "de", "ja-Hira"],
  ])("stored %s, address %j, system %s: %s", (stored, query, system, expected) => {
    if (stored) localStorage.setItem("pq:language", stored);
    expect(findStartLocale(query, system, Object.keys(supportedLocales))).toBe(expected);
  });

  it("is English where the system's has no texts yet", () => {
    expect(findStartLocale("", "fa-IR", ["en", "de"])).toBe("en");
    // "es-MX" first looks for "es-419", which is not offered here, and then for the part before
    // the hyphen.
    expect(findStartLocale("", "es-MX", ["en", "es"])).toBe("es");
  });
});

// Spanish replaces just the ids that begin with "pq.", so "gui.a" keeps its own text.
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
    // Covers a joined string, a wording in braces and a component nested in another's values.
    const source = `
      const messages = defineMessages({ a: { id: "a", defaultMessage: "A" + " b", description: "x" } });
      const b = <FormattedMessage id="b" defaultMessage={"B"} values={{ c: <F id="c" defaultMessage="C" /> }} />;`;
    expect(findMessages(source, "x.tsx")).toEqual({ a: "A b", b: "B", c: "C" });
  });

  it("have one wording each", async () => {
    // Gathers the real sources from the working directory, so the result depends on where the
    // tests are started.
    const { conflicts } = await gatherEnglishMessages(messageFolders(process.cwd()));
    expect(conflicts).toEqual([]);
  });
});
