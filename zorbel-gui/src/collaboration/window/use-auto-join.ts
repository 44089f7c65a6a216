import { useEffect } from "react";
import { CancelledError } from "../room/live-room.ts";
import type { Phase } from "../room/stay.ts";

const PAUSE = 100;
/** Between two tries for the same room and name, in milliseconds. */
const LEAST_BETWEEN_TRIES = 30_000;
const MOST_FAILURES = 5;

const lastTries = new Map<string, number>();
const failures = new Map<string, number>();
const failuresOf = (key: string) => failures.get(key) ?? 0;

type Connect = (roomId: string) => Promise<void>;

/**
 * Joins a room whose id something else has put into the store, or opens it when it can't be joined. A room that this
 * window is in already, or on its way to, is left alone.
 */
export function useAutoJoin(
  { phase, roomId, username }: { phase: Phase; roomId: string | null; username: string },
  attempt: (run: (join: Connect, create: Connect) => Promise<void>) => void,
): void {
  const key = `${roomId}-${username}`;
  useEffect(() => {
    if (phase === "in") failures.delete(key);
  }, [phase, key]);
  // Only another room begins it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    if (!roomId || phase !== "out") return undefined;
    const isTooSoon = performance.now() - (lastTries.get(key) ?? Number.NEGATIVE_INFINITY) <= LEAST_BETWEEN_TRIES;
    // Whoever has failed too often is told so at once.
    if (isTooSoon && failuresOf(key) < MOST_FAILURES) return undefined;
    const timer = setTimeout(() => {
      lastTries.set(key, performance.now());
      attempt(async (join, create) => {
        if (!username) throw new Error("Username not available");
        await joinOrCreate(roomId, key, join, create);
      });
    }, PAUSE);
    return () => clearTimeout(timer);
  }, [roomId]);
}

async function joinOrCreate(roomId: string, key: string, join: Connect, create: Connect): Promise<void> {
  const failed = failuresOf(key);
  if (failed >= MOST_FAILURES) throw new Error("Unable to connect to the room. Please try again later.");
  try {
    await join(roomId).catch((error) => {
      // Who cancels wants no room of his own either.
      if (error instanceof CancelledError) throw error;
      return create(roomId);
    });
  } catch (error) {
    if (error instanceof CancelledError) throw error;
    failures.set(key, failed + 1);
    throw new Error(
      failed + 1 < 3
        ? `Room "${roomId}" doesn't exist and couldn't be created`
        : `Unable to connect. Will retry in a moment... (${failed + 1} attempts)`,
    );
  }
}
