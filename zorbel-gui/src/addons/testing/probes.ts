/*
 * Adds small add-ons to the same two records that hold the built-in ones, so that they start in
 * the same way. Each pairs a manifest with a module whose script tries a part of the tab's
 * interface: shared spaces, menus, blocks, or a failure at the start. What their callbacks receive
 * goes into the one shared list `told`, which the page of the tests hands out.
 */
import type { AddonModule, AddonPublicAPI } from "../api.ts";
import { addonCode, builtinAddonManifests } from "../catalogue.ts";
import type { AddonManifest } from "../manifest.ts";

/** Add-ons that only tests have, by id. */
export type Probes = Record<string, { manifest: AddonManifest; module: AddonModule }>;

/**
 * Has to run before anything looks the ids up. New ids go to the end of the manifests, and as
 * wrapped methods are ordered by that place, steps of these add-ons would run before those of the
 * built-in ones.
 */
export function addProbes(added: Probes): void {
  for (const [id, { manifest, module }] of Object.entries(added)) {
    builtinAddonManifests[id] = manifest;
    addonCode[id] = async () => module;
  }
}

/** What the probe add-ons were told, in order. */
export const told: unknown[] = [];

async function showButton({ addon: { tab } }: AddonPublicAPI): Promise<never> {
  const rows = '[class*="stage-header_stage-size-row"], [class*="stage-header_fullscreen-buttons-row"]';
  for (;;) {
    // `markAsSeen` keeps the next turn from finding the same row again, so each turn makes one new
    // button for one new row.
    await tab.waitForElement(rows, { markAsSeen: true });
    const element = Object.assign(document.createElement("button"), { className: "za-probe", textContent: "Probe" });
    tab.displayNoneWhileDisabled(element);
    // Read after the wait, because the mode may have changed since the last turn.
    const space = tab.editorMode === "fullscreen" ? "fullscreenStageHeader" : "stageHeader";
    tab.appendToSharedSpace({ space, element, order: 1 });
  }
}

/** Waits as add-ons do that know nothing of the full screen. */
async function showControl({ addon: { tab } }: AddonPublicAPI): Promise<never> {
  // Made once, outside the loop: each turn hands over the same element, whereas the button above
  // is made anew.
  const element = Object.assign(document.createElement("i"), { className: "za-probe-control" });
  for (;;) {
    const reduxEvents = ["zorbel-gui/mode/SET_PLAYER", "zorbel-gui/locales/SELECT_LOCALE"] as const;
    await tab.waitForElement('[class^="green-flag"]', { markAsSeen: true, reduxEvents });
    tab.appendToSharedSpace({ space: "afterGreenFlag", element, order: 0 });
  }
}

function addToMenus({ addon: { tab } }: AddonPublicAPI): void {
  // `isConnected` records whether the entry was still in the document when the callback ran.
  tab.createEditorContextMenu(
    ({ menuItem, type, name, index }) => told.push([type, name, index, menuItem.isConnected]),
    {
      label: "probe tile",
      types: ["sprite", "costume", "sound"],
      position: "assetContextMenuAfterExport",
    },
  );
  const item = { text: "probe script", separator: true };
  // Returns a new list with the entry at the end and leaves the given one as it was. Without a
  // block, `undefined` is noted as its type.
  tab.createBlockContextMenu(
    (items, block) => [...items, { ...item, callback: () => told.push(["script", block?.type]) }],
    { blocks: true },
  );
}

function addBlock({ addon: { tab } }: AddonPublicAPI): void {
  tab.addBlock("probe %s", {
    args: ["text"],
    displayName: "tell the probe%s",
    // Notes the text given to the block and the name of the target whose thread runs it.
    callback: ({ text }, thread) => told.push([text, thread.target.getName()]),
  });
}

const switchable = { tags: [], enabledByDefault: true, dynamicDisable: true } satisfies Partial<AddonManifest>;
const script = [{ url: "script.js" }];

/** Small add-ons that each try a part of what the editor offers. */
export const probes: Probes = {
  "probe-failing": {
    manifest: { ...switchable, name: "Failing", description: "Throws while it starts", userscripts: script },
    module: {
      resources: {
        "script.js": () => {
          // Thrown when the script is called, not while the module is fetched, so the module
          // itself loads as usual.
          throw new Error("on purpose");
        },
      },
    },
  },
  "probe-button": {
    manifest: {
      ...switchable,
      name: "Button",
      description: "In the header of the stage",
      settings: [{ id: "text-colour", name: "Colour", type: "color", default: "#ff0000", dynamic: true }],
      userscripts: script,
      userstyles: [{ url: "style.css" }],
    },
    module: {
      resources: { "script.js": showButton, "style.css": ".za-probe { color: var(--probeButton-textColour); }" },
    },
  },
  "probe-control": {
    manifest: { ...switchable, name: "Control", description: "Behind the green flag", userscripts: script },
    module: { resources: { "script.js": showControl } },
  },
  "probe-menus": {
    manifest: { ...switchable, name: "Menus", description: "An entry in each", userscripts: script },
    module: { resources: { "script.js": addToMenus } },
  },
  "probe-block": {
    manifest: { ...switchable, name: "Block", description: "Runs code", userscripts: script },
    module: { resources: { "script.js": addBlock } },
  },
};
