/** Long work that offers to stop for a moment at each `yield`. */
export type Steps<Result> = Generator<void, Result, void>;

/** Longest time in milliseconds that such work keeps the page waiting. */
const longestTurn = 12;
let turnBegan = 0;

/** Where nobody looks, the browser lets timers wait for a second. */
const isHidden = (): boolean => typeof document !== "undefined" && document.visibilityState === "hidden";

async function nextTurn(): Promise<void> {
  if (performance.now() - turnBegan < longestTurn || isHidden()) return;
  await new Promise((resolve) => setTimeout(resolve, 0));
  turnBegan = performance.now();
}

let lastPause: Promise<void> = Promise.resolve();

/**
 * Lets the page draw and answer when this turn has lasted long enough. Those who ask at the same time go on one after
 * another, or all would find that there is still time.
 */
export function pause(): Promise<void> {
  lastPause = lastPause.then(nextTurn);
  return lastPause;
}

export function finishAtOnce<Result>(work: Steps<Result>): Result {
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
  }
}

/** Does the work in short turns, so that the page goes on. */
export async function finishInTurns<Result>(work: Steps<Result>): Promise<Result> {
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
    await pause();
  }
}
