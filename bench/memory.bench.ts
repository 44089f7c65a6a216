import { act, startLongUse } from "./acts.ts";
import { type Held, held } from "./held.ts";

const FEW = 300;
const MANY = 3000;
/**
 * So many times as much as after a few acts may be held after many. How much is detached depends on what was open last, by
 * some hundred pieces; a leak brings thousands.
 */
const goals: Record<keyof Held, number> = { memory: 1.3, detached: 1.3, listeners: 1.1 };

/** What the editor's page holds after long use, against a short one: everything on that is on by default, in windows. */
export default async function run(): Promise<void> {
  const use = await startLongUse({ isHurried: true });
  try {
    const after = { few: {} as Held, many: {} as Held };
    for (let done = 1; done <= MANY; done++) {
      await act(use);
      if (done === FEW) after.few = await held(use);
    }
    after.many = await held(use);
    const names = { memory: "MB of memory", detached: "detached pieces of page", listeners: "listeners" };
    for (const [what, goal] of Object.entries(goals) as [keyof Held, number][]) {
      const [few, many] = [after.few[what], after.many[what]];
      const verdict = Number.isNaN(many) ? "not measured on this system" : many <= few * goal ? "good" : "TOO MUCH";
      console.log(
        `${names[what]} after ${MANY} acts: ${many.toFixed(0)} against ${few.toFixed(0)} after ${FEW}, ` +
          `${(many / few).toFixed(2)} times (goal: at most ${goal}, ${verdict})`,
      );
    }
  } finally {
    await use.app.stop();
  }
}
