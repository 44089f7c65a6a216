import type { Page } from "playwright-core";

/** What the browser tells of a controller, as far as we ask. */
interface Pad {
  id: string;
  index: number;
  buttons: { value: number }[];
  axes: number[];
}

/** A controller in the hands of a test. */
export interface Controller {
  /** Wholly, if no value says how far. */
  press(button: number, value?: number): Promise<void>;
  release(button: number): Promise<void>;
  /** Pushes a stick to a value from -1 to 1. */
  push(axis: number, value: number): Promise<void>;
  unplug(): Promise<void>;
}

/** Connects a controller that isn't there. Each of a page needs an index of its own. */
export async function plugIn(page: Page, { id = "Pad", index = 0, buttons = 17, axes = 4 } = {}): Promise<Controller> {
  const pad = await page.evaluateHandle(
    (made) => {
      const pads = ((globalThis as { testPads?: (Pad | null)[] }).testPads ??= []);
      navigator.getGamepads = () => pads as unknown as Gamepad[];
      const { buttonCount, axisCount, ...names } = made;
      const gamepad: Pad = {
        ...names,
        buttons: Array.from({ length: buttonCount }, () => ({ value: 0 })),
        axes: Array(axisCount).fill(0),
      };
      pads[made.index] = gamepad;
      dispatchEvent(Object.assign(new Event("gamepadconnected"), { gamepad }));
      return gamepad;
    },
    { id, index, buttonCount: buttons, axisCount: axes },
  );
  const press = (button: number, value = 1) =>
    pad.evaluate((gamepad, [at, to]) => void (gamepad.buttons[at] = { value: to }), [button, value] as const);
  return {
    press,
    release: (button) => press(button, 0),
    push: (axis, value) => pad.evaluate(({ axes: all }, [at, to]) => void (all[at] = to), [axis, value] as const),
    unplug: () =>
      pad.evaluate((gamepad) => {
        navigator.getGamepads()[gamepad.index] = null;
        dispatchEvent(Object.assign(new Event("gamepaddisconnected"), { gamepad }));
      }),
  };
}
