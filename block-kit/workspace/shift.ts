const shifts = new WeakMap<Element, Animation>();

/**
 * Shows an element elsewhere. It is animated, though the animation stands still: a change of style would make
 * the browser sort all layers of the page anew at each step.
 */
export function shift(element: Element, x: number, y: number, scale = 1): void {
  const transform = `translate(${x}px, ${y}px) scale(${scale})`;
  const running = shifts.get(element);
  if (running) {
    (running.effect as KeyframeEffect).setKeyframes([{ transform }, { transform }]);
    return;
  }
  const animation = element.animate([{ transform }, { transform }], { duration: 1, fill: "both", composite: "add" });
  animation.pause();
  shifts.set(element, animation);
}

export function endShift(element: Element): void {
  shifts.get(element)?.cancel();
  shifts.delete(element);
}

export const isShifted = (element: Element): boolean => shifts.has(element);
