import type { StandaloneBlocks } from "#runtime/machine/scripts.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { fetchBackpackJson } from "../../lib/backpack/fetch-body.ts";
import { blockEditorLoader } from "../../lib/block-editor/loader.ts";
import { findTopBlock } from "../../lib/drag/scripts.ts";
import { guiLog } from "../../lib/log.ts";
import type { AssetDragState } from "../../reducers/asset-drag.ts";

/** Copies a script from the backpack to where it was let go. */
export async function dropBackpackScript(vm: VirtualMachine, { currentOffset, payload }: AssetDragState) {
  const workspace = blockEditorLoader.get().getCodeWorkspace();
  const target = vm.editingTarget;
  if (!workspace || !target || !currentOffset) return;
  // Where that is must be known before the user scrolls on.
  const origin = workspace.getParentSvg().getBoundingClientRect();
  const { absoluteLeft, absoluteTop } = workspace.getMetrics();
  const { scale, scrollX, scrollY, RTL: isRtl } = workspace;
  const x = (currentOffset.x - origin.left - absoluteLeft - scrollX) / scale;
  const y = (currentOffset.y - origin.top - absoluteTop - scrollY) / scale;
  try {
    const script = (await fetchBackpackJson((payload as { bodyUrl: string }).bodyUrl)) as StandaloneBlocks;
    const top = findTopBlock(script);
    if (top) Object.assign(top, { x: isRtl ? -x : x, y });
    await vm.shareBlocksToTarget(script, target.id);
    vm.refreshWorkspace();
  } catch (error) {
    guiLog.error("The script could not be taken out of the backpack:", error);
  }
}
