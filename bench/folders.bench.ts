// @bench page
import { addonCode } from "#gui/addons/catalogue.ts";
import { showEditor } from "#gui/addons/testing/editor.tsx";
import { AddonHooks } from "#gui/lib/addon-hooks.ts";
import { framesOf, reportFrames } from "./frames.ts";

const SPRITES = 300;
const FOLDERS = 20;

const folders = () => [...document.querySelectorAll<HTMLElement>(".za-folders-folder")];
/** What loading the project has left behind is not to be cleared away while folders open. */
async function pause(): Promise<void> {
  (globalThis as { gc?: () => void }).gc?.();
  await new Promise((done) => setTimeout(done, 1000));
}

/** Folders in the sprite pane of a large project. */
export default async function run(): Promise<void> {
  await showEditor();
  const { vm } = AddonHooks.appStateStore!.getState().zorbelGui;
  const project = JSON.parse(vm.toJSON());
  const [stage, sprite] = project.targets;
  const names = Array.from({ length: SPRITES }, (_, i) => `Folder ${Math.floor((i * FOLDERS) / SPRITES)}//Sprite ${i}`);
  await vm.loadProject({ ...project, targets: [stage, ...names.map((name) => ({ ...sprite, id: name, name }))] });
  for (const id of Object.keys(addonCode)) if (id !== "folders") delete addonCode[id];
  await (await import("#gui/addons/bridge.ts")).startAddons({ reload: () => {} });
  while (folders().length < FOLDERS) await pause();
  await pause();

  await reportFrames("dragging a closed folder", await drag(4, 9));
  await pause();
  // The selected sprite is in the first one, which is open.
  const toggle = (step: number) => folders()[1 + step]!.click();
  await reportFrames("opening folders until all are open", await framesOf(FOLDERS - 1, toggle));
  await pause();
  await reportFrames("dragging an open folder among open ones", await drag(1, 3));
  await reportFrames("closing them again", await framesOf(FOLDERS - 1, toggle));
}

/** Drags a folder onto another one, in as many steps as a hand takes for it, and drops it there. */
async function drag(from: number, to: number): Promise<number[]> {
  const steps = 30;
  const [start, end] = [from, to].map((place) => folders()[place]!.getBoundingClientRect()) as [DOMRect, DOMRect];
  const send = (target: EventTarget, type: string, part: number) => {
    const at = (side: "x" | "y") => start[side] + (end[side] - start[side]) * part + start.width / 2;
    target.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX: at("x"), clientY: at("y") }));
  };
  send(folders()[from]!, "mousedown", 0);
  return framesOf(steps + 1, (step) =>
    step < steps ? send(window, "mousemove", (step + 1) / steps) : send(window, "mouseup", 1),
  );
}
