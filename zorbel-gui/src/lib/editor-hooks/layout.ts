import { operations } from "#widgets/hook-point.ts";

const listeners = new Set<() => void>();
let hidden = false;

const place = operations({
  /** True where the stage has a column of its own. */
  available: () => false,
});

/**
 * Hides the stage column wherever there is one. The state lives as long as the page, across changes of language and visits
 * of the player.
 */
const stageHidden = {
  ...place,
  get: () => hidden,
  subscribe(listener: () => void): () => void {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
  set(flag: boolean): void {
    if (flag === hidden) return;
    hidden = flag;
    for (const listener of listeners) listener();
  },
};

export const layoutHooks = { stageHidden };
