import * as Blockly from "blockly/core";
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
 * The library searches all blocks of a workspace each time the focus moves, which is felt when a drag begins in a
 * large one. Here it finds at once what it looks for.
 */
function findFocusQuickly(): void {
  const manager = focusManager();
  const marked = new WeakMap<Blockly.IFocusableTree, Blockly.IFocusableNode>();
  for (const mark of ["setNodeToVisualActiveFocus", "setNodeToVisualPassiveFocus"] as const) {
    const original = manager[mark].bind(manager);
    manager[mark] = (node) => {
      marked.set(node.getFocusableTree(), node);
      original(node);
    };
  }
  const { FocusableTreeTraverser, FocusManager } = Blockly;
  FocusableTreeTraverser.findFocusedNode = (tree) => {
    const node = marked.get(tree);
    const element = node?.getFocusableElement();
    const isMarked = element?.matches(
      `.${FocusManager.ACTIVE_FOCUS_NODE_CSS_CLASS_NAME}, .${FocusManager.PASSIVE_FOCUS_NODE_CSS_CLASS_NAME}`,
    );
    return node && isMarked && element?.isConnected ? node : null;
  };

  const { prototype } = Blockly.WorkspaceSvg;
  // No block has a workspace of its own, and nothing but blocks with their parts takes the focus.
  prototype.getNestedTrees = function () {
    const palette = this.getFlyout(true);
    return palette ? [palette.getWorkspace()] : [];
  };
  const { lookUpFocusableNode } = prototype;
  prototype.lookUpFocusableNode = function (id) {
    if (/_field_|_connection_/.test(id)) return lookUpFocusableNode.call(this, id);
    // A block has the focus at its body, which stands in the group that bears the block's own id.
    const group = document.getElementById(id)?.parentElement;
    const block = this.getBlockById(group?.getAttribute("data-id") ?? "");
    return block?.getFocusableElement().id === id ? block : null;
  };
}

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

  findFocusQuickly();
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

  // The Tab key passes code areas and palettes: there is nothing to be done in them with the keyboard alone.
  const registerTree = manager.registerTree.bind(manager);
  manager.registerTree = (tree) => registerTree(tree);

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
