/**
 * Lets tools know of one finger only, from when it is put on the canvas until it is lifted. The vector library ends a drag
 * with whichever finger is lifted first, at the place of another: a hand that rests on the screen would add a line.
 */
export function followOneFinger(canvas: HTMLCanvasElement): void {
  let finger: number | null = null;

  const follow = (event: TouchEvent): void => {
    const { changedTouches, touches, type } = event;
    const isOwn = ({ identifier }: Touch) => identifier === finger;
    if (type === "touchstart" && ![...touches].some(isOwn)) finger = changedTouches[0]!.identifier;
    const own = [...changedTouches].find(isOwn);
    if (![...touches, ...changedTouches].every(isOwn)) {
      event.stopPropagation();
      if (own) {
        const held = [...touches].filter(isOwn);
        const alone = { touches: held, targetTouches: held, changedTouches: [own] };
        const isTaken = !canvas.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true, ...alone }));
        if (isTaken && event.cancelable) event.preventDefault();
      }
    }
    if (own && (type === "touchend" || type === "touchcancel")) finger = null;
  };
  for (const type of ["touchstart", "touchmove", "touchend", "touchcancel"] as const) {
    canvas.addEventListener(type, follow, { capture: true, passive: false });
  }
}
