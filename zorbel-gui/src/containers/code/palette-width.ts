import { clamp, type Size } from "#widgets/geometry.ts";
import { getStoredBlockFlyoutWidth, setStoredBlockFlyoutWidth } from "../../lib/stored-settings.ts";
import type { CodeAreaContext } from "./workspace.ts";

const DEFAULT_WIDTH = 250;
const LEAST_WIDTH = 180;
/** Room beside the palette that always stays for the scripts. */
const LEAST_ROOM = 100;

/** A width that the palette can have. */
export const clampFlyoutWidth = (width: number, most = Infinity): number => clamp(width, LEAST_WIDTH, most);

/** Lets the user widen the palette. */
export class PaletteWidth {
  readonly #context: CodeAreaContext;
  /** Holds palette and scripts; it learns where the palette ends. */
  readonly #element: HTMLElement;
  /** As the user chose it. A small window may leave less, which is not stored. */
  #flyoutWidth = clampFlyoutWidth(getStoredBlockFlyoutWidth(DEFAULT_WIDTH));

  /** The room for which everything was fitted last. */
  #room: Size = { width: 0, height: 0 };

  constructor(context: CodeAreaContext, element: HTMLElement) {
    this.#context = context;
    this.#element = element;
  }

  /** Fits everything again if there is more or less room than before. */
  followRoom(): void {
    const { clientHeight, clientWidth } = this.#element;
    if (clientWidth !== this.#room.width || clientHeight !== this.#room.height) this.applyFlyoutWidth();
  }

  /** Fits the palette into the room that there is, and everything beside it. */
  applyFlyoutWidth(): void {
    const { kit, workspace } = this.#context;
    const { clientHeight, clientWidth } = this.#element;
    if (clientWidth === 0) return;
    this.#room = { width: clientWidth, height: clientHeight };
    const toolbox = workspace.getToolbox();
    const palette = workspace.getFlyout();
    const width = clampFlyoutWidth(this.#flyoutWidth, clientWidth - toolbox.getColumnWidth() - LEAST_ROOM);
    const isNew = width !== palette.getWidth();
    palette.setWidth(width);
    // It places everything as well.
    kit.svgResize(workspace);
    if (isNew) {
      // In right-to-left languages its blocks hang on the far edge.
      palette.reflow();
      workspace.resize();
    }
    this.#element.style.setProperty("--palette-end", `${toolbox.getWidth()}px`);
    // It lies above the page, and its block may have moved.
    kit.FieldTextInput.edited?.stayInPlace();
  }

  /** Follows the pointer from a press on the palette's edge to its release. */
  startFlyoutResize(press: PointerEvent): void {
    if (press.button !== 0) return;
    press.preventDefault();
    press.stopPropagation();
    // The pointer keeps the look of the edge wherever it goes.
    (press.target as Element).setPointerCapture(press.pointerId);
    const { kit, workspace } = this.#context;
    // An open menu would stay where its block has been.
    kit.hideChaff();
    const start = workspace.getFlyout().getWidth();
    const side = workspace.RTL ? -1 : 1;
    const handleFlyoutResizeMove = (event: PointerEvent) => {
      // Another finger.
      if (event.pointerId !== press.pointerId) return;
      event.preventDefault();
      this.#flyoutWidth = clampFlyoutWidth(start + side * (event.clientX - press.clientX));
      setStoredBlockFlyoutWidth(this.#flyoutWidth);
      this.applyFlyoutWidth();
    };
    const stop = () => {
      document.body.classList.remove("blocks-flyout-resizing");
      document.removeEventListener("pointermove", handleFlyoutResizeMove);
      for (const type of ends) document.removeEventListener(type, handleEnd);
      this.#stopFlyoutResize = () => {};
    };
    const ends = ["pointerup", "pointercancel"] as const;
    const handleEnd = ({ pointerId }: PointerEvent) => pointerId === press.pointerId && stop();
    this.#stopFlyoutResize = stop;
    document.body.classList.add("blocks-flyout-resizing");
    document.addEventListener("pointermove", handleFlyoutResizeMove);
    for (const type of ends) document.addEventListener(type, handleEnd);
  }

  #stopFlyoutResize = (): void => {};

  dispose(): void {
    this.#stopFlyoutResize();
  }
}
