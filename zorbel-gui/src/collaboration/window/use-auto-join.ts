import { useEffect } from "react";

const PAUSE = 100;
/** Between two tries for the same room and name, in milliseconds. */
const LEAST_BETWEEN_TRIES = 30_000;
const MOST_FAILURES = 5;

const lastTries = new Map<string, number>();
const failures = new Map<string, number>();

type Connect = (roomId: string) => Promise<void>;

/**
 * Joins a room whose id something else has put into the store, or opens it when it can't be joined. A room that this
 * window is in already, or on its way to, is left alone. `key` names the room and the user.
 */
export function useAutoJoin(
  { isOut, key, roomId }: { isOut: boolean; key: string; roomId: string | null },
  attempt: (run: (join: Connect, create: Connect) => Promise<void>) => void,
): void {
  // Only another room begins it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    if (!roomId || !isOut) return undefined;
    if (Date.now() - (lastTries.get(key) ?? 0) <= LEAST_BETWEEN_TRIES) return undefined;
    const timer = setTimeout(() => {
      lastTries.set(key, Date.now());
      attempt((join, create) => joinOrCreate(roomId, key, join, create));
    }, PAUSE);
    return () => clearTimeout(timer);
  }, [roomId]);
}

async function joinOrCreate(roomId: string, key: string, join: Connect, create: Connect): Promise<void> {
  const failed = failures.get(key) ?? 0;
  if (failed >= MOST_FAILURES) throw new Error("Unable to connect to the room. Please try again later.");
  try {
    await join(roomId).catch(() => create(roomId));
    failures.delete(key);
  } catch {
    failures.set(key, failed + 1);
    throw new Error(
      failed + 1 < 3
        ? `Room "${roomId}" doesn't exist and couldn't be created`
        : `Unable to connect. Will retry in a moment... (${failed + 1} attempts)`,
    );
  }
}
