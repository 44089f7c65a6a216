/** Tells other editor windows, for as long as this one lives, that it uses something. Gives what ends this earlier. */
export function hold(name: string): () => void {
  let release = () => {};
  const released = new Promise<void>((resolve) => (release = resolve));
  void navigator.locks.request(name, { mode: "shared" }, () => released);
  return release;
}

/** How many hold it, this window included. */
export async function countHolders(name: string): Promise<number> {
  const { held = [] } = await navigator.locks.query();
  return held.filter((lock) => lock.name === name).length;
}

export const isHeld = async (name: string): Promise<boolean> => (await countHolders(name)) > 0;
