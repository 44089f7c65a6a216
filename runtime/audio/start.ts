import { holdContext } from "./hold.ts";

/**
 * What a browser takes as the user's wish to hear something. No "mousedown" comes where a page has a use of its own for
 * presses.
 */
const presses = ["pointerdown", "pointerup", "touchend", "keydown"] as const;

/** In milliseconds; the system's sound may take so long to open. */
const OPENING_TIME = 1000;

/**
 * Browsers keep a new context silent until the user does something in the page. Gets it running at the first press
 * or key, unless it is silent on purpose by then; from then on it is left alone. What comes back tells whether it still
 * waits for the user.
 */
export function startAudioContext(context: AudioContext, isWanted = () => true): () => boolean {
  const begin = performance.now();
  let isAsked = false;
  const start = () => {
    // The Escape key and the end of scrolling by touch do not count.
    if (navigator.userActivation?.isActive === false) return;
    isAsked = true;
    for (const press of presses) window.removeEventListener(press, start, true);
    if (context.state === "suspended" && isWanted()) void context.resume();
    holdContext(context)();
  };
  // From now on it rests where nobody holds it.
  holdContext(context)();
  for (const press of presses) window.addEventListener(press, start, true);
  return () => !isAsked && context.currentTime === 0 && performance.now() - begin > OPENING_TIME;
}
