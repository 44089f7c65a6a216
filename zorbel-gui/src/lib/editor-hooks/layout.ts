import { operations } from "#widgets/hook-point.ts";

const listeners = new Set<() => void>();
let hidden = false;

const place = operations({
  /** True where the stage has a column of its own. */
  available: () => false,
});

/** Hides the stage column. The state lives as long as the page, across changes of language. */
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
    document.body.classList.toggle("za-stage-hidden-outer", flag);
    for (const listener of listeners) listener();
    window.dispatchEvent(new Event("resize"));
  },
};

export const layoutHooks = { stageHidden };
