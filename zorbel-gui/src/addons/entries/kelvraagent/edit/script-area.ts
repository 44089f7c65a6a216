import type { WorkspaceSvg } from "blockly/core";
import type { Kit } from "#block-kit/kit.ts";
import { isMouth } from "#runtime/blocks/catalog.ts";
import { blockToXml } from "#runtime/model/block-xml.ts";
import { Comment } from "#runtime/model/comment.ts";
import { type BlockRecord, idMap, type Mutation } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import type { Variable } from "#runtime/model/variable.ts";
import { linkVariables } from "#runtime/model/variable-references.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../../../lib/addon-hooks.ts";
import { codeHooks } from "../../../../lib/editor-hooks/code.ts";
import { messageOf } from "../message-of.ts";
import { commentLines } from "../ucf/comments.ts";
import type { UcfBlock } from "../ucf/types.ts";
import { keepIds } from "./keep-ids.ts";

/** Where the scripts of a target are changed: in the code area, or in the runtime while there is none. */
interface ScriptArea {
  syncMode: "workspace" | "vm-direct";
  add(xml: string): void;
  has(id: string): boolean;
  remove(id: string): void;
  forget(variable: Variable): void;
  end(): void;
}

function inWorkspace(kit: Kit, workspace: WorkspaceSvg): ScriptArea {
  const outer = kit.Events.getGroup();
  if (!outer) kit.Events.setGroup(true);
  return {
    syncMode: "workspace",
    add: (xml) => void kit.Xml.domToWorkspace(kit.Xml.textToDom(`<xml>${xml}</xml>`), workspace),
    has: (id) => workspace.getBlockById(id) !== null,
    remove: (id) => workspace.getBlockById(id)?.dispose(false),
    forget: ({ id }) => {
      const variables = workspace.getVariableMap();
      const variable = variables.getVariableById(id);
      if (variable) variables.deleteVariable(variable);
    },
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
    has: (id) => blocks.getBlock(id) !== undefined,
    remove: (id) => blocks.blocklyListen({ type: "delete", blockId: id }),
    forget: ({ id }) => vm.runtime.getTargetForStage()?.deleteVariable(id),
    end: () => vm.refreshWorkspace(),
  };
}

const xmlOf = (target: Target, id: string): string => target.blocks.blockToXML(id, target.comments);

/** The comments of a script that goes, for those of the next one that say the same. */
function commentsOfScript({ blocks, comments }: Target, script: string | undefined): Comment[] {
  if (!script) return [];
  return blocks.collectBlocks(script).flatMap((id) => comments[blocks.getBlock(id)!.comment ?? ""] ?? []);
}

/** Blocks that fill slots of others. The text has no place for their comments. */
const inSlots = (blocks: readonly UcfBlock[]): ReadonlySet<string | null> =>
  new Set(
    blocks.flatMap(({ inputs, opcode }) =>
      Object.values(inputs).flatMap(({ block, name }) => (isMouth(opcode, name) ? [] : [block])),
    ),
  );

/** A call has the shape that fits where it stands; its text need not tell. */
function shapedCall({ mutation, next, parent }: BlockRecord, isHeld: boolean): Mutation | undefined {
  if (!mutation || (!isHeld && !next && !parent)) return mutation;
  const { isreporter: _shape, ...others } = mutation;
  return isHeld ? { ...others, isreporter: "true" } : others;
}

/** Comments that read alike are the same one: the text of a script has no blanks at the ends of its lines. */
const wordsOf = (text: string): string => commentLines(text).join("\n");

/**
 * The text of new blocks as the code area reads it, and the variables that had to be made: what names mean is looked up in
 * the project.
 */
