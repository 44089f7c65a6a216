/*
 * Offers to delete a loaded extension when its category in the toolbox is right-clicked, and
 * carries that out. The listener takes the id from the clicked row; the handler refuses while a
 * block of the project belongs to the extension, then asks, and hands the removal over as a step
 * that can be restored. Blocks and monitors are matched to extensions by the ids that are loaded
 * at that moment, so these lookups have to come before the extension is dropped.
 */
import type { MessageDescriptor } from "react-intl";
import { dropExtension, loadExtensions } from "#runtime/serialise/extensions.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { formatText } from "../../lib/format-text.ts";
import { guiLog } from "../../lib/log.ts";
import { deleteRestorably } from "../../lib/undo/restore-deletion.ts";
import { forgetExtensionBlocks } from "./extension-blocks.ts";
import type { CodeAreaContext } from "./workspace.ts";

const messages = {
  remove: { id: "pq.extensionMenu.remove", defaultMessage: "Delete Extension", description: "Menu of a category" },
  inUse: {
    id: "pq.extensionMenu.inUse",
    defaultMessage:
      "Cannot delete extension: Extension blocks are still in use in this project. Remove all blocks using this extension first.",
    description: "Alert",
  },
  confirm: {
    id: "pq.extensionMenu.confirm",
    defaultMessage: "Are you sure you want to remove this extension?",
    description: "Question",
  },
  failed: {
    id: "pq.extensionMenu.failed",
    defaultMessage: "Failed to remove extension: {error}",
    description: "Alert",
  },
} satisfies Record<string, MessageDescriptor>;

/** The loaded extension to which a block belongs. Of two ids that begin its opcode, the longer one. */
function extensionOf(vm: VirtualMachine, opcode: string): string | undefined {
  // The underscore keeps "pen" from claiming "pencil_draw". With "pen" and "pen_plus" loaded,
  // "pen_plus_dot" passes for both, and the sort puts "pen_plus" first. Without a match the result
  // is undefined.
  const ids = vm.runtime._blockInfo.map(({ id }) => id).filter((id) => opcode.startsWith(`${id}_`));
  return ids.sort((one, other) => other.length - one.length)[0];
}

function checkExtensionUsage(vm: VirtualMachine, id: string): boolean {
  // Goes through the blocks of all targets, not just of the one being edited, and stops at the
  // first hit.
  return vm.runtime.targets.some(({ blocks }) =>
    Object.values(blocks._blocks).some(({ opcode }) => extensionOf(vm, opcode) === id),
  );
}

/** Takes an extension out of the project after a question, unless its blocks are used. */
function handleDeleteExtension({ kit, store, vm }: CodeAreaContext, id: string): void {
  if (checkExtensionUsage(vm, id)) {
    alert(formatText(messages.inUse));
    return;
  }
  if (!confirm(formatText(messages.confirm))) return;
  const { runtime } = vm;
  const remove = () => {
    // Collected into an array first, because the loop below removes from the state that is read
    // here.
    const monitors = [...runtime.getMonitorState().values()].filter(({ opcode }) => extensionOf(vm, opcode) === id);
    for (const monitor of monitors) runtime.monitors.remove(monitor.id);
    const record = runtime._blockInfo.find((info) => info.id === id);
    // Read before the drop, so the id still stands in its old place and restoring can put it back
    // there.
    const order = runtime._blockInfo.map((info) => info.id);
    const urls = new Map(Object.entries(runtime.extensionManager.getExtensionURLs()));
    dropExtension(runtime, id);
    if (record) forgetExtensionBlocks(kit, record);
    runtime.emitProjectChanged();
    return async () => {
      const isStillOpen = vm.rememberProject();
      await loadExtensions({ ids: new Set([id]), urls, missing: new Set() }, runtime);
      // Loading takes time: another project may have been opened meanwhile, or the extension may
      // not have come. Its monitors are then not brought back either.
      if (!isStillOpen() || !runtime.extensionManager.isExtensionLoaded(id)) return;
      runtime.extensionManager.arrangeExtensions(order);
      for (const monitor of monitors) runtime.requestAddMonitor(monitor);
      runtime.emitProjectChanged();
    };
  };
  try {
    deleteRestorably(store, "", remove);
    guiLog.info(`Extension ${id} removed successfully`);
  } catch (error) {
    guiLog.error(`Failed to remove extension ${id}:`, error);
    alert(formatText(messages.failed, { error: (error as Error).message }));
  }
}

/** A right click on the category of an extension offers to delete it. */
export function installExtensionMenu(context: CodeAreaContext): void {
  const { kit, vm, workspace } = context;
  workspace.getToolbox().HtmlDiv.addEventListener("contextmenu", (event) => {
    const row = (event.target as Element).closest<HTMLElement>(".zorbelCategoryMenuRow");
    const id = row?.dataset.categoryId;
    // Leaves before preventDefault, so a right click on other categories is not held up here.
    if (!row || !id || !vm.extensionManager.isExtensionLoaded(id)) return;
    event.preventDefault();
    event.stopPropagation();
    const text = formatText(messages.remove);
    // At the pointer it would cover the name of what is to be deleted.
    const { left, right, bottom } = row.getBoundingClientRect();
    // Only the position differs from the real click: the lower corner of the row on the side where
    // reading starts.
    const place = new MouseEvent(event.type, { clientX: workspace.RTL ? right : left, clientY: bottom });
    kit.ContextMenu.show(place, [{ text, callback: () => handleDeleteExtension(context, id) }], workspace.RTL);
  });
}
