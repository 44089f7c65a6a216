import type { Kit } from "#block-kit/kit.ts";
import { argumentKinds } from "#block-kit/procedures/code.ts";
import type { CustomBlock } from "#block-kit/procedures/custom-block.ts";
import type { BlockUtility } from "#runtime/engine/block-utility.ts";
import type { Thread } from "#runtime/engine/thread.ts";
import { codeHooks } from "../../lib/editor-hooks/code.ts";
import { wrapMethod } from "../../lib/wrapped-methods.ts";
import { offerBlock } from "./block-palette.ts";
import { stateBridge } from "./state-bridge.ts";
import type { AddonTab } from "./tab.ts";

export interface AddonBlockOptions {
  /** Names of the arguments, one for each "%s", "%n" and "%b" of the code. */
  args: readonly string[];
  /** What the block shows in place of its code. */
  displayName?: string;
  callback: (args: Record<string, unknown>, thread: Thread) => void;
}

const vm = () => stateBridge.state.zorbelGui.vm;

/** The text on the block: the wanted one, if it has the same arguments as the code. */
function nameToShow(code: string, wanted: string | undefined): string {
  if (!wanted) return code;
  const name = wanted.replace(/([^\s\\])(?=%[nbs])/g, "$1 ");
  if (argumentKinds(name).join() === argumentKinds(code).join()) return name;
  console.warn(`displayName ${name} for ${code} has invalid arguments, ignoring it.`);
  return code;
}

/** Gives blocks of add-ons their colours and names. */
function changeBlocks(kit: Kit): void {
  wrapMethod(kit.Blocks.procedures_call as CustomBlock, "createAllInputs_", function (next, slots) {
    const code = this.procCode_;
    const addonBlock = vm().getAddonBlock(code);
    if (!addonBlock) return next(slots);
    const { primary, secondary, tertiary, quaternary } =
      stateBridge.state.zorbelGui.theme.theme.getBlockColors().addons;
    // Before there are slots, which are outlined in the colour of their block.
    this.setColour(primary, secondary, tertiary, quaternary);
    // There is no definition to go to or to change.
    this.customContextMenu = undefined;
    this.procCode_ = addonBlock.displayName || code;
    try {
      next(slots);
    } finally {
      this.procCode_ = code;
    }
  });
}

let blocksChanged: Promise<void> | null = null;

/** Makes a block that runs a function of the add-on. */
export function addBlock(tab: AddonTab, procedureCode: string, options: AddonBlockOptions): void {
  const { args, callback, displayName } = options;
  if (argumentKinds(procedureCode).length !== args.length) {
    throw new Error("Procedure code and argument list do not match");
  }
  vm().addAddonBlock({
    procedureCode,
    arguments: [...args],
    displayName: nameToShow(procedureCode, displayName),
    callback: (values, util) => callback(values, (util as BlockUtility).thread),
  });
  blocksChanged ??= tab.traps.getBlockly().then(changeBlocks);
  void blocksChanged.then(() => {
    // The project may have such blocks already.
    codeHooks.refresh({ blocks: true });
    offerBlock(tab, procedureCode);
  });
}
