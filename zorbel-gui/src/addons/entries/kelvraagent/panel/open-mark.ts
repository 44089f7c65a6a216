import { readStored, writeStored } from "../stores/stored.ts";

/** What is stored under it outlives the editor; the lock of the same name does not. */
const NAME = "KELVRAAGENT_IS_OPEN";

/** Notes that the agent's window is open. Gives what is to be called when it is closed. */
export function markOpen(): () => void {
  writeStored(NAME, true);
  let close = () => {};
  const closed = new Promise<void>((resolve) => (close = resolve));
  void navigator.locks.request(NAME, { mode: "shared" }, () => closed);
  return () => {
    localStorage.removeItem(NAME);
    close();
  };
}

/** Whether the agent's window was open when the last editor was left. One that is open in another editor stays there. */
export async function wasLeftOpen(): Promise<boolean> {
  if (!readStored(NAME, false)) return false;
  const { held = [] } = await navigator.locks.query();
  return held.every(({ name }) => name !== NAME);
}
