import type { Kit } from "#block-kit/kit.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import { element } from "#runtime/util/element.ts";
import { wrapMethod } from "../../../lib/wrapped-methods.ts";

/** On the element around the workspace: the page's own code writes its classes anew. */
const MARK = "zaPalette";

/** The palette of one workspace, which slides behind the category menu and out again. Nothing else moves. */
export class HidingPalette {
  isOpen = true;
  /** Covers the place of the palette, so that pointing there can open it. */
  readonly placeholder = element("div", "za-flyout-placeHolder");
  readonly #around: HTMLElement;
  readonly #withdrawals: (() => void)[];
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    readonly workspace: CodeWorkspace,
    private readonly kit: Kit,
  ) {
    const palette = workspace.getFlyout();
    const injected = workspace.getInjectionDiv() as HTMLElement;
    this.#around = injected.parentElement!;
    injected.append(this.placeholder);
    const place = () => {
      const { style } = this.#around;
      style.setProperty("--za-flyout-width", `${palette.width_}px`);
      style.setProperty("--za-flyout-x", `${palette.getX()}px`);
      style.setProperty(
        "--za-flyout-y",
        `${workspace.getToolbox().isAbove_ ? workspace.getToolbox().getHeight() : 0}px`,
      );
    };
    this.#withdrawals = [
      wrapMethod(palette, "position", (next) => {
        next();
        place();
      }),
      // Where nothing is to be seen, nothing deletes what is dropped.
      wrapMethod(palette, "getClientRect", (next) => (this.isOpen ? next() : null)),
    ];
    place();
  }

  /** Takes so many seconds. */
  slide(isOpen: boolean, duration: number): void {
    if (isOpen === this.isOpen) return;
    this.isOpen = isOpen;
    const { dataset, style } = this.#around;
    style.setProperty("--za-flyout-speed", `${duration}s`);
    dataset[MARK] = isOpen ? "open" : "closed";
    this.workspace.recordCachedAreas();
    clearTimeout(this.#timer);
    // A palette on its way is not yet where drops delete.
    if (isOpen) this.#timer = setTimeout(() => this.workspace.recordCachedAreas(), duration * 1000);
  }

  /** The user is writing into one of its blocks or choosing from its menu, wherever the pointer is. */
  get isInUse(): boolean {
    const palette = this.workspace.getFlyout();
    const owner = this.kit.DropDownDiv.getOwnerBlock();
    return owner?.workspace === palette.getWorkspace() || !!palette.svgGroup_?.querySelector(".blocklyEditing");
  }

  dispose(): void {
    clearTimeout(this.#timer);
    this.isOpen = true;
    for (const withdraw of this.#withdrawals) withdraw();
    this.placeholder.remove();
    delete this.#around.dataset[MARK];
    for (const name of ["width", "x", "y", "speed"]) this.#around.style.removeProperty(`--za-flyout-${name}`);
    this.workspace.recordCachedAreas();
  }
}