function newXml(
  blocks: readonly UcfBlock[],
  target: Target,
  former: Comment[],
): { xml: string; variables: Variable[] } {
  const records = idMap<BlockRecord>();
  const comments = idMap<Comment>();
  const held = inSlots(blocks);
  const add = (comment: Comment, blockId: string) => {
    comments[comment.id] = comment;
    records[blockId]!.comment = comment.id;
  };
  for (const { commentText = "", ...block } of blocks) {
    // A hat for clicks bears another name on the stage.
    const isClickHat = target.isStage && block.opcode === "event_whenthisspriteclicked";
    records[block.id] = { ...block, opcode: isClickHat ? "event_whenstageclicked" : block.opcode } as BlockRecord;
    if (block.opcode === "procedures_call") records[block.id]!.mutation = shapedCall(block, held.has(block.id));
    // Nor has the text a place for empty ones.
    const kept = former.find(({ blockId, text }) => blockId === block.id && (held.has(block.id) || !text.trim()));
    if (kept) add(kept, block.id);
    if (!commentText.trim()) continue;
    // The user's sizes and places stay; new ones are closed, since open they take more room than the script.
    const index = former.findIndex(({ text }) => wordsOf(text) === wordsOf(commentText));
    const [old] = index < 0 ? [] : former.splice(index, 1);
    const { text = commentText, x = null, y = null, width = 200, height = 160, minimized = true } = old ?? {};
    const comment = new Comment(old?.id ?? null, block.id, text, x, y, width, height, minimized);
    add(comment, block.id);
  }
  const variables = linkVariables(Object.values(records), target);
  const tops = blocks.filter(({ topLevel }) => topLevel);
  return { xml: tops.map(({ id }) => blockToXml(records, id, comments)).join(""), variables };
}

/** One script that goes, comes, or takes the place of another. */
export interface ScriptChange {
  /** Id of the top block of the script that goes. */
  removed?: string;
  /** Blocks that say the same as one that goes, or stand in its place, get its id. */
  added?: UcfBlock[];
  /** What its text calls it. */
  marker?: string;
}

export interface AppliedChanges {
  syncMode: ScriptArea["syncMode"];
  /** Brings the scripts back as they were. */
  takeBack(): void;
}

/** What was done for one change. */
interface Step {
  removed?: { id: string; xml: string };
  added?: string;
  variables?: Variable[];
}

/** Carries out all changes of one target as one step for undo, or none of them. */
export function changeScripts(vm: VirtualMachine, target: Target, changes: readonly ScriptChange[]): AppliedChanges {
  let syncMode: ScriptArea["syncMode"] = "vm-direct";
  let stepCount: number | undefined;
  const within = (edit: (area: ScriptArea) => void, isReturn = false) =>
    codeHooks.editTarget(target.id, (workspace) => {
      const steps = workspace?.getUndoStack() ?? [];
      stepCount ??= steps.length;
      let isUndone = true;
      const kit = AddonHooks.blockly;
      const area = workspace && kit ? inWorkspace(kit, workspace) : inRuntime(vm, target);
      syncMode = area.syncMode;
      try {
        edit(area);
        isUndone = isReturn;
      } finally {
        area.end();
        // What came to nothing is no step for the user.
        if (isUndone) steps.splice(stepCount);
      }
    });
  const done: Step[] = [];
  const undo = (area: ScriptArea) => {
    for (const { added, removed, variables = [] } of done.splice(0).reverse()) {
      if (added) area.remove(added);
      for (const variable of variables) area.forget(variable);
      if (removed && !area.has(removed.id)) area.add(removed.xml);
    }
  };
  within((area) => {
    for (const change of changes) {
      const step: Step = {};
      done.push(step);
      try {
        apply(area, target, change, step);
      } catch (error) {
        undo(area);
        throw new Error(`${nameFailure(change)}: ${messageOf(error).replace(/\.?$/, ".")}`);
      }
    }
  });
  return { syncMode, takeBack: () => within(undo, true) };
}

function nameFailure({ added, marker = "", removed }: ScriptChange): string {
  const verb = added ? (removed ? "replace" : "insert") : "delete";
  return `Failed to ${verb} script ${marker}`.trim();
}

function apply(area: ScriptArea, target: Target, { added = [], removed }: ScriptChange, step: Step): void {
  const comments = commentsOfScript(target, removed);
  if (removed) {
    // The code area cannot show every script that a file may hold.
    if (!area.has(removed)) throw new Error("The editor does not show this script, so it cannot be changed.");
    if (added.length) keepIds(target.blocks._blocks, removed, added);
  }
  const { xml, variables } = newXml(added, target, comments);
  step.variables = variables;
  if (removed) {
    step.removed = { id: removed, xml: xmlOf(target, removed) };
    area.remove(removed);
  }
  if (xml) {
    step.added = added.find(({ topLevel }) => topLevel)!.id;
    area.add(xml);
  }
}
