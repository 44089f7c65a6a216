// @vitest-environment fresh-jsdom
import { beforeEach, describe, expect, it, vi } from "vitest";
import { AddonHooks } from "../addon-hooks.ts";
import { darkRules, highContrastRules } from "./extension-colours.ts";
import { applyGuiColors } from "./gui-helpers.ts";
import { BLOCKS_MAP, Theme } from "./theme.ts";

describe("theme colours", () => {
  // With kelvrix on dark, "motion-primary" comes from the accent and the workspace from the dark
  // code area, while the motion blocks keep the colour of their set.
  it("come from the first source that has them", () => {
    const kelvrixDark = new Theme("kelvrix", "dark", "three");
    expect(kelvrixDark.getGuiColors()).toMatchObject({
      "motion-primary": "#00BAAD",
      "menu-bar-background": "#333333",
      "ui-white-dim": "hsla(0, 100%, 100%, 0.75)",
    });
    expect(kelvrixDark.getBlockColors()).toMatchObject({
      workspace: "#1e1e1e",
      checkboxActiveBackground: "#00BAAD",
      motion: { primary: "#4C97FF" },
    });
    const blue = new Theme("blue", "light", "three");
    // The accent's own table has no "motion-primary", and its block colours are empty, so both
    // expectations here show values from other sources.
    expect(blue.getGuiColors()["motion-primary"]).toBe("hsla(215, 100%, 65%, 1)");
    expect(blue.getBlockColors().checkboxActiveBackground).toBe("#4C97FF");
  });

  it("follow a block set that is replaced later", () => {
    const custom = new Theme("red", "light", "custom");
    const before = BLOCKS_MAP.custom;
    // The entry is replaced, not edited, because its palette object is shared with the set
    // "three". The theme was made before this and must still see the new text colour.
    BLOCKS_MAP.custom = { ...before, colors: { ...before.colors, text: "#123456" } };
    expect(custom.getBlockColors().text).toBe("#123456");
    // The custom set does not apply to the stage, so monitors keep the default text colour.
    expect(custom.getStageBlockColors().text).toBe("#FFFFFF");
    // The map is shared by the whole module, so later tests would otherwise see the changed entry.
    BLOCKS_MAP.custom = before;
  });

  // Pure red has saturation and value 100. The quaternary rule lowers saturation to 40, so the
  // other channels are 255 * 0.6 = 153, or 99 in hexadecimal. The dark primary rule lowers value
  // to 30, and 76.5 is cut to 76, or 4c.
  it.each([
    [highContrastRules.primary, "#ff0000", "#ff7f7f"],
    [highContrastRules.tertiary, "#ff0000", "#cc0000"],
    [highContrastRules.quaternary, "#ff0000", "#ff9999"],
    [highContrastRules.primary, "#808080", "#cccccc"],
    [darkRules.primary, "#ff0000", "#4c0000"],
    [darkRules.primary, "#ffffff", "#4c4c4c"],
    [darkRules.primary, "#011011", "#033033"],
  ])("of extensions are derived: %o of %s", (rule, colour, expected) => {
    expect(rule(colour)).toBe(expected);
  });
});

describe("theme choices", () => {
  it("fall back to the default of their kind", () => {
    expect(new Theme("green", "light", "three")).toMatchObject({ accent: "kelvrix", gui: "light" });
    expect(new Theme()).toMatchObject({ accent: "kelvrix", gui: "dark", blocks: "three" });
    expect(new Theme("red").set("accent", "green").accent).toBe("kelvrix");
    // The cast gets a wrong name past the type check, so that the check at run time is reached.
    expect(() => Theme.light.set("colour" as "accent", "red")).toThrow("Unknown theme property: colour");
  });
});

