import type { StandaloneBlocks } from "#runtime/machine/scripts.ts";
import { blockToXml } from "#runtime/model/block-xml.ts";
import { putDownComments } from "#runtime/model/carried-comments.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { clamp } from "#widgets/geometry.ts";
import { fetchBackpackJson } from "../../lib/backpack/fetch-body.ts";
import { blockEditorLoader } from "../../lib/block-editor/loader.ts";
import { findTopBlock } from "../../lib/drag/scripts.ts";
import { guiLog } from "../../lib/log.ts";
import type { AssetDragState } from "../../reducers/asset-drag.ts";

/** Copies a script from the backpack to where it was let go. */
export async function dropBackpackScript(vm: VirtualMachine, { currentOffset, payload }: AssetDragState) {
  const kit = blockEditorLoader.get();
  const workspace = kit.getCodeWorkspace();
  const target = vm.editingTarget;
  if (!workspace || !target || !currentOffset) return;
  // Where that is must be known before the user scrolls on.
  const origin = workspace.getParentSvg().getBoundingClientRect();
  const { absoluteLeft, absoluteTop, viewWidth } = workspace.getMetrics();
  const { scale, scrollX, scrollY, RTL: isRtl } = workspace;
  // The palette takes it too, but would hide it.
  const x = (clamp(currentOffset.x - origin.left - absoluteLeft, 0, viewWidth) - scrollX) / scale;
  const y = (currentOffset.y - origin.top - absoluteTop - scrollY) / scale;
  try {
    const script = (await fetchBackpackJson((payload as { bodyUrl: string }).bodyUrl)) as StandaloneBlocks;
    const blocks = await vm.importBlocks(script);
    const top = findTopBlock(blocks);
    if (!top) return;
    Object.assign(top, { x: isRtl ? -x : x, y });
    // The user may have gone on to another sprite.
    if (vm.editingTarget !== target) await vm.shareBlocksToTarget(blocks, target.id);
    else {
      const comments = putDownComments(blocks);
      const records = Object.fromEntries(blocks.map((block) => [block.id, block]));
      kit.Clipboard.insert(kit.Xml.textToDom(blockToXml(records, top.id, comments)));
    }
  } catch (error) {
    guiLog.error("The script could not be taken out of the backpack:", error);
  }
}
