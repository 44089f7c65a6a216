// @bench page
import { addonCode } from "#gui/addons/catalogue.ts";
import { showEditor } from "#gui/addons/testing/editor.tsx";
import { AddonHooks } from "#gui/lib/addon-hooks.ts";
import { type Block, buildProject, drawingId, get, set } from "#runtime/testing/build.ts";
import { framesOf, reportFrames, reportWait } from "./frames.ts";
import { median, time } from "./run.ts";

const SPRITES = 10;
const SCRIPTS = 100;
const FIND_BAR = "find-bar";

/** Ten blocks, shadows included, most of which have a text of their own. */
const script = (n: number): Block[] => [
  ["event_whenflagclicked"],
  set(`score ${n % 50}`, ["operator_add", { NUM1: get(`speed ${n % 50}`), NUM2: n }]),
  ["control_wait", { DURATION: n }],
  ["data_changevariableby", { VARIABLE: `speed ${n % 50}`, VALUE: n }],
];

/** Finding blocks in a large project. */
export default async function run(): Promise<void> {
  await showEditor();
  const store = AddonHooks.appStateStore!;
  const { vm } = store.getState().zorbelGui;
  // In English, blocks have shorter texts.
  await store.dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
  // Scripts 50 apart use the same variables: 7 and 57 both set `score 7`. Every sprite gets this
  // same list, which makes 1,000 scripts in all.
  const scripts = Array.from({ length: SCRIPTS }, (_, n) => script(n));
  const sprites = Array.from({ length: SPRITES }, (_, i) => [`Sprite ${i}`, { scripts }]);
  const { assetId } = vm.runtime.targets[0].getCurrentCostume()!;
  await vm.loadProject(JSON.stringify(buildProject(Object.fromEntries(sprites))).replaceAll(drawingId, assetId));
  // Counted in the loaded project instead of calculated, so the reports name the real number of
  // blocks, shadows included.
  const count = vm.runtime.targets.reduce((sum, { blocks }) => sum + Object.keys(blocks._blocks).length, 0);

  // The table is read when the add-ons start, so the others have to be gone by then.
  for (const id of Object.keys(addonCode)) if (id !== FIND_BAR) delete addonCode[id];
  await (await import("#gui/addons/bridge.ts")).startAddons({ reload: () => {} });
  let input: HTMLInputElement | null = null;
  while (!(input = document.querySelector("#za-find-input"))) await new Promise((done) => setTimeout(done, 100));
  // Gives work left over from loading and starting time to finish, as the first round is reported
  // by itself.
  await new Promise((done) => setTimeout(done, 1000));

  // The timeout set in the callback runs after it has returned, which leaves the browser room to
  // draw the frame first.
  const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
  const times: number[] = [];
  for (let i = 0; i < 9; i++) {
    times.push(
      await time(async () => {
        input.focus();
        await frame();
      }),
    );
    // A field that already has the focus fires no focus event, so each round has to give it up,
    // outside the measured time.
    input.blur();
    await frame();
  }
  await reportWait(`the find bar lists ${count} blocks, the first time`, times[0], 100);
  await reportWait(`the find bar lists ${count} blocks`, median(times), 100);

  input.focus();
  // Each text is typed letter by letter: `score 7` gives `s`, `sc` and so on up to the whole. The
  // four texts make 7 + 7 + 8 + 13 = 35 steps, one in each frame.
  const texts = ["score 7", "wait 12", "sprite 3", "no such thing"].flatMap((text) =>
    Array.from(text, (_, i) => text.slice(0, i + 1)),
  );
  const frames = await framesOf(texts.length, (step) => {
    input.value = texts[step];
    // Setting `value` from a script fires no input event, so it is sent by hand.
    input.dispatchEvent(new InputEvent("input", { bubbles: true }));
  });
  await reportFrames("letters typed into the find bar", frames);
}
