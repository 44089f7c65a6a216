/*
 * Shows the text of a comment in a box beside the pointer. When the pointer enters an element, its
 * item and text are looked up, and the box is then hidden, given the new text at once, or shown
 * after a delay. Moves record the position that `place` reads. The handlers share `shown`, `timer`
 * and `isPressed`, and turning the addon off hides the box and takes it out of the page.
 */
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { findItem, textOf } from "./comment-text.ts";
import style from "./userstyle.css?inline";

/** Milliseconds for which the pointer rests on something before its comment shows. */
const delays: Readonly<Record<string, number>> = { none: 0, short: 300, long: 500 };
const DISTANCE = 8;
const HIDDEN = "za-comment-preview-hidden";

function userscript({ addon: { settings, tab } }: AddonPublicAPI): void {
  const inner = element("div", `za-comment-preview-inner ${HIDDEN}`);
  const outer = element("div", "za-comment-preview-outer", inner);
  let shown: Element | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let pointer = { x: 0, y: 0 };
  /** From a press until the pointer moves. */
  let isPressed = false;

  const applySettings = () => {
    inner.classList.toggle("za-comment-preview-delay", settings.get("delay") !== "none");
    inner.classList.toggle("za-comment-preview-reduce-transparency", settings.get("reduce-transparency"));
    inner.classList.toggle("za-comment-preview-fade", !settings.get("reduce-animation"));
  };
  applySettings();
  settings.addEventListener("change", applySettings);

  // Keeps the box inside the window. In a window 600 high, a box of 100 and a pointer at 550 would
  // end at 658, so the box goes above the pointer instead, to 442.
  const place = () => {
    const { offsetHeight: height, offsetWidth: width } = outer;
    const x = Math.min(pointer.x + DISTANCE, innerWidth - width);
    const below = pointer.y + DISTANCE;
    const y = below + height <= innerHeight ? below : Math.max(0, pointer.y - DISTANCE - height);
    outer.style.transform = `translate(${x}px, ${y}px)`;
  };
  const hide = () => {
    clearTimeout(timer);
    shown = null;
    inner.classList.add(HIDDEN);
  };
  const show = (item: Element, text: string) => {
    shown = item;
    inner.textContent = text;
    inner.classList.remove(HIDDEN);
    place();
  };

  // A new element cancels the wait that the last one began. Within the item already shown nothing
  // changes, and once a box is open the next item replaces it without a delay.
  const handleOver = ({ buttons, target }: PointerEvent) => {
    clearTimeout(timer);
    if (isPressed || buttons || !(target instanceof Element)) return;
    const item = findItem(target);
    if (item && item === shown) return;
    const text = item && textOf(item, target, tab.traps.vm, settings);
    if (!item || !text?.trim()) hide();
    else if (shown) show(item, text);
    else timer = setTimeout(() => show(item, text), delays[settings.get("delay")]);
  };
  // The position is kept even while nothing is shown, since the timer places the box where the
  // pointer is by then.
  const handleMove = ({ clientX, clientY }: PointerEvent) => {
    pointer = { x: clientX, y: clientY };
    isPressed = false;
    if (shown && settings.get("follow-mouse")) place();
  };
  const handlePress = () => {
    hide();
    isPressed = true;
  };

  // Capture lets a press hide the box before handlers further in can stop the event.
  tab.whileEnabled((signal) => {
    document.body.append(outer);
    document.addEventListener("pointerover", handleOver, { signal });
    document.addEventListener("pointermove", handleMove, { signal });
    document.addEventListener("pointerdown", handlePress, { capture: true, signal });
    document.documentElement.addEventListener("pointerleave", hide, { signal });
    return () => {
      hide();
      outer.remove();
    };
  });
}

export const resources: AddonResources = { "userscript.js": userscript, "userstyle.css": style };
