// @vitest-environment fresh-jsdom
import { beforeEach, expect, it, vi } from "vitest";
import { buildId } from "./build-id.ts";
import type { AddonManifests } from "./manifest.ts";
import { AddonSettingsStore } from "./settings-store.ts";

/**
 * "lamp" is on by default and "find-bar" is off. "broken" stays off despite its default, because
 * it is unsupported. The bare ids at the end are there for the migrated records: entries for
 * add-ons without a manifest are dropped on reading.
 */
const manifests: AddonManifests = {
  lamp: {
    name: "Lamp",
    description: "",
    tags: [],
    enabledByDefault: true,
    dynamicDisable: true,
    settings: [
      { id: "glow", name: "Glow", type: "boolean", default: false, dynamic: true },
      { id: "watts", name: "Watts", type: "integer", default: 40, min: 1, max: 100 },
      { id: "colour", name: "Colour", type: "color", default: "#ffffff", dynamic: true },
      {
        id: "place",
        name: "Place",
        type: "select",
        default: "desk",
        potentialValues: [
          { id: "desk", name: "Desk" },
          { id: "wall", name: "Wall" },
        ],
      },
      { id: "dim", name: "Dim", type: "number", default: 0.5, dynamic: true },
    ],
    presets: [{ id: "night", name: "Night", values: { watts: 5, place: "wall" } }],
  },
  "find-bar": { name: "Find bar", description: "", tags: [] },
  broken: { name: "Broken", description: "", tags: [], enabledByDefault: true, unsupported: true },
  ...Object.fromEntries(
    ["block-count", "pq-remove-backpack", "pq-remove-feedback", "hide-flyout", "middle-click-popup", "fullscreen"].map(
      (id) => [id, { name: id, description: "", tags: [] }],
    ),
  ),
};

const stored = () => JSON.parse(localStorage.getItem("pq:addons")!);
/**
 * A string is stored as it stands, so that text which is no JSON can be tried. The store is made
 * anew because its constructor reads nothing by itself.
 */
function read(record: unknown) {
  localStorage.setItem("pq:addons", typeof record === "string" ? record : JSON.stringify(record));
  const store = new AddonSettingsStore(manifests);
  store.readLocalStorage();
  return store;
}
/**
 * Each add-on of the manifests has an entry, mostly an empty one. Leaving those out shows just
 * what was set.
 */
const chosen = ({ store }: AddonSettingsStore) =>
  Object.fromEntries(Object.entries(store).filter(([, entry]) => Object.keys(entry).length > 0));

let store: AddonSettingsStore;
const changes = vi.fn();
// The setters write to local storage, so it has to be emptied too, or one test would see the
// choices of another.
beforeEach(() => {
  localStorage.clear();
  changes.mockClear();
  store = new AddonSettingsStore(manifests);
  store.addEventListener("setting-changed", ({ detail }) => changes(detail));
  store.addEventListener("addon-changed", ({ detail }) => changes(detail));
});

const on = { enabled: true };
const off = { enabled: false };
// Older forms are rewritten on reading. In form 1 `removeBackpack: true` becomes an add-on that is
// on, while `removeFeedback: false` leaves nothing. In form 3 one switch becomes two. In form 4
// the old keys stay beside the new `toolbar`. A newer form is taken as it is.
it.each([
  ["no JSON", "{", {}],
  ["a list", [1], {}],
  ["entries that are no records, and unknown addons", { lamp: 1, "find-bar": null, gone: on }, {}],
  ["today's form", { _: 5, fullscreen: { hideToolbar: true } }, { fullscreen: { hideToolbar: true } }],
  ["a newer form", { _: 6, "hide-flyout": on }, { "hide-flyout": on }],
  [
    "form 1",
    {
      _: 1,
      "pq-project-info": on,
      "pq-interface-customization": { enabled: true, removeBackpack: true, removeFeedback: false },
    },
    { "block-count": on, "pq-remove-backpack": on },
  ],
  ["form 2", { _: 2, "hide-flyout": { ...on, toggle: "category" } }, { "hide-flyout": { ...on, toggle: "hover" } }],
  ["form 3", { _: 3, "editor-devtools": off, lamp: on }, { lamp: on, "find-bar": off, "middle-click-popup": off }],
  [
    "form 4",
    { _: 4, fullscreen: { hideToolbar: true, hoverToolbar: false } },
    { fullscreen: { hideToolbar: true, hoverToolbar: false, toolbar: "hide" } },
  ],
])("reads %s", (_form, record, expected) => {
  expect(chosen(read(record))).toEqual(expected);
});

// The last column is the value read back or the message of the error. Bounds count on reading, not
// on setting: 0 watts is kept as 0 and given as 1, the minimum. A colour of nine characters is cut
// to its first seven.
it.each([
  ["watts", 2.5, 2.5],
  ["watts", 0, 1],
  ["watts", "5", "Setting value is invalid."],
  ["dim", 0.25, 0.25],
  ["dim", Number.NaN, "Setting value is invalid."],
  ["colour", "#12ABef80", "#12ABef"],
  ["colour", "#12345", "Color value is invalid format."],
  ["colour", 5, "Color value is not a string."],
  ["place", "wall", "wall"],
  ["place", "moon", "Setting value is invalid."],
  ["glow", 1, "Setting value is invalid."],
  ["height", 1, "Unknown setting: height"],
])("takes or refuses the value of %s: %j", (setting, value, expected) => {
  let result: unknown;
  try {
    store.setAddonSetting("lamp", setting, value);
    result = store.getAddonSetting("lamp", setting);
  } catch (error) {
    result = (error as Error).message;
    // The value is checked before it is assigned, so a refused one leaves the entry empty.
    expect(chosen(store)).toEqual({});
  }
  expect(result).toBe(expected);
});

