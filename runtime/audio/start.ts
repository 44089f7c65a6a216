/** What a browser takes as the user's wish to hear something. */
const presses = ["mousedown", "touchend", "keydown"] as const;

/**
 * Browsers keep a new context silent until the user does something in the page. Gets it running at the first press
 * or key; from then on it is left alone.
 */
export function startAudioContext(context: AudioContext): void {
  const start = () => {
    // The Escape key and the end of scrolling by touch do not count.
    if (navigator.userActivation?.isActive === false) return;
    for (const press of presses) window.removeEventListener(press, start, true);
    if (context.state === "suspended") void context.resume();
  };
  for (const press of presses) window.addEventListener(press, start, true);
}
