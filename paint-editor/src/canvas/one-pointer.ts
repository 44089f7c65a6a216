/**
 * Lets tools know of one pointer only, from when it presses on the canvas until it is lifted. The vector library ends a
 * drag with whatever is lifted first anywhere in the page, and at the place of that: a hand that rests on the screen
 * would add a line, or cut the stroke off.
 */
export function followOnePointer(canvas: HTMLCanvasElement): void {
  /** Of what draws now. */
  let press: AbortController | null = null;
  /** It is a finger, and not a mouse or a pen. */
  let finger: number | null = null;
  const isOwn = ({ identifier }: Touch) => identifier === finger;

  const begin = (): AbortSignal => {
    press?.abort();
    press = new AbortController();
    // Beside the canvas only the library is not to hear of others. It listens on the document.
    const stopOthers = (event: TouchEvent) => [...event.changedTouches].some(isOwn) || event.stopPropagation();
    for (const type of ["touchmove", "touchend", "touchcancel"] as const) {
      document.documentElement.addEventListener(type, stopOthers, { signal: press.signal });
    }
    return press.signal;
  };
  const end = (): void => {
    press?.abort();
    press = finger = null;
  };

  const followTouch = (event: TouchEvent): void => {
    const { changedTouches, touches, type } = event;
    if (type === "touchstart" && (!press || (finger !== null && ![...touches].some(isOwn)))) {
      finger = changedTouches[0]!.identifier;
      begin();
    }
    const own = [...changedTouches].find(isOwn);
    if (![...touches, ...changedTouches].every(isOwn)) {
      event.stopPropagation();
      const held = [...touches].filter(isOwn);
      const alone = { touches: held, targetTouches: held, changedTouches: own && [own] };
      const isTaken =
        !own || !canvas.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true, ...alone }));
      // The browser would make mouse events of it.
      if (isTaken && event.cancelable) event.preventDefault();
    }
    if (own && (type === "touchend" || type === "touchcancel")) end();
  };
  for (const type of ["touchstart", "touchmove", "touchend", "touchcancel"] as const) {
    canvas.addEventListener(type, followTouch, { capture: true, passive: false });
  }

  const handlePointerDown = ({ pointerId, pointerType }: PointerEvent): void => {
    if (pointerType === "touch" || finger !== null) return;
    const options = { capture: true, signal: begin() };
    for (const type of ["pointerup", "pointercancel"] as const) {
      window.addEventListener(type, (event) => event.pointerId === pointerId && end(), options);
    }
  };
  canvas.addEventListener("pointerdown", handlePointerDown, { capture: true });
}