describe("the stored theme", () => {
  const choices = ({ accent, gui, blocks }: Theme) => [accent, gui, blocks].join(" ");

  /** The module asks the system once, so each case loads it anew. */
  async function withSystem(system: string) {
    // Forgetting the loaded modules makes the imports below run them again. The stub must be in
    // place before that, as the media queries are made while detect.ts loads.
    vi.resetModules();
    // A "light" system finds no entry in the table, so neither query matches.
    vi.stubGlobal("matchMedia", (query: string) => ({
      matches: query === { dark: "(prefers-color-scheme: dark)", contrast: "(prefers-contrast: more)" }[system],
    }));
    // `Theme` is handed out from the same fresh load, so that tests use the class that detect.ts
    // itself works with.
    return { ...(await import("./detect.ts")), ...(await import("./theme.ts")) };
  }

  beforeEach(() => localStorage.clear());

  // A bare "dark" stands for the whole dark theme, so the contrast system's blocks do not show
  // through. An empty accent counts as no choice. The text "null" is valid JSON, but taking fields
  // from null throws, which leads back to the system's theme.
  it.each([
    ["dark", null, "kelvrix dark three"],
    ["contrast", "dark", "kelvrix dark three"],
    ["contrast", '{"accent":"red"}', "red dark high-contrast"],
    ["light", '{"accent":""}', "kelvrix light three"],
    ["light", '{"accent":"green","gui":"dark"}', "kelvrix dark three"],
    ["dark", "no JSON", "kelvrix dark three"],
    ["light", "null", "kelvrix light three"],
  ])("is laid over a %s system: %s", async (system, stored, expected) => {
    if (stored !== null) localStorage.setItem("pq:theme", stored);
    const { detectTheme } = await withSystem(system);
    expect(choices(detectTheme())).toBe(expected);
  });

  // The contrast system stands for a dark interface with high-contrast blocks, so a light theme
  // with "three" differs in both and stores both.
  it.each([
    ["dark", "kelvrix dark three", null],
    ["light", "kelvrix dark three", '{"gui":"dark"}'],
    ["light", "red light custom", '{"accent":"red"}'],
    ["contrast", "kelvrix light three", '{"gui":"light","blocks":"three"}'],
  ])("holds what differs from a %s system: %s", async (system, theme, expected) => {
    // An old entry shows that a theme equal to the system's removes what was stored. It is no JSON
    // either, so the custom row finds no earlier block choice to keep.
    localStorage.setItem("pq:theme", "earlier");
    const { persistTheme, Theme } = await withSystem(system);
    persistTheme(new Theme(...theme.split(" ")));
    expect(localStorage.getItem("pq:theme")).toBe(expected);
  });

  it("keeps the block colours that those of the add-on cover", async () => {
    localStorage.setItem("pq:theme", '{"blocks":"high-contrast"}');
    const { persistTheme, Theme } = await withSystem("light");
    // The custom blocks are not stored. The earlier choice is read back from the old entry before
    // that is overwritten, and so it survives next to the new accent.
    persistTheme(new Theme("red", "light", "custom"));
    expect(localStorage.getItem("pq:theme")).toBe('{"accent":"red","blocks":"high-contrast"}');
  });
});

describe("applying a theme", () => {
  it("writes it into the page and then recolours icons", () => {
    let colourAtCallback: string | undefined;
    const page = globalThis as { Recolor?: { primary: string } };
    // The callback notes the colour at the moment it runs, which shows that `Recolor` was set
    // before it.
    AddonHooks.recolorCallbacks.push(() => {
      colourAtCallback = page.Recolor?.primary;
    });
    // Applying two themes in a row shows that the second overwrites the first and adds no second
    // element for the window's colour.
    applyGuiColors(Theme.dark);
    applyGuiColors(new Theme("red", "light", "three"));
    const { style } = document.documentElement;
    expect(style.getPropertyValue("--looks-secondary")).toBe("#ff4c4c");
    // The default stays at the light theme's kelvrix colour although red is applied.
    expect(style.getPropertyValue("--looks-secondary-default")).toBe("#00BAAD");
    expect(style.getPropertyValue("--editorTheme3-event-field-background")).toBe("#CC9900");
    const themeColours = document.querySelectorAll<HTMLMetaElement>('meta[name="theme-color"]');
    expect([...themeColours].map(({ content }) => content)).toEqual(["#ff4c4c"]);
    expect(colourAtCallback).toBe("#ff4c4c");
  });

  it.each([
    ["light", "high-contrast", "#3373CC"],
    ["dark", "dark", "#4C97FF"],
  ] as const)("lists on the %s interface name %s blocks in a colour that can be read there", (gui, blocks, colour) => {
    // Both pairs are those where the fill would be hard to read, so the tertiary shade is
    // expected: #3373CC instead of #80B5FF for high contrast.
    applyGuiColors(new Theme("red", gui, blocks));
    expect(document.documentElement.style.getPropertyValue("--editorTheme3-motion-text")).toBe(colour);
  });
});
