import type { Blocks } from "#runtime/model/blocks.ts";
import type { Target } from "#runtime/model/target.ts";
import { element } from "#runtime/util/element.ts";
import type { AddonPublicAPI } from "../../api.ts";
import { BlockRef, WorkspaceNavigator } from "../../shared/workspace-navigator.ts";
import { BlockPreviews } from "./block-preview.ts";
import { getTargetInfo, type TargetInfo } from "./target-info.ts";

/** What the window offers to its tabs. */
export class DebugInterface {
  private readonly previews: BlockPreviews;
  private readonly navigator: WorkspaceNavigator;

  constructor(private readonly api: AddonPublicAPI) {
    this.previews = new BlockPreviews(api);
    this.navigator = new WorkspaceNavigator(api.addon);
  }

  /** Where a block of a sprite is kept; clicked blocks of the palette run too. */
  blocksWith(target: Target | undefined, blockId: string): Blocks | null {
    const { flyoutBlocks } = this.api.addon.tab.traps.vm.runtime;
    return [target?.blocks, flyoutBlocks].find((blocks) => blocks?.getBlock(blockId)) ?? null;
  }

  getTargetInfo(target: Target | undefined): TargetInfo {
    return getTargetInfo(target, this.api.msg);
  }

  createBlockPreview(target: Target | undefined, blockId: string): HTMLElement | null {
    const blocks = this.blocksWith(target, blockId);
    return blocks && this.previews.create(blocks, blockId);
  }

  /** The name of a sprite. A press on it shows the block. */
  createBlockLink({ exists, name, originalId }: TargetInfo, blockId: string): HTMLElement {
    const link = element("a", "za-debugger-log-link", name);
    if (!exists) {
      link.classList.add("za-debugger-log-link-unknown");
      return link;
    }
    Object.assign(link, { role: "button", tabIndex: 0, draggable: false });
    const show = () => this.showBlock(originalId, blockId);
    // The row may be gone before the button is let go.
    link.addEventListener("mousedown", ({ button }) => button === 0 && show());
    link.addEventListener("click", ({ detail }) => detail === 0 && show());
    return link;
  }

  private showBlock(targetId: string, blockId: string): void {
    const isKnown = this.api.addon.tab.traps.vm.runtime.getTargetById(targetId);
    void this.navigator.scrollBlockIntoView(isKnown ? new BlockRef({ id: targetId }, { id: blockId }) : blockId);
  }
}
