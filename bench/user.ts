import type { CDPSession, Page } from "playwright-core";

export type Point = [x: number, y: number];
type Button = "left" | "right";
type Step = [type: "mouseMoved" | "mousePressed" | "mouseReleased", at: Point];

/** In milliseconds. A busy machine takes its time; what has not come by then never will. */
const PATIENCE = 30_000;

/** Somebody who works in a window by mouse and keyboard, and decides the same each time. */
export class User {
  constructor(
    readonly page: Page,
    readonly session: CDPSession,
    private seed: number,
  ) {
    page.setDefaultTimeout(PATIENCE);
  }

  /** From 0 to 1. */
  readonly random = (): number => {
    this.seed = (this.seed + 0x6d2b79f5) | 0;
    let mixed = Math.imul(this.seed ^ (this.seed >>> 15), 1 | this.seed);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };

  readonly pick = <T>(of: readonly T[]): T => of[Math.floor(this.random() * of.length)]!;

  /** Sends a gesture without pauses, so that it takes as long as the page needs for it. */
  private async gesture(steps: readonly Step[], button: Button): Promise<void> {
    let isDown = false;
    const sent = steps.map(([type, [x, y]]) => {
      if (type !== "mouseMoved") isDown = type === "mousePressed";
      const isHeld = isDown || type === "mouseReleased";
      const pressed = isHeld ? { button, buttons: isDown ? (button === "left" ? 1 : 2) : 0, clickCount: 1 } : {};
      return this.session.send("Input.dispatchMouseEvent", { type, x, y, ...pressed });
    });
    await Promise.all(sent);
  }

  clickAt(at: Point, button: Button = "left"): Promise<void> {
    const steps = (["mouseMoved", "mousePressed", "mouseReleased"] as const).map((type): Step => [type, at]);
    return this.gesture(steps, button);
  }

  drag([x, y]: Point, [toX, toY]: Point): Promise<void> {
    const way = [0.05, 0.35, 0.7, 1].map((part): Step => ["mouseMoved", [x + (toX - x) * part, y + (toY - y) * part]]);
    const steps: Step[] = [["mouseMoved", [x, y]], ["mousePressed", [x, y]], ...way, ["mouseReleased", [toX, toY]]];
    return this.gesture(steps, "left");
  }

  /** Presses keys, and waits until what they do is drawn. */
  async press(...keys: string[]): Promise<void> {
    for (const key of keys) await this.page.keyboard.press(key);
    await this.drawn();
  }

  readonly drawn = (): Promise<void> =>
    this.page.evaluate(async () => {
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    });

  /** The middle of an element that can be pressed, of several any, once it stands still. */
  place(selector: string, text = ""): Promise<Point> {
    return this.page.evaluate(
      async ([wanted, content, part, patience]) => {
        const end = performance.now() + patience;
        for (let last = ""; performance.now() < end; await new Promise(requestAnimationFrame)) {
          const all = [...document.querySelectorAll(wanted)].filter(({ textContent }) =>
            textContent!.includes(content),
          );
          const places = all.flatMap((element): [number, number][] => {
            const { x, y, width, height } = element.getBoundingClientRect();
            const middle: [number, number] = [x + width / 2, y + height / 2];
            return element.contains(document.elementFromPoint(...middle)) ? [middle] : [];
          });
          const place = places[Math.floor(part * places.length)];
          if (place && String(place) === last) return place;
          last = String(place);
          if (!place) all[0]?.scrollIntoView({ block: "nearest", behavior: "instant" });
        }
        throw new Error(`There is no "${wanted}" ${content && `with "${content}" `}to press`);
      },
      [selector, text, this.random(), PATIENCE] as const,
    );
  }

  async click(selector: string, text?: string, button?: Button): Promise<void> {
    await this.clickAt(await this.place(selector, text), button);
  }

  async until<Value>(isSo: (value: Value) => unknown, value?: Value): Promise<void> {
    await this.page.waitForFunction(isSo as (value: unknown) => unknown, value);
  }

  /** Waits until the page no longer gives what it gave before. */
  async changed<Value>(read: () => Promise<Value>, before: Value): Promise<void> {
    const end = performance.now() + PATIENCE;
    while ((await read()) === before) {
      if (performance.now() > end) throw new Error(`It stays at ${before}`);
      await this.drawn();
    }
  }

  readonly gone = (selector: string): Promise<void> =>
    this.until((unwanted) => !document.querySelector(unwanted), selector);
}
