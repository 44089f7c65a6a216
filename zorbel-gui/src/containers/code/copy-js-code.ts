import type { Gesture } from "#block-kit/drag/gesture.ts";
import type { Kit } from "#block-kit/kit.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { guiLog } from "../../lib/log.ts";

/** What the compiler has made of the script, or the block's id while there is nothing. */
async function copyJsCode(vm: VirtualMachine, blockId: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(vm.getBlockCompiledSource(blockId) || blockId);
  } catch (error) {
    guiLog.error("Failed to copy to clipboard:", error);
  }
}

let isInstalled = false;

/** The menu of the first block of a script offers the code that the compiler has made of it. */
export function installCopyJsCodeMenu(kit: Kit, vm: VirtualMachine): void {
  if (isInstalled) return;
  isInstalled = true;
  const { ContextMenu } = kit;
  const { show } = ContextMenu;
  ContextMenu.show = (event, items, rtl) => {
    const gesture = kit.getCodeWorkspace()?.currentGesture_ as unknown as Gesture | null | undefined;
    const block = gesture?.targetBlock_;
    if (block && !block.getPreviousBlock()) {
      const callback = () => void copyJsCode(vm, block.id);
      items.push({ text: "Copy JS Code", separator: true, callback });
    }
    show.call(ContextMenu, event, items, rtl);
  };
}
