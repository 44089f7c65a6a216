// @bench page
import { createElement } from "react";
import { createRoot } from "react-dom/client";
import { IntlProvider } from "react-intl";
import { Provider } from "react-redux";
import { combineReducers, createStore } from "redux";
import { floodFill } from "#paint-editor/bitmap/flood-fill.ts";
import PaintEditor, { ZorbelPaintReducer } from "#paint-editor/index.ts";
import paper from "#paint-editor/paper.ts";
import { mounted } from "#paint-editor/session/session.ts";
import { detailedDrawing, SHAPES } from "./detailed-drawing.ts";
import { median, report, time } from "./run.ts";

/** Time of one picture on the screen. */
const FRAME = 1000 / 60;

/**
 * Resolves inside the frame's callback, which the browser runs before it paints, so this alone
 * does not mean that anything is on the screen.
 */
const frame = () => new Promise<number>((done) => requestAnimationFrame(done));

/** Time until the page has drawn what is due and can take the next event. */
async function untilDrawn(): Promise<void> {
  await frame();
  // What follows the frame still runs before its painting. A posted message comes as a task of its
  // own, so it arrives once that step is through, and the painting counts towards the time.
  await new Promise((done) => {
    const after = new MessageChannel();
    after.port1.onmessage = done;
    after.port2.postMessage(null);
  });
}

export default async function run(): Promise<void> {
  document.body.style.cssText = "margin: 0; height: 800px";
  const store = createStore(combineReducers({ zorbelPaint: ZorbelPaintReducer }));
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  const image = detailedDrawing();
  // Renders into the same root again with another `imageId`, so React updates the mounted editor
  // instead of building a new one.
  const show = (imageId: string) =>
    root.render(
      createElement(
        IntlProvider,
        { locale: "en", onError: () => {} },
        createElement(
          Provider,
          { store } as never,
          createElement(PaintEditor, {
            image,
            imageFormat: "svg",
            imageId,
            rotationCenterX: 240,
            rotationCenterY: 180,
            onUpdateImage: () => {},
            onUpdateName: () => {},
          }),
        ),
      ),
    );

  const openings: number[] = [];
  // The first of the nine openings also mounts the editor. The median is the fifth when sorted, so
  // that one slow value does not decide it.
  for (let i = 0; i < 9; i++) {
    openings.push(
      await time(async () => {
        show(`costume ${i}`);
        await untilDrawn();
        // `root.render` merely schedules its work, which may not be finished in the first frame.
        await untilDrawn();
      }),
    );
    // Lies outside the timed part, so that work left over from one opening does not slow the next.
    await new Promise((done) => setTimeout(done, 300));
  }
  report(`opening a costume of ${SHAPES} shapes`, { ours: median(openings), reference: 200, goal: 1 });

  // Taken from `mounted` at this moment, so it has to come after the editor was rendered.
  const { session } = mounted;
  session!.changeMode("BRUSH");
  const { element } = paper.view;
  const { left, top } = element.getBoundingClientRect();
  const point = (type: string, x: number, y: number) =>
    element.dispatchEvent(
      new MouseEvent(type, { bubbles: true, cancelable: true, clientX: left + x, clientY: top + y, buttons: 1 }),
    );
  const moves: number[] = [];
  const ends: number[] = [];
  for (let stroke = 0; stroke < 6; stroke++) {
    point("mousedown", 100, 100 + stroke * 20);
    for (let step = 1; step <= 20; step++) {
      await frame();
      moves.push(
        await time(async () => {
          point("mousemove", 100 + step * 12, 100 + stroke * 20 + (step % 5) * 9);
          // Paper would otherwise wait for the next frame to draw, and the time would miss the
          // drawing.
          paper.view.update();
        }),
      );
    }
    await frame();
    ends.push(await time(() => point("mouseup", 350, 100 + stroke * 20)));
  }
  // Leaves out the slowest twentieth: of 6 × 20 = 120 moves, sorted from the slowest, it takes
  // index 6, the seventh slowest.
  const slowest = (times: number[]) => [...times].sort((a, b) => b - a)[Math.floor(times.length / 20)]!;
  report(`a stroke's next piece among ${SHAPES} shapes`, { ours: slowest(moves), reference: FRAME, goal: 1 });
  report("the end of a stroke, before the next can begin", { ours: median(ends), reference: FRAME, goal: 1 });

  // Made beforehand, which keeps their allocation out of the times, and one for each fill, so that
  // each begins on a fully transparent bitmap.
  const fills = Array.from({ length: 9 }, () => new ImageData(960, 720));
  const times = [];
  for (const bitmap of fills) times.push(await time(() => floodFill(bitmap, bitmap, 480, 360, [255, 0, 0, 255])));
  report("filling a whole bitmap", { ours: median(times), reference: 50, goal: 1 });
}
