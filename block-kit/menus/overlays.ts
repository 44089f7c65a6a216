import * as Blockly from "blockly/core";
import { kit } from "../kit.ts";
import { keepDropdownsInWindow } from "../seams.ts";

declare module "../kit.ts" {
  interface Kit {
    WidgetDiv: typeof WidgetDiv;
    DropDownDiv: typeof DropDownDiv;
    hideChaff(onlyPopups?: boolean): void;
  }
}

/** The layer of context menus and text editors. */
export const WidgetDiv = {
  get DIV(): HTMLElement | null {
    return Blockly.WidgetDiv.getDiv();
  },
  show(owner: unknown, rtl: boolean, dispose: () => void, workspace?: Blockly.WorkspaceSvg | null): void {
    Blockly.WidgetDiv.show(owner, rtl, dispose, workspace);
  },
  hide(_now?: boolean): void {
    Blockly.WidgetDiv.hide();
  },
  hideIfOwner(owner: unknown): void {
    Blockly.WidgetDiv.hideIfOwner(owner);
  },
  isVisible: (): boolean => Blockly.WidgetDiv.isVisible(),
};

const overlay = Blockly.DropDownDiv;

/** The layer of dropdown menus, colour sliders, angle dials and the number pad. */
export const DropDownDiv = {
  /** Made anew by `clearContent`, so read it each time. */
  get DIV_(): HTMLElement | null {
    return document.querySelector<HTMLElement>(".blocklyDropDownDiv");
  },
  getContentDiv: (): HTMLElement => overlay.getContentDiv(),
  getOwner: () => overlay.getOwner(),
  /** The block whose field it belongs to, or whose value it shows. */
  getOwnerBlock(): Blockly.Block | null {
    const owner: unknown = overlay.getOwner();
    if (owner instanceof Blockly.Field) return owner.getSourceBlock();
    return owner instanceof Blockly.Block ? owner : null;
  },
  isVisible: (): boolean => overlay.isVisible(),
  clearContent(): void {
    overlay.clearContent();
  },
  setColour(background: string, border: string): void {
    overlay.setColour(background, border);
  },
  /** Stands below the first point, or above the second one where there is no room. */
  show(
    owner: Blockly.Field,
    rtl: boolean,
    primaryX: number,
    primaryY: number,
    secondaryX: number,
    secondaryY: number,
    onHide?: () => void,
  ): boolean {
    return overlay.show(owner, rtl, primaryX, primaryY, secondaryX, secondaryY, true, onHide);
  },
  showPositionedByBlock(owner: Blockly.Field, block: Blockly.BlockSvg, onHide?: () => void): boolean {
    const { left, top } = block.getSvgRoot().getBoundingClientRect();
    const { scale } = block.workspace;
    const width = block.width * scale;
    const right = block.RTL ? block.getSvgRoot().getBoundingClientRect().right : left + width;
    return showBelow(owner, block, new DOMRect(right - width, top, width, block.height * scale), onHide);
  },
  showPositionedByField(owner: Blockly.Field, onHide?: () => void): boolean {
    const { left, top, right, bottom } = owner.getScaledBBox();
    const box = new DOMRect(left - scrollX, top - scrollY, right - left, bottom - top);
    return showBelow(owner, owner.getSourceBlock() as Blockly.BlockSvg, box, onHide);
  },
  hide(): void {
    if (overlay.isVisible()) overlay.hide();
  },
  hideWithoutAnimation(): void {
    if (!overlay.isVisible()) return;
    overlay.hideWithoutAnimation();
    // Whoever added to the content learns here that it is gone.
    kit.DropDownDiv.clearContent();
  },
};

/** All ways to show the overlay go through `show`, which may be wrapped. */
function showBelow(owner: Blockly.Field, block: Blockly.BlockSvg, box: DOMRect, onHide?: () => void): boolean {
  overlay.setBoundsElement(block.workspace.getInjectionDiv());
  const x = box.left + box.width / 2 + scrollX;
  return kit.DropDownDiv.show(owner, block.RTL, x, box.bottom + scrollY, x, box.top + scrollY, onHide);
}

export function installOverlays(): void {
  keepDropdownsInWindow();
  kit.WidgetDiv = WidgetDiv;
  kit.DropDownDiv = DropDownDiv;
  kit.hideChaff = (onlyPopups = false) => {
    for (const workspace of Blockly.common.getAllWorkspaces()) {
      if (workspace instanceof Blockly.WorkspaceSvg) workspace.hideChaff(onlyPopups);
    }
  };
  Blockly.WorkspaceSvg.prototype.hideChaff = function (onlyPopups = false) {
    Blockly.Tooltip.hide();
    if (kit.WidgetDiv.isVisible()) kit.WidgetDiv.hide(true);
    kit.DropDownDiv.hideWithoutAnimation();
    this.hideComponents(onlyPopups);
  };
  // The library scrolls to whatever gets the focus, also when a menu gives it back.
  Blockly.WorkspaceSvg.prototype.scrollBoundsIntoView = () => {};
}
