import { countHolders, hold, isHeld } from "../stores/held.ts";
import { readStored, writeStored } from "../stores/stored.ts";

const NAME = "KELVRAAGENT_IS_OPEN";

/** Notes that the agent's window is open. Gives what is to be called when it is closed. */
export function markOpen(): () => void {
  writeStored(NAME, true);
  const release = hold(NAME);
  return async () => {
    // It may still be open in another editor.
    if ((await countHolders(NAME)) < 2) localStorage.removeItem(NAME);
    release();
  };
}

/** Whether the agent's window was open when the last editor was left. One that is open in another editor stays there. */
export const wasLeftOpen = async (): Promise<boolean> => readStored(NAME, false) && !(await isHeld(NAME));
