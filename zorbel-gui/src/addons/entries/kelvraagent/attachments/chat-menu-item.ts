import type { Kit } from "#block-kit/kit.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { msg } from "../texts.ts";

/** What the event "kelvraagent-add-context" brings. */
export interface AddedContext {
  content: string;
  targetId?: string;
  blockId?: string;
  name?: string;
}

const EVENT = "kelvraagent-add-context";

interface Registration {
  kit: Kit;
  vm: VirtualMachine;
  /** Opens the agent's window and puts `contextAttachment(context, vm)` with what goes along with the next message. */
  onAdd: (context: AddedContext) => void;
}

/**
 * Offers the blocks of the code area to the agent by their menu, and listens to other scripts that do the same. Gives what
 * ends it. Small, since it is there before the agent is.
 */
export function registerAddToChatMenuItem({ kit, onAdd, vm }: Registration): () => void {
  const handle = kit.ContextMenu?.addDynamicMenuItem(
    (items, block) =>
      block ? [...items, { text: msg("blocks.add-to-chat"), callback: () => add(vm, block.id) }] : items,
    // Beside the editor's own, whichever add-on is there first.
    { targetNames: ["blocks"], place: -1 },
  );
  const handleAdded = (event: Event) => {
    const context = (event as CustomEvent<Partial<AddedContext> | null>).detail;
    if (typeof context?.content === "string" && context.content) onAdd(context as AddedContext);
  };
  window.addEventListener(EVENT, handleAdded);
  return () => {
    if (handle) kit.ContextMenu.deleteDynamicMenuItem(handle);
    window.removeEventListener(EVENT, handleAdded);
  };
}

async function add(vm: VirtualMachine, blockId: string): Promise<void> {
  const targetId = vm.editingTarget?.id;
  const { stackAsUcf } = await import("./block-attachments.ts");
  const content = stackAsUcf(vm, blockId);
  if (!content) return;
  const detail: AddedContext = { content, targetId, blockId, name: msg("blocks.selected") };
  window.dispatchEvent(new CustomEvent(EVENT, { detail }));
}
