/** How far the pupils can turn to each side, in the block's units. */
const REACH = 1.9;
/** From this distance on they have turned as far as they can, in screen pixels. */
const FAR = 60;

/** Lets the eyes of all faces on blocks look at the pointer. */
export function followPointer(signal: AbortSignal): void {
  let frame = 0;
  let pointer = { x: 0, y: 0 };
  const look = () => {
    frame = 0;
    const pupils = [...document.querySelectorAll<SVGGElement>(".blocklyFacePupils")];
    // All places are read before the first change, since the browser would lay out the page for each.
    const turns = pupils.map((pair) => {
      const { x, y, width, height } = pair.getBoundingClientRect();
      const [dx, dy] = [pointer.x - x - width / 2, pointer.y - y - height / 2];
      const turn = REACH / Math.max(FAR, Math.hypot(dx, dy));
      const side = pair.parentElement!.hasAttribute("transform") ? -1 : 1;
      return `translate(${(side * dx * turn).toFixed(2)},${(dy * turn).toFixed(2)})`;
    });
    for (const [i, pair] of pupils.entries()) pair.setAttribute("transform", turns[i]!);
  };
  document.addEventListener(
    "pointermove",
    ({ buttons, clientX: x, clientY: y }) => {
      pointer = { x, y };
      // While something is dragged, that has to be fast.
      if (!buttons) frame ||= requestAnimationFrame(look);
    },
    { signal },
  );
  signal.addEventListener("abort", () => cancelAnimationFrame(frame));
}
