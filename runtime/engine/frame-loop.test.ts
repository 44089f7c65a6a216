/*
 * Checks on fake time when FrameLoop rests, what wakes it and how many steps it makes. Timers are
 * faked before a project is opened, so whatever the loop schedules moves only with
 * advanceTimersByTime. The helper leaves a project idle, then counts calls of _step, and each test
 * compares that count with the time that has passed.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { type Block, buildProject, type Stack, set } from "../testing/build.ts";
import { openProject } from "../testing/run.ts";
import { Runtime } from "./runtime.ts";

beforeEach(
  () =>
    void vi.useFakeTimers({
      toFake: ["setInterval", "clearInterval", "setTimeout", "clearTimeout", "performance", "Date"],
    }),
);
afterEach(() => void vi.useRealTimers());

const pressed = (key: string): Block => ["event_whenkeypressed", { KEY_OPTION: key }];

/** An editor's project that was left alone for a while. `steps` counts from then on. */
async function leaveAlone(
  scripts: Stack[],
  prepare: (run: Awaited<ReturnType<typeof openProject>>) => void = () => {},
) {
  const run = await openProject(buildProject({ Sprite: { scripts } }));
  const { runtime } = run.vm;
  // The runtime reads its own clock again, which follows the fake time, whatever openProject has
  // put in its place.
  runtime.now = Runtime.prototype.now;
  runtime.frameLoop.mayRest = true;
  run.vm.start();
  prepare(run);
  // Longer than REST_AFTER, so a project with nothing to do is at rest when the count begins.
  vi.advanceTimersByTime(5000);
  const step = vi.spyOn(runtime, "_step");
  return { ...run, runtime, steps: () => step.mock.calls.length };
}

test("an editor that is left alone steps no more, and answers a key, a click and a written value at once", async () => {
  const {
    vm: machine,
    runtime,
    read,
    steps,
  } = await leaveAlone([
    [pressed("a"), set("a", 1)],
    [["event_whenflagclicked"], ["control_wait", { DURATION: 1 }], set("b", 1)],
  ]);
  vi.advanceTimersByTime(60_000);
  expect([steps(), vi.getTimerCount()]).toEqual([0, 0]);

  machine.postIOData("keyboard", { key: "a", keyCode: 65, isDown: true });
  // The last step is long past, so the wait of the waking loop comes to 0 and one millisecond is
  // enough.
  vi.advanceTimersByTime(1);
  expect([read("a"), steps()]).toEqual(["1", 1]);
  vi.advanceTimersByTime(1000);
  // The step that woke the loop, and 30 more in a second at the default rate. That is too soon to
  // rest again.
  expect(steps()).toBe(31);

  vi.advanceTimersByTime(60_000);
  expect(runtime.frameLoop.isResting).toBe(true);
  machine.greenFlag();
  // The rest does not count as time that the script has waited.
  vi.advanceTimersByTime(900);
  expect(read("b")).toBe("0");
  // Nor does it wait for an hour because the computer's clock was set back.
  vi.setSystemTime(Date.now() - 3_600_000);
  vi.advanceTimersByTime(200);
  // 900 and 200 make 1100 ms, just past the wait of one second.
  expect(read("b")).toBe("1");

  vi.advanceTimersByTime(60_000);
  machine.quit();
  expect([vi.getTimerCount(), runtime._steppingInterval]).toEqual([0, null]);
});

test("steps that follow the display end and begin as well", async () => {
  const { runtime, steps } = await leaveAlone([], ({ vm: machine }) => machine.setFramerate(0));
  expect([runtime.frameLoop.isResting, vi.getTimerCount()]).toEqual([true, 0]);
  runtime.requestRedraw();
  vi.advanceTimersByTime(1000);
  // One second holds about 60 frames; the margin is for rounded timers.
  expect(steps()).toBeGreaterThan(55);
});

test("a slow project makes its next step when it is due, however often something happens", async () => {
  const { runtime, steps } = await leaveAlone([], ({ vm: machine }) => machine.setFramerate(0.1));
  vi.advanceTimersByTime(20_000);
  const before = steps();
  for (let i = 0; i < 30; i++) {
    runtime.requestRedraw();
    vi.advanceTimersByTime(1000);
  }
  // At 0.1 steps per second one is due every 10 seconds, so 30 seconds hold three. Were each
  // redraw to bring a step of its own, there would be 30.
  expect(steps() - before).toBe(3);
});

test.each<[string, Stack[], Parameters<typeof leaveAlone>[1]?]>([
  [
    "a hat that waits for the timer",
    [[["event_whengreaterthan", { WHENGREATERTHANMENU: "TIMER", VALUE: 20 }], set("a", 1)]],
  ],
  [
    "a clock on the stage",
    [],
    ({ vm: machine }) => machine.runtime.requestAddMonitor({ id: "timer", opcode: "sensing_timer", visible: true }),
  ],
])("%s keeps it going", async (_what, scripts, prepare) => {
  const { runtime, steps, read } = await leaveAlone(scripts, prepare);
  const values = new Set<unknown>();
  runtime.on("MONITORS_UPDATE", (state) => values.add(state.get("timer")?.value));
  vi.advanceTimersByTime(20_000);
  // 20 seconds at 30 steps each are 600; a loop that rested even once for long would fall short.
  expect(steps()).toBeGreaterThan(590);
  // Only the monitor's case has a prepare: its value must change in nearly every step. The hat's
  // timer passes 20 after the 5 and 20 seconds gone by.
  if (prepare) expect(values.size).toBeGreaterThan(590);
  else expect(read("a")).toBe("1");
});
