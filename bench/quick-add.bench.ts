// @bench page
import type { AddonModule } from "#gui/addons/api.ts";
import { addonCode } from "#gui/addons/catalogue.ts";
import { showEditor } from "#gui/addons/testing/editor.tsx";
import { AddonHooks } from "#gui/lib/addon-hooks.ts";
import { framesOf, reportFrames, reportWait } from "./frames.ts";
import { time } from "./run.ts";

const VARIABLES = 500;
const CUSTOM_BLOCKS = 200;
const POPUP = "middle-click-popup";

/** Names that people give, many of which begin alike. */
const things = ["score", "speed", "player", "enemy", "level", "my list", "x of ship", "high score", "color", "time"];
/**
 * The number keeps names apart where the words repeat: 3 gives "enemy 3" and 13 gives "enemy 13".
 */
const nameOf = (i: number) => `${things[i % things.length]} ${i}`;

/**
 * For 7 this is "set high score 7 at %s size %n", placed at x 2800, y 0. The two placeholders need
 * two entries in each of the argument lists, whose quotes are escaped because the lists stand
 * inside XML attributes.
 */
const definition = (i: number): string => {
  const code = `${["draw", "move to", "set", "spawn", "say"][i % 5]} ${nameOf(i)} at %s size %n`;
  const mutation = `proccode="${code}" argumentids="[&quot;a${i}&quot;,&quot;b${i}&quot;]" argumentnames="[&quot;place&quot;,&quot;size&quot;]" argumentdefaults="[&quot;&quot;,&quot;1&quot;]" warp="false"`;
  return `<block type="procedures_definition" x="${(i % 20) * 400}" y="${Math.floor(i / 20) * 200}">
    <statement name="custom_block"><shadow type="procedures_prototype"><mutation ${mutation}/></shadow></statement></block>`;
};

/**
 * Some name things that exist here: "high score 7" and "score 10" are variables, and "draw score 0
 * at … size …" is the first custom block.
 */
const queries = [
  "move 10",
  "say hi for 2",
  "if speed 1 > 3",
  "set score 0 5",
  "change high score 7 by score 10 * 2",
  "repeat 10 move 5",
  "join hello and welcome to my game",
  "draw score 0 at 1 + 2 size 3",
];

/** What people type into the popup that finds blocks, letter by letter. */
export default async function run(): Promise<void> {
  await showEditor();
  const { blockly: kit, blocklyWorkspace: workspace } = AddonHooks;
  for (let i = 0; i < VARIABLES; i++) workspace!.createVariable(nameOf(i), "", `variable ${i}`);
  const definitions = Array.from({ length: CUSTOM_BLOCKS }, (_, i) => definition(i));
  kit!.Xml.domToWorkspace(kit!.Xml.textToDom(`<xml>${definitions.join("")}</xml>`), workspace!);
  const load = addonCode[POPUP] as () => Promise<AddonModule>;
  // Before `startAddons`, so that the popup is measured without other addons.
  for (const id of Object.keys(addonCode)) if (id !== POPUP) delete addonCode[id];
  await (await import("#gui/addons/bridge.ts")).startAddons({ reload: () => {} });
  await load();
  await new Promise((resolve) => setTimeout(resolve, 2000));

  const open = () =>
    document.body.dispatchEvent(new KeyboardEvent("keydown", { key: " ", ctrlKey: true, bubbles: true }));
  // Opened once untimed, so that work done only at the first opening stays out of the number.
  open();
  // `dispatchEvent` returns when the listeners have run, so this is the time of their synchronous
  // work, without the painting after it.
  const opening = await time(open);
  await reportWait(`the popup opens with ${VARIABLES} variables and ${CUSTOM_BLOCKS} custom blocks`, opening, 100);

  const input = document.querySelector<HTMLInputElement>(".za-mcp-input")!;
  // Every beginning of every query: "move 10" gives "m", "mo", "mov" and so on, seven texts in
  // all. The next query then starts again from one letter.
  const texts = queries.flatMap((query) => Array.from(query, (_, i) => query.slice(0, i + 1)));
  const times = await framesOf(texts.length, (step) => {
    input.value = texts[step]!;
    // Setting `value` from a script fires no event, so the popup would not notice the new text.
    input.dispatchEvent(new InputEvent("input", { bubbles: true }));
  });
  await reportFrames("letters typed into the popup", times);
}
