import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { asOneStep } from "../one-step.ts";
import { parseCode } from "./code.ts";
import type { CustomBlock } from "./custom-block.ts";

const ofType = (workspace: Blockly.Workspace, type: string) =>
  workspace.getBlocksByType(type, false) as unknown as CustomBlock[];

/** The custom block as it reads: its labels and the names of its arguments. */
function readableName({ procCode_, displayNames_ }: CustomBlock): string {
  let index = 0;
  return parseCode(procCode_)
    .map((part) => ("label" in part ? part.label : (displayNames_[index++] ?? "")))
    .join(" ");
}

/**
 * The calls that would lose their definition with a block, after the user has agreed to delete them too; null
 * when he has not. `heal` leaves what follows the block.
 */
export function callsToDeleteWith(block: BlockSvg, heal: boolean): BlockSvg[] | null {
  const { workspace } = block;
  const next = heal ? block.getNextBlock()?.getDescendants(false) : undefined;
  const left = new Set(next);
  const going = new Set(block.getDescendants(false).filter((each) => !left.has(each)));
  const found: BlockSvg[] = [];
  for (const prototype of going) {
    if (prototype.type !== "procedures_prototype") continue;
    const code = (prototype as CustomBlock).getProcCode();
    const stays = (other: CustomBlock) => other.getProcCode() === code && !going.has(other);
    if (ofType(workspace, "procedures_prototype").some(stays)) continue;
    const calls = ofType(workspace, "procedures_call").filter(stays);
    const question = Blockly.Msg.DELETE_PROCEDURE_CONFIRMATION.replace("%1", String(calls.length)).replace(
      "%2",
      // A dollar sign in the name means nothing.
      () => readableName(prototype as CustomBlock),
    );
    if (calls.length && !window.confirm(question)) return null;
    found.push(...calls);
  }
  return found;
}

/** Takes away blocks that were left behind, each out of its script. */
export function deleteCalls(calls: readonly BlockSvg[]): void {
  for (const call of calls) if (!call.isDeadOrDying()) call.dispose(true);
}

/** Deletes a block for the user, who is asked when others need it; tells whether it went. */
export function deleteByHand(block: BlockSvg, heal: boolean): boolean {
  const calls = callsToDeleteWith(block, heal);
  if (!calls) return false;
  asOneStep(() => {
    block.dispose(heal, true);
    deleteCalls(calls);
  });
  return true;
}
