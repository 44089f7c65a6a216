// @vitest-environment fresh-jsdom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { Renderer } from "../renderer/index.ts";
import type { VirtualMachine } from "../vm.ts";
import { StageInput } from "./stage-input.ts";

/** A stage of 480 x 360 shown at half size, with one sprite in its middle. */
function setUp({ draggable = true, dragCanvas = null as HTMLCanvasElement | null } = {}) {
  const canvas = document.body.appendChild(document.createElement("canvas"));
  // Half of the 480 x 360 that getNativeSize gives, so one displayed pixel is two stage units and
  // (120, 90) is the stage's origin.
  canvas.getBoundingClientRect = () => new DOMRect(100, 50, 240, 180);
  const log: unknown[] = [];
  const record =
    (name: string) =>
    (...values: unknown[]) =>
      void log.push([name, ...values]);
  // The sprite stands at (10, 20), not under the pointer. A drag keeps that distance, so each
  // position expected below contains it.
  const sprite = { id: "sprite", x: 10, y: 20, draggable, goToFront: record("goToFront") };
  const machine = {
    getTargetIdForDrawableId: () => "sprite",
    postIOData: (_device: string, { isDown, button, wasDragged }: Record<string, unknown>) => {
      // Plain moves carry no isDown and stay out of the log, which leaves presses and releases to
      // compare.
      if (isDown !== undefined) log.push([isDown ? "down" : "up", button, wasDragged]);
    },
    postSpriteInfo: record("info"),
    runtime: {
      emit: () => {},
      getTargetById: () => sprite,
      ioDevices: { mouse: { usesRightClickDown: false } },
      runtimeOptions: { fencing: true },
    },
    startDrag: record("startDrag"),
    stopDrag: record("stopDrag"),
  };
  // Only the place of the press finds the sprite. A drag that asked at the pointer's present place
  // would get -1 and never begin.
  const pick = vi.fn((x: number, y: number) => (x === 120 && y === 90 ? 7 : -1));
  const renderer = {
    canvas,
    draw: () => {},
    extractDrawableScreenSpace: () => ({ imageData: { width: 1, height: 1 }, x: 0, y: 0, width: 20, height: 20 }),
    getNativeSize: () => [480, 360],
    pick,
  };
  const input = new StageInput(machine as unknown as VirtualMachine, renderer as unknown as Renderer, {
    getDragCanvas: () => dragCanvas,
    isColorPicking: () => false,
    onColorChosen: () => {},
    onDragChange: () => {},
    onPickPoint: () => {},
  });
  // Takes canvas pixels and adds the corner of the canvas. `buttons` is 1 by default because a
  // move without that bit would count as the release of the left button.
  const send = (type: string, x: number, y: number, button = 0, buttons = 1) =>
    (type === "mousedown" ? canvas : document).dispatchEvent(
      new MouseEvent(type, { clientX: 100 + x, clientY: 50 + y, button, buttons }),
    );
  return { detach: input.attachMouseEvents(), log, options: machine.runtime.runtimeOptions, pick, send, sprite };
}

beforeEach(() => {
  // Has to come before the press, whose hold timer would otherwise run on the real clock.
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
});

it("drags a sprite from the place of the press, and tells of the drop before the release", () => {
  const { log, send } = setUp();
  send("mousedown", 120, 90);
  // Exactly 3 pixels is not yet further than the drag distance, so only the press is in the log.
  send("mousemove", 123, 90);
  expect(log).toEqual([["down", 0, undefined]]);
  // This one move both begins the drag and carries the sprite: (40, 20) from the origin plus its
  // own (10, 20) gives (50, 40).
  send("mousemove", 140, 80);
  send("mouseup", 140, 80);
  expect(log.slice(1)).toEqual([
    ["goToFront"],
    ["startDrag", "sprite"],
    // 20 and 10 displayed pixels are 40 and 20 stage units.
    ["info", { x: 50, y: 40, force: true }],
    ["stopDrag", "sprite"],
    ["up", 0, true],
  ]);
});

