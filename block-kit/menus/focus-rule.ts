import { focusManager } from "./seams.ts";

const kitElements = ".injectionDiv, .blocklyWidgetDiv, .blocklyDropDownDiv, .blocklyBlockDragSurface";
const insideKit = (target: EventTarget | null): boolean => target instanceof Element && !!target.closest(kitElements);

/** True from a press inside the kit until its release. */
let pressed = false;

/** The keyboard belongs to the kit when nothing else has it, or when the user just pressed inside. */
const mayTakeFocus = (): boolean => {
  const active = document.activeElement;
  return pressed || !active || active === document.body || insideKit(active);
};

/**
 * Keeps the library from taking the keyboard away from the rest of the page:
 * blocks selected by a program and closing menus leave the focus where the user put it.
 */
export function installFocusRule(): void {
  document.addEventListener("pointerdown", (event) => (pressed = insideKit(event.target)), true);
  for (const type of ["pointerup", "pointercancel"]) {
    // The library gives the focus while it handles the release.
    document.addEventListener(type, () => setTimeout(() => (pressed = false)), true);
  }

  const manager = focusManager();
  const activelyFocusNode = manager.activelyFocusNode.bind(manager);
  manager.activelyFocusNode = (node, previousTree) => {
    if (mayTakeFocus()) return activelyFocusNode(node, previousTree);
    const element = node.getFocusableElement();
    element.focus = () => {};
    try {
      activelyFocusNode(node, previousTree);
    } finally {
      // Uncovers the element's own operation again.
      delete (element as Partial<typeof element>).focus;
    }
  };

  const takeEphemeralFocus = manager.takeEphemeralFocus.bind(manager);
  manager.takeEphemeralFocus = (element) => {
    // A second overlay (the number pad below a text editor) leaves the focus with the first.
    if (manager.currentlyHoldsEphemeralFocus) return () => {};
    const giveBack = takeEphemeralFocus(element);
    return () => {
      if (!mayTakeFocus()) manager.focusedNode = null;
      giveBack();
    };
  };
}
