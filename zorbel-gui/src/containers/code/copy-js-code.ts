import type { Kit } from "#block-kit/kit.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { formatText } from "../../lib/format-text.ts";
import { guiLog } from "../../lib/log.ts";

const message = {
  id: "pq.blockMenu.copyJsCode",
  defaultMessage: "Copy JS Code",
  description: "Menu of a block: copies what the compiler has made of the script",
};

/** What the compiler has made of the script, or the block's id while there is nothing. */
async function copyJsCode(vm: VirtualMachine, blockId: string): Promise<void> {
  let code: string | null;
  try {
    code = vm.getBlockCompiledSource(blockId);
  } catch (error) {
    guiLog.error("Error getting compiled JavaScript code:", error);
    return;
  }
  if (!code) guiLog.warn("No compiled JavaScript code available for block,copy id to clipboard:", blockId);
  await navigator.clipboard
    .writeText(code || blockId)
    .catch((error) => guiLog.error("Failed to copy to clipboard:", error));
}

let isInstalled = false;

/** The menu of the first block of a script offers the code that the compiler has made of it. */
export function installCopyJsCodeMenu(kit: Kit, vm: VirtualMachine): void {
  if (isInstalled) return;
  isInstalled = true;
  kit.ContextMenu.addDynamicMenuItem(
    (items, block) => {
      if (!block || block.getPreviousBlock()) return items;
      const text = formatText(message);
      return [...items, { text, separator: true, callback: () => void copyJsCode(vm, block.id) }];
    },
    { targetNames: ["blocks", "flyout"], place: 1 },
  );
}
