/** States of a thread. They are written from outside too, so they are plain numbers. */
export const STATUS_RUNNING = 0;
/** Waits for a promise, or until someone sets another status. */
export const STATUS_PROMISE_WAIT = 1;
/** Gave up its turn; goes on in the next round, maybe in the same frame. */
export const STATUS_YIELD = 2;
/** Gave up its turn; goes on in the next frame. */
export const STATUS_YIELD_TICK = 3;
export const STATUS_DONE = 4;
