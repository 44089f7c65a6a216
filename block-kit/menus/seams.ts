import * as Blockly from "blockly/core";

/** What the focus rule needs of the library's focus manager; all but the last are private there. */
interface FocusManager {
  currentlyHoldsEphemeralFocus: boolean;
  focusedNode: Blockly.IFocusableNode | null;
  activelyFocusNode(node: Blockly.IFocusableNode, previousTree: Blockly.IFocusableTree | null): void;
  setNodeToVisualActiveFocus(node: Blockly.IFocusableNode): void;
  setNodeToVisualPassiveFocus(node: Blockly.IFocusableNode): void;
  registerTree(tree: Blockly.IFocusableTree, isTabStop?: boolean): void;
  takeEphemeralFocus(element: HTMLElement | SVGElement): () => void;
}

export const focusManager = (): FocusManager => Blockly.getFocusManager() as unknown as FocusManager;
