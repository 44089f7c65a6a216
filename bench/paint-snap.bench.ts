// @bench page
import { addonCode } from "#gui/addons/catalogue.ts";
import { showEditor } from "#gui/addons/testing/editor.tsx";
import { AddonHooks } from "#gui/lib/addon-hooks.ts";
import { busyFrame, framesOf, reportFrames } from "./frames.ts";

const SNAP = "paint-snap";
const SHAPES = 300;
const POINTS = 24;
const STEPS = 150;

/** Dragging one shape among many, all of which it could snap to. */
export default async function run(): Promise<void> {
  // Has to happen before `startAddons`, so that no other addon adds its own work to the frames.
  for (const id of Object.keys(addonCode)) if (id !== SNAP) delete addonCode[id];
  await showEditor();
  AddonHooks.appStateStore!.dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
  const { addonSettingsStore } = await import("#gui/addons/settings-store.ts");
  // Everything that can be had: the worst case.
  const all = ["pageCorners", "objectCorners", "boxCorners", "boxEdgeMids"];
  await (await import("#gui/addons/bridge.ts")).startAddons({ reload: () => {} });
  addonSettingsStore.setStore({ [SNAP]: { enabled: true, ...Object.fromEntries(all.map((name) => [name, true])) } });
  // Looked up anew on each call: the loop below waits with it until the addon has put its button
  // into the page, and the click at the end uses it again.
  const button = () => document.querySelector<HTMLElement>(".za-paint-snap-group > button");
  while (!button()) await new Promise((done) => setTimeout(done, 100));
  await new Promise((done) => setTimeout(done, 3000));

  const { Path, Point, project, view } = AddonHooks.paint.scope()!;
  // All of it is in sight.
  view.zoom = 0.5;
  view.center = AddonHooks.paint.helpers!.artBoardCenter;
  project.activeLayer.removeChildren();
  for (let i = 0; i < SHAPES; i++) {
    // Twenty to a row, in 15 rows. Shape 143 is in column 3 of row 7, so its middle is at 40 + 3 ×
    // 46 = 178 and 40 + 7 × 45 = 355.
    const center = new Point(40 + (i % 20) * 46, 40 + Math.floor(i / 20) * 45);
    // A star has an outer and an inner corner for each of its points, so 12 points give an outline
    // of 24. With `insert: false` it joins the layer through `addChild` below.
    const shape = new Path.Star({ center, points: POINTS / 2, radius1: 14, radius2: 18, insert: false } as object);
    shape.smooth();
    shape.set({ fillColor: `hsl(${i * 7} 70% 60%)`, strokeColor: "#333333", strokeWidth: 1 });
    project.activeLayer.addChild(shape);
  }
  const { element } = view;
  const send = (type: string, { x, y }: { x: number; y: number }) => {
    const { left, top } = element.getBoundingClientRect();
    const place = { clientX: left + x, clientY: top + y };
    element.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, buttons: 1, ...place }));
  };

  // The layer was emptied first, so the index is that of the loop: a shape with neighbours on all
  // sides.
  const shape = project.activeLayer.children[143];
  /** All through the drawing, from a shape's middle or one of its handles. */
  const drag = async (from: paper.Point) => {
    // The costume that the drag before has changed is stored, and drawn on the stage.
    await new Promise((done) => setTimeout(done, 1500));
    // Mouse events count in pixels of the view, while shapes have project coordinates, which
    // differ at this zoom.
    const start = view.projectToView(from);
    const before = shape.bounds.center;
    send("mousedown", start);
    await busyFrame();
    // Goes right by 2 pixels a step, up to 298, and swings up and down by 60 about three times.
    const times = await framesOf(STEPS, (step) =>
      send("mousemove", start.add(new Point(step * 2, Math.sin(step / 8) * 60))),
    );
    // A drag that missed the shape would give splendid times for no work, so it fails here
    // instead.
    if (shape.bounds.center.equals(before)) throw new Error("Nothing was dragged.");
    send("mouseup", start);
    return times;
  };
  for (const name of ["with snapping", "without it"]) {
    const { center } = shape.bounds;
    // The times of this first drag are dropped, so the reported ones do not include what happens
    // only once.
    await drag(center);
    await reportFrames(`moving a shape among ${SHAPES}, ${name}`, await drag(center));
    await reportFrames(`scaling it, ${name}`, await drag(shape.bounds.bottomRight));
    button()!.click();
  }
}
