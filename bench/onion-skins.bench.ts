// @bench page
import { addonCode } from "#gui/addons/catalogue.ts";
import { showEditor } from "#gui/addons/testing/editor.tsx";
import { AddonHooks } from "#gui/lib/addon-hooks.ts";
import type { Costume } from "#runtime/model/records.ts";
import { detailedDrawing } from "./detailed-drawing.ts";
import { framesOf, reportFrames } from "./frames.ts";
import { median, report } from "./run.ts";

const ONION = "onion-skinning";
const SKINS = 4;
/** So many frames a stroke takes. */
const STEPS = 30;

/** Drawing over neighbours that shine through. */
export default async function run(): Promise<void> {
  // The other addons are taken out of the shared catalogue itself. This has to happen before
  // startAddons, so that the frames show the cost of onion skins and not of other addons.
  for (const id of Object.keys(addonCode)) if (id !== ONION) delete addonCode[id];
  await showEditor();
  const { appStateStore, editor, paint } = AddonHooks;
  const { vm } = appStateStore!.getState().zorbelGui;
  const storage = vm.runtime.storage!;
  // Six costumes are added, so that each of the last two, which the bench opens in turn, has four
  // before it: costume 5 has 4 to 1, costume 4 has 3 to 0.
  for (let i = 0; i <= SKINS + 1; i++) {
    const text = new TextEncoder().encode(detailedDrawing(i));
    const asset = storage.createAsset(storage.AssetType.ImageVector, "svg", text, null, true);
    const place = { name: `costume ${i}`, asset, rotationCenterX: 240, rotationCenterY: 180 } as Partial<Costume>;
    await vm.addCostume(`${asset.assetId}.svg`, place, vm.editingTarget!.id);
  }
  appStateStore!.dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
  const { addonSettingsStore } = await import("#gui/addons/settings-store.ts");
  await (await import("#gui/addons/bridge.ts")).startAddons({ reload: () => {} });
  addonSettingsStore.setStore({ [ONION]: { previous: SKINS, opacityStep: 0 } });

  const wait = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds));
  // Asks again every 5 milliseconds and has no time limit of its own.
  const until = async (isSo: () => unknown) => {
    while (!isSo()) await wait(5);
  };
  // Counts what lies in the layer marked as the onion layer. Without an open paint editor or such
  // a layer the answer is 0.
  const skins = () => paint.scope()?.project.layers.find(({ data }) => data.za_isOnionLayer)?.children.length ?? 0;
  const toggle = async () => {
    (document.querySelector(".za-onion-button") as HTMLElement).click();
    await wait(2000);
  };
  // Counts from the end, so 1 is the last costume. The listener is added before the selection, so
  // that the event cannot be missed, and removes itself when it has been called.
  const open = async (fromEnd: number) => {
    const loaded = new Promise<void>((done) => {
      const stop = paint.costumeLoaded.on("bench", () => {
        stop();
        done();
      });
    });
    editor.assets.selectItem("costume", vm.editingTarget!.getCostumes().length - fromEnd);
    await loaded;
  };
  /** A stroke with the brush, and the quiet after it. */
  const draw = async (): Promise<number[]> => {
    const { element } = paint.scope()!.view;
    const { left, top } = element.getBoundingClientRect();
    // Step 0 presses, steps 1 to 29 move and step 30 lets go; the 19 frames after that send
    // nothing, but are measured, so that work left over from the stroke is seen. The line runs 9
    // pixels to the right each step and zigzags over five heights.
    return framesOf(STEPS + 20, (step) => {
      const type = step === 0 ? "mousedown" : step < STEPS ? "mousemove" : "mouseup";
      if (step > STEPS) return;
      const place = { clientX: left + 60 + step * 9, clientY: top + 80 + (step % 5) * 20 };
      element.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, buttons: 1, ...place }));
    });
  };
  await until(() => document.querySelector(".za-onion-button"));
  await wait(3000);
  appStateStore!.dispatch({ type: "zorbel-paint/modes/CHANGE_MODE", mode: "BRUSH" });
  await open(2);
  await open(1);
  await wait(2000);
  await draw();
  // In turn, so that both meet the same load. The first strokes warm up.
  const times = { without: [] as number[][], over: [] as number[][] };
  for (let round = 0; round < 10; round++) {
    // The list is chosen by what is really in the layer, not by the number of the round.
    const list = times[skins() === SKINS ? "over" : "without"];
    for (let stroke = 0; stroke < 3; stroke++) list.push(await draw());
    await toggle();
  }
  await reportFrames(`drawing over ${SKINS} onion skins`, times.over.flat());
  // The worst frame of each stroke, then the median of those, so that one unlucky stroke does not
  // decide: worst frames of 20, 9 and 10 give 10.
  const worst = (strokes: number[][]) => median(strokes.map((frames) => Math.max(...frames)));
  const compared = { ours: worst(times.over), reference: worst(times.without), goal: 1.2 };
  report("the worst frame of a stroke, against one without skins", compared);

  // Here the number of the round decides the list, so this part counts on starting without skins.
  // The ten toggles above, an even number, leave them as they were before.
  const opened = { without: [] as number[], over: [] as number[] };
  for (let round = 0; round < 8; round++) {
    // Rounds alternate between the last two costumes, so each round opens another one. The toggle
    // comes after every second round, and thus both costumes are drawn on in both states.
    await open(2 - (round % 2));
    // There is no wait between opening and drawing, as the stroke should meet the work on the new
    // skins.
    opened[round % 4 < 2 ? "without" : "over"].push(Math.max(...(await draw())));
    await wait(1000);
    if (round % 2) await toggle();
  }
  const meanwhile = { ours: median(opened.over), reference: median(opened.without), goal: 1.2 };
  report("the same in a costume just opened, while its skins are drawn", meanwhile);
}