it("keeps a dragged sprite within reach, unless the stage has no fence", () => {
  const { log, options, send } = setUp();
  send("mousedown", 120, 90);
  // The fence holds the pointer at (240, 0), which is (240, 180) on the stage. Without it, 2 *
  // (400 - 120) + 10 gives 570 and 2 * (90 + 90) + 20 gives 380.
  send("mousemove", 400, -90);
  // The option is read at each move, so it takes effect in the middle of a drag.
  options.fencing = false;
  send("mousemove", 400, -90);
  expect(log.slice(-2)).toEqual([
    ["info", { x: 250, y: 200, force: true }],
    ["info", { x: 570, y: 380, force: true }],
  ]);
});

it("begins a drag after a long press, but not with another button", () => {
  const { log, send } = setUp();
  // The right button is held, but it starts no press and so no timer.
  send("mousedown", 120, 90, 2);
  vi.advanceTimersByTime(1000);
  send("mouseup", 120, 90, 2);
  expect(log).toEqual([
    ["down", 2, undefined],
    ["up", 2, false],
  ]);
  send("mousedown", 120, 90);
  vi.advanceTimersByTime(399);
  expect(log).not.toContainEqual(["startDrag", "sprite"]);
  vi.advanceTimersByTime(1);
  expect(log).toContainEqual(["startDrag", "sprite"]);
});

it("notices later that a button came up in a menu of the browser", () => {
  const { log, send } = setUp();
  send("mousedown", 120, 90, 2, 2);
  send("mousemove", 121, 90, 0, 2);
  // No button is down any more, which stands for the missed mouseup. The next move must not report
  // the release a second time.
  send("mousemove", 122, 90, 0, 0);
  send("mousemove", 123, 90, 0, 0);
  expect(log).toEqual([
    ["down", 2, undefined],
    ["up", 2, false],
  ]);
});

it("leaves sprites alone that a project does not let the player drag", () => {
  const { log, pick, send } = setUp({ draggable: false });
  send("mousedown", 120, 90);
  // Each of these moves tries to begin the drag again, but the press remembers what was picked, so
  // the renderer is asked once.
  for (const x of [130, 140, 150]) send("mousemove", x, 90);
  send("mouseup", 150, 90);
  expect(log).toEqual([
    ["down", 0, undefined],
    ["up", 0, false],
  ]);
  expect(pick).toHaveBeenCalledOnce();
});

it("drags a sprite whose project allows that only when it is clicked", () => {
  const { log, send, sprite } = setUp({ draggable: false });
  send("mousedown", 120, 90);
  send("mousemove", 130, 90);
  // Stands for a script that reacts to the click. The first try has failed by now, and the press
  // is still there for the next move.
  sprite.draggable = true;
  send("mousemove", 140, 90);
  expect(log.slice(1)).toEqual([["goToFront"], ["startDrag", "sprite"], ["info", { x: 50, y: 20, force: true }]]);
});

it("shows a sprite again when the stage goes away in the middle of a drag", () => {
  const dragCanvas = Object.assign(document.createElement("canvas"), { getContext: () => null });
  const { detach, log, send } = setUp({ dragCanvas });
  send("mousedown", 120, 90);
  send("mousemove", 150, 90);
  expect(log.at(-1)).toEqual(["info", { visible: false }]);
  // Ending without a point sends no x or y, so the sprite shows where it was.
  detach();
  expect(log.slice(-2)).toEqual([
    ["info", { visible: true }],
    ["stopDrag", "sprite"],
  ]);

  const other = setUp({ dragCanvas });
  other.send("mousedown", 120, 90);
  // Detaching before the 400 ms are over must also clear the hold timer, or a drag would begin on
  // a stage that is gone.
  other.detach();
  vi.advanceTimersByTime(1000);
  expect(other.log).toEqual([["down", 0, undefined]]);
});