// Reading the storage does not check single values; `getAddonSetting` does so each time and falls
// back to the default. Only the colour passes here.
it("gives the default for what another version of an addon has kept and this one does not take", () => {
  const kept = read({ _: 5, lamp: { place: "moon", glow: 3, watts: "5", colour: "#123456" } });
  expect(["place", "glow", "watts", "colour"].map((id) => kept.getAddonSetting("lamp", id))).toEqual([
    "desk",
    false,
    40,
    "#123456",
  ]);
});

it("tells which change needs a reload, and only of real changes", () => {
  // No event comes from this, as "lamp" is on by default, though the choice is written down.
  store.setAddonEnabled("lamp", true);
  store.setAddonEnabled("lamp", false);
  store.setAddonEnabled("find-bar", true);
  // `null` removes the choice and the default, off, counts again. "find-bar" has no
  // `dynamicDisable`, so going off needs a reload, while going on never does.
  store.setAddonEnabled("find-bar", null);
  store.setAddonSetting("lamp", "glow", true);
  store.setAddonSetting("lamp", "watts", 60);
  expect(
    changes.mock.calls.map(([{ addonId, settingId, value, reloadRequired }]) => [
      addonId,
      settingId,
      value,
      reloadRequired,
    ]),
  ).toEqual([
    ["lamp", "enabled", false, false],
    ["find-bar", "enabled", true, false],
    ["find-bar", "enabled", false, true],
    ["lamp", "glow", true, false],
    ["lamp", "watts", 60, true],
  ]);
  // "find-bar" is missing because its entry is empty again, and empty entries are not written.
  expect(stored()).toEqual({ _: 5, lamp: { enabled: false, glow: true, watts: 60 } });
});

it("a preset sets every setting; a reset leaves the switch, a reset of everything nothing", () => {
  store.setAddonEnabled("lamp", false);
  store.setAddonSetting("lamp", "glow", true);
  store.applyAddonPreset("lamp", "night");
  // The preset names only `watts` and `place`. `glow` was true and is back at its default, and the
  // switch is untouched, as it is not among the settings.
  expect(store.export({ theme: { isDark: () => false } }).addons.lamp).toEqual({
    enabled: false,
    settings: { glow: false, watts: 5, colour: "#ffffff", place: "wall", dim: 0.5 },
  });
  store.resetAddon("lamp");
  expect(chosen(store)).toEqual({ lamp: off });
  store.resetAllAddons();
  expect(stored()).toEqual({ _: 5 });
});

it("an exported file brings everything back, whatever else it holds", () => {
  store.setAddonEnabled("find-bar", true);
  store.setAddonSetting("lamp", "place", "wall");
  // Through JSON and back, as a file would come.
  const file = JSON.parse(JSON.stringify(store.export({ theme: { isDark: () => true } })));
  expect(file.core).toEqual({ lightTheme: false, version: `v1.0.0-pq-${buildId}` });
  // "height" is no setting of "lamp" and comes first, so this also shows that its failure does not
  // stop "place" after it.
  file.addons.lamp.settings = { height: 3, glow: "yes", ...file.addons.lamp.settings };
  store.resetAllAddons();
  // "gone" is skipped before its content is looked at, so the `null` does no harm.
  store.import({ addons: { gone: null, ...file.addons } });
  expect(store.getAddonEnabled("find-bar")).toBe(true);
  expect(store.getAddonSetting("lamp", "place")).toBe("wall");
  expect(() => store.import({ core: {} })).toThrow("no addon settings");
});

it("follows another window of the same build", () => {
  const update = { lamp: off, "find-bar": on, broken: on, gone: on };
  // With another version the whole update is ignored, even the parts that would fit.
  store.setStoreWithVersionCheck({ version: "another", store: update });
  expect(changes).not.toHaveBeenCalled();
  store.setStoreWithVersionCheck({ version: buildId, store: update });
  // "gone" is unknown and brings no event. "broken" brings one because its entry differs, but both
  // flags are false, since an unsupported add-on is off before and after.
  expect(changes.mock.calls.flat()).toEqual([
    { addonId: "lamp", dynamicEnable: false, dynamicDisable: true },
    { addonId: "find-bar", dynamicEnable: true, dynamicDisable: false },
    { addonId: "broken", dynamicEnable: false, dynamicDisable: false },
  ]);
  // The window that follows does not write; keeping the change is left to the one that made it.
  expect(localStorage.length).toBe(0);
});

// Ids are compared exactly as split at the commas. " lamp" with its space names no add-on, so
// "lamp" goes off although its default is on.
it("works on the addons that the address names, and keeps nothing", () => {
  store.parseUrlParameter("find-bar, lamp");
  expect([store.getAddonEnabled("find-bar"), store.getAddonEnabled("lamp")]).toEqual([true, false]);
  expect(localStorage.length).toBe(0);
});

// Asked of "lamp" with its defaults: on, 40 watts, no glow. One match in a list is enough, so an
// empty list never holds. All parts must hold together: in the last case the add-on is on, but
// `glow` is false.
it.each([
  [undefined, true],
  [{ addonEnabled: [] }, false],
  [{ addonEnabled: ["find-bar", "lamp"] }, true],
  [{ addonEnabled: "broken" }, false],
  [{ settings: { watts: [40, 60], glow: false } }, true],
  [{ addonEnabled: "lamp", settings: { glow: true } }, false],
])("the condition %j holds: %s", (condition, expected) => {
  expect(store.evaluateCondition("lamp", condition)).toBe(expected);
});
