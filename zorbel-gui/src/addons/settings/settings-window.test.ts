// @vitest-environment fresh-jsdom
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { buildId } from "../build-id.ts";
import { builtinAddonManifests } from "../catalogue.ts";
import type { AddonManifest } from "../manifest.ts";
import { AddonSettingsStore } from "../settings-store.ts";
import { announceChanges } from "./announce-changes.ts";
import { detectLocale } from "./page-locale.ts";
import { AddonSearch, addonSearchItems, tokenizeSearchText } from "./search.ts";
import { fitNumber } from "./setting-control.tsx";

beforeEach(() => localStorage.clear());

// The stored language goes first, then the address, then the system, and English is last. `lang`
// counts only where `locale` is empty: with `locale=xx` the `fr` beside it is passed over and the
// system's `de` wins. A region falls back to its bare language, "pt-br" to "pt", but "zh-HK" does
// not become "zh-cn".
it.each([
  ["de", "?locale=fr", "en", "de"],
  ["pt-br", "", "pt-BR", "pt"],
  ["ca", "?locale=xx&lang=fr", "de", "de"],
  [null, "?locale=&lang=FR", "de", "fr"],
  ["en", "", "de", "en"],
  [null, "?locale=ja-Hira", "ja", "ja-Hira"],
  [null, "", "zh-HK", "en"],
])("chosen %s, address %j, system %s: %s", (stored, query, system, expected) => {
  if (stored) localStorage.setItem("pq:language", stored);
  expect(detectLocale(["de", "fr", "ja", "ja-Hira", "pt", "zh-cn", "en"], query, system)).toBe(expected);
});

describe("the search", () => {
  const lamp: AddonManifest = {
    name: "Café lamp",
    description: "Glows at night (softly)",
    tags: [],
    settings: [{ id: "watts", name: "Power in watts", type: "integer", default: 1 }],
    presets: [{ id: "dim", name: "Dim", values: {} }],
  };
  const star: AddonManifest = { name: "Night star", description: "A lamp in the sky", tags: [] };
  // The lamp is entry 0 and the star entry 1; the expected lists below hold these positions, best
  // first.
  const index = new AddonSearch([addonSearchItems("desk-lamp", lamp), addonSearchItems("star", star)]);

  it("reads words without accents and marks", () => {
    // Guillemets are not among the marks that are removed, so they stay on the word. The wide
    // space at the end goes with `trim`.
    expect(tokenizeSearchText(" «É»-(a/b),  C'd.\u3000")).toEqual(["«e»", "a", "b", "c", "d"]);
  });

  // "night" begins a word in both: the star's name gives 1 × 1.5 = 1.5, the lamp's description 0.5
  // × 1.5 = 0.75, so the star leads. "lamp attic" finds nothing, as one word is missing
  // everywhere.
  it.each([
    ["lamp", [0, 1]],
    ["night", [1, 0]],
    ["cafe LAMP", [0]],
    ["watts", [0]],
    ["attic", []],
    ["lamp attic", []],
    ["desk-lamp", [0]],
    ["oftly", [0]],
    [" - ", []],
  ])("%j finds %j", (query, expected) => {
    expect(index.search(query).map((hit) => hit.index)).toEqual(expected);
  });

  it("finds an addon by words of the window's language, and by its own", async () => {
    localStorage.setItem("pq:language", "de");
    // The window's language is settled while `texts.ts` loads. It has to be stored first, and the
    // modules loaded afresh, for the German texts to be used.
    vi.resetModules();
    const german = await import("./search.ts");
    const addons = Object.entries(builtinAddonManifests);
    const all = new german.AddonSearch(addons.map(([id, manifest]) => german.addonSearchItems(id, manifest)));
    const found = (query: string) => all.search(query).map((hit) => addons[hit.index]![0]);
    expect(found("Zwiebelhäute")).toEqual(["onion-skinning"]);
    expect(found("onion skinning")).toEqual(["onion-skinning"]);
    expect(found("Deckkraft")).toEqual(["onion-skinning"]);
  });

  it("counts the start of a word more", () => {
    // A name weighs 1 and a setting's name 0.25; only the first of the two queries begins a word
    // and gets the factor 1.5.
    expect(index.search("cafe")[0]!.score).toBe(1.5);
    expect(index.search("atts")[0]!.score).toBe(0.25);
  });
});

// The -5 ends at 0 although the setting's `min` is 1, so a `positive_integer` has a lower bound of
// its own. The step of 0.1 does not keep integers from being rounded.
it.each([
  ["integer", 15, 10],
  ["integer", 2.5, 3],
  ["integer", 0, 1],
  ["positive_integer", -5, 0],
  ["number", 2.5, 2.5],
] as const)("an %s from 1 to 10 makes %d to %d", (type, typed, expected) => {
  expect(fitNumber(typed, { id: "n", name: "n", type, default: 1, min: 1, max: 10, step: 0.1 })).toBe(expected);
});

describe("changes", () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());
  // Only this setting is `dynamic`; a change of the other one needs a reload.
  const glow = { id: "glow", name: "Glow", type: "boolean", default: false, dynamic: true } as const;
  const watts = { id: "watts", name: "Watts", type: "integer", default: 1 } as const;

  // A new store for each test, with a bare `postMessage` in place of a channel, so that no changes
  // carry over.
  function follow() {
    const store = new AddonSettingsStore({ lamp: { name: "", description: "", tags: [], settings: [glow, watts] } });
    const postMessage = vi.fn();
    announceChanges(store, { postMessage });
    return { store, postMessage };
  }

  it("are told together, and without those that need a reload", () => {
    const { store, postMessage } = follow();
    store.setAddonEnabled("lamp", true);
    vi.advanceTimersByTime(60);
    store.setAddonSetting("lamp", "glow", true);
    store.setAddonSetting("lamp", "watts", 5);
    // 159 ms after the first change there is still no message: each change starts the wait of 100
    // ms anew.
    vi.advanceTimersByTime(99);
    expect(postMessage).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    // `watts` is left out, while the add-on's other state is sent whole and not only what changed
    // last.
    expect(postMessage.mock.calls).toEqual([[{ version: buildId, store: { lamp: { enabled: true, glow: true } } }]]);
  });

  it("are told when the window closes", () => {
    const { store, postMessage } = follow();
    store.setAddonEnabled("lamp", true);
    window.dispatchEvent(new Event("pagehide"));
    // Runs the wait that was still open, to show that the message sent at `pagehide` is not
    // followed by a second.
    vi.runAllTimers();
    expect(postMessage).toHaveBeenCalledTimes(1);
  });
});
