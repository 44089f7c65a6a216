// @bench page
import type { AddonPublicAPI } from "#gui/addons/api.ts";
import { addonCode } from "#gui/addons/catalogue.ts";
import { showEditor } from "#gui/addons/testing/editor.tsx";
import { addProbes, type Probes } from "#gui/addons/testing/probes.ts";
import { busyFrame, reportWait } from "./frames.ts";

const COUNT = 40;

/** Waits for elements, adds one to the interface and one to two menus, as most add-ons do. */
const userscript = async ({ addon: { self, tab } }: AddonPublicAPI) => {
  tab.createBlockContextMenu((items) => items, { blocks: true });
  void tab.waitForElement(`[class*="${self.id}-never"]`);
  for (;;) {
    await tab.waitForElement('[class*="stage-header_stage-size-row"]', { markAsSeen: true });
    const element = Object.assign(document.createElement("i"), { className: tab.zorbelClass("button_content") });
    tab.displayNoneWhileDisabled(element);
    tab.appendToSharedSpace({ space: "stageHeader", element, order: 1 });
  }
};

const probes: Probes = Object.fromEntries(
  Array.from({ length: COUNT }, (_, i) => {
    const style = `.part-${i} { color: var(--probe${i}-colour); }\n`.repeat(30);
    const manifest = {
      name: "",
      description: "",
      tags: [],
      enabledByDefault: true,
      dynamicDisable: true,
      settings: [{ id: "colour", name: "", type: "color", default: "#ff0000", dynamic: true }],
      userscripts: [{ url: "script" }],
      userstyles: [{ url: "style" }],
    } satisfies Probes[string]["manifest"];
    return [`probe-${i}`, { manifest, module: { resources: { script: userscript, style } } }];
  }),
);

const isThere = () => document.querySelectorAll('[class*="addons-display-none-"]').length === COUNT;

/**
 * The add-ons come when the editor can be used, so what people may feel is how long it stands still while they start, and
 * how long after their click in the settings one is on or off.
 */
export default async function run(): Promise<void> {
  for (const id of Object.keys(addonCode)) delete addonCode[id];
  addProbes(probes);
  await showEditor();
  const [{ startAddons }, { addonSettingsStore }] = await Promise.all([
    import("#gui/addons/bridge.ts"),
    import("#gui/addons/settings-store.ts"),
  ]);
  // What the editor does by itself after its start is not meant.
  await new Promise((resolve) => setTimeout(resolve, 2000));
  const busy: number[] = [];
  void startAddons({ reload: () => {} });
  while (!isThere()) busy.push(await busyFrame());
  await reportWait(`${COUNT} add-ons start: the page stands still for`, Math.max(...busy), 50);

  const switches: number[] = [];
  for (let i = 0; i < 20; i++) {
    const start = performance.now();
    addonSettingsStore.setStore({ "probe-7": { enabled: i % 2 === 1 } });
    await busyFrame();
    switches.push(performance.now() - start);
  }
  await reportWait("switching an add-on: the slowest of 20", Math.max(...switches), 100);
}
