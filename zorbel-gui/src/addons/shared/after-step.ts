import type { AddonPublicAPI } from "../api.ts";

/**
 * Calls back after the runtime's ticks while the add-on is on, at most once per interval in milliseconds. There are none
 * while nothing happens. Whatever goes wrong then, the project runs on.
 */
export function afterStep({ tab }: AddonPublicAPI["addon"], callback: () => void, interval = 0): void {
  let last = Number.NEGATIVE_INFINITY;
  tab.wrap(tab.traps.vm.runtime, "_step", (next) => {
    next();
    const now = performance.now();
    if (now - last < interval) return;
    last = now;
    try {
      callback();
    } catch (error) {
      console.error(`The add-on ${tab._id} has failed after a tick:`, error);
    }
  });
}
