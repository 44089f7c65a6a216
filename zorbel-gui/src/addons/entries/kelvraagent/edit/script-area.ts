import type { WorkspaceSvg } from "blockly/core";
import type { Kit } from "#block-kit/kit.ts";
import { blockToXml } from "#runtime/model/block-xml.ts";
import { Comment } from "#runtime/model/comment.ts";
import { type BlockRecord, idMap } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import { linkVariables } from "#runtime/model/variable-references.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../../../lib/addon-hooks.ts";
import { codeHooks } from "../../../../lib/editor-hooks/code.ts";
import type { UcfBlock } from "../ucf/types.ts";

/** Where the scripts of a target are changed: in the code area, or in the runtime while there is none. */
interface ScriptArea {
  syncMode: "workspace" | "vm-direct";
  add(xml: string): void;
  remove(id: string): void;
  end(): void;
}

function inWorkspace(kit: Kit, workspace: WorkspaceSvg): ScriptArea {
  const outer = kit.Events.getGroup();
  if (!outer) kit.Events.setGroup(true);
  return {
    syncMode: "workspace",
    add: (xml) => void kit.Xml.domToWorkspace(kit.Xml.textToDom(`<xml>${xml}</xml>`), workspace),
    remove: (id) => workspace.getBlockById(id)?.dispose(false),
    end: () => {
      kit.Events.setGroup(outer);
      // A hidden window draws no frames, in which events go out otherwise.
      kit.Events.flush();
    },
  };
}

function inRuntime(vm: VirtualMachine, { blocks }: Target): ScriptArea {
  return {
    syncMode: "vm-direct",
    add: (xml) => blocks.blocklyListen({ type: "create", xml }),
    remove: (id) => blocks.blocklyListen({ type: "delete", blockId: id }),
    end: () => vm.refreshWorkspace(),
  };
}

const xmlOf = (target: Target, id: string): string => target.blocks.blockToXML(id, target.comments);

/** The text of new blocks as the code area reads it. What their names mean is looked up in the project. */
function newXml(blocks: readonly UcfBlock[], target: Target): string {
  const records = idMap<BlockRecord>();
  const comments = idMap<Comment>();
  for (const { commentText = "", ...block } of blocks) {
    // A hat for clicks bears another name on the stage.
    const isClickHat = target.isStage && block.opcode === "event_whenthisspriteclicked";
    records[block.id] = { ...block, opcode: isClickHat ? "event_whenstageclicked" : block.opcode } as BlockRecord;
    if (!commentText.trim()) continue;
    const comment = new Comment(null, block.id, commentText, null, null, 200, 160, false);
    comments[comment.id] = comment;
    records[block.id]!.comment = comment.id;
  }
  linkVariables(Object.values(records), target);
  return blocks
    .filter(({ topLevel }) => topLevel)
    .map(({ id }) => blockToXml(records, id, comments))
    .join("");
}

/** One script that goes, comes, or takes the place of another. */
export interface ScriptChange {
  /** Id of the top block of the script that goes. */
  removed?: string;
  added?: readonly UcfBlock[];
}

export interface AppliedChanges {
  syncMode: ScriptArea["syncMode"];
  /** Brings the scripts back as they were. */
  takeBack(): Promise<void>;
}

/** Carries out all changes of one target as one step for undo, or none of them. */
export async function changeScripts(
  vm: VirtualMachine,
  target: Target,
  changes: readonly ScriptChange[],
): Promise<AppliedChanges> {
  const open = async () => {
    const workspace = await codeHooks.showTarget(target.id);
    return workspace && AddonHooks.blockly ? inWorkspace(AddonHooks.blockly, workspace) : inRuntime(vm, target);
  };
  const area = await open();
  const done: { removed?: { id: string; xml: string }; added?: string }[] = [];
  const undo = (within: ScriptArea) => {
    for (const { added, removed } of done.reverse()) {
      if (added) within.remove(added);
      if (removed && !target.blocks.getBlock(removed.id)) within.add(removed.xml);
    }
  };
  try {
    for (const { added = [], removed } of changes) {
      const step: (typeof done)[number] = {};
      done.push(step);
      // The new script stands before the old one goes.
      if (added.length) {
        const top = added.find(({ topLevel }) => topLevel)!;
        const old = removed ? target.blocks.getBlock(removed) : undefined;
        const placed = old
          ? added.map((block) => (block === top ? { ...block, x: old.x ?? 50, y: old.y ?? 50 } : block))
          : added;
        step.added = top.id;
        area.add(newXml(placed, target));
      }
      if (removed) {
        step.removed = { id: removed, xml: xmlOf(target, removed) };
        area.remove(removed);
      }
    }
  } catch (error) {
    undo(area);
    throw error;
  } finally {
    area.end();
  }
  return {
    syncMode: area.syncMode,
    async takeBack() {
      const again = await open();
      try {
        undo(again);
      } finally {
        again.end();
      }
    },
  };
}
