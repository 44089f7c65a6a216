import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { WorkspaceComment } from "#block-kit/comments/comment.ts";
import type { Kit } from "#block-kit/kit.ts";
import type { VariableMap } from "#block-kit/variables.ts";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { Translate } from "../../api.ts";
import { columnsOf, placesIn, type Script } from "./columns.ts";

interface Room {
  kit: Kit;
  msg: Translate;
  vm: VirtualMachine;
  workspace: CodeWorkspace;
}

/** In milliseconds. The tidy scripts are to be seen behind the questions that follow. */
const BEFORE_QUESTIONS = 100;

type Measured = Script & { block: BlockSvg };

/** How much room a script takes with the comments beside it. */
function measure(block: BlockSvg, comments: readonly WorkspaceComment[]): Measured {
  const side = block.RTL ? -1 : 1;
  const { x, y } = block.getRelativeToSurfaceXY();
  let { height, width } = block.getHeightWidth();
  for (const comment of comments) {
    const { bottom, left, right } = comment.getBoundingRectangle();
    width = Math.max(width, side > 0 ? right - x : x - left);
    height = Math.max(height, bottom - y);
  }
  return { block, x: side * x, y, width, height };
}

/**
 * Stands all scripts in columns; one of them may be chosen to get room. Otherwise the user is asked whether reporters that
 * lie about may go. Everything together is one step for undo.
 */
export function doCleanUp(room: Room, chosen: BlockSvg | null = null): void {
  const { kit, vm, workspace } = room;
  const target = vm.editingTarget;
  workspace.setResizesEnabled(false);
  let group = "";
  try {
    kit.asOneStep(() => {
      group = kit.Events.getGroup();
      arrange(room, chosen?.getRootBlock() ?? null);
    });
  } finally {
    workspace.setResizesEnabled(true);
  }
  setTimeout(() => {
    if (vm.editingTarget !== target || kit.getCodeWorkspace() !== workspace) return;
    kit.Events.flush();
    kit.Events.setGroup(group);
    try {
      offerUnused(room, kit.SCALAR_VARIABLE_TYPE, "unused-var");
      offerUnused(room, kit.LIST_VARIABLE_TYPE, "unused-list");
    } finally {
      kit.Events.setGroup(false);
    }
  }, BEFORE_QUESTIONS);
}

function arrange({ kit, msg, workspace }: Room, chosen: BlockSvg | null): void {
  const scripts = (workspace.getTopBlocks(false) as BlockSvg[]).filter((block) => block.isMovable());
  const isLoose = (block: BlockSvg) => !!block.outputConnection;
  let loose = chosen ? [] : scripts.filter(isLoose);
  if (loose.length && confirm(msg("orphaned", { count: loose.length }))) {
    for (const block of loose) block.dispose(false);
    loose = [];
  }

  const heightOf = ({ iconXY_ }: WorkspaceComment) => iconXY_?.y ?? 0;
  const comments = workspace.getTopComments().filter((comment) => comment.block_);
  const byScript = new Map<BlockSvg, typeof comments>();
  for (const comment of comments.sort((one, other) => heightOf(one) - heightOf(other))) {
    const script = comment.block_!.getRootBlock();
    const above = byScript.get(script) ?? [];
    // Below those on the blocks above, wherever others still stand.
    comment.returnToBlock(above);
    byScript.set(script, [...above, comment]);
  }
  const measured = (blocks: BlockSvg[]) => blocks.map((block) => measure(block, byScript.get(block) ?? []));
  const columns = columnsOf(measured(scripts.filter((block) => !isLoose(block))));
  if (loose.length) columns.unshift(measured(loose));

  const side = workspace.RTL ? -1 : 1;
  const view = { x: 0, y: 0 };
  const grown = columns.flat().find(({ block }) => block === chosen);
  for (const { script, x, y } of placesIn(columns, grown)) {
    const [dx, dy] = [side * (x - script.x), y - script.y];
    if (dx || dy) script.block.moveBy(dx, dy);
    if (script === grown) Object.assign(view, { x: dx, y: dy });
  }
  kit.renderNow(workspace);
  kit.makeRoomForScripts(workspace);

  // The chosen script stays where it is on the screen.
  const { scale, scrollX, scrollY } = workspace;
  if (chosen) workspace.scroll(scrollX - view.x * scale, scrollY - view.y * scale);
  else workspace.scroll(workspace.RTL ? workspace.getMetrics().viewWidth : 0, 0);
}

/** Offers to delete what belongs to the edited sprite and is used nowhere. */
function offerUnused({ msg, vm, workspace }: Room, type: string, question: string): void {
  const variables = workspace.getVariableMap() as VariableMap;
  const used = new Set<unknown>();
  for (const { blocks, isOriginal } of vm.runtime.targets) {
    if (!isOriginal) continue;
    for (const { fields, opcode } of Object.values(blocks._blocks)) {
      for (const { id } of Object.values(fields)) used.add(id);
      // Other sprites read a variable by its name.
      if (opcode === "sensing_of") used.add(fields.PROPERTY?.value);
    }
  }
  const unused = variables
    .getVariablesOfType(type)
    .filter((variable) => variable.isLocal && !used.has(variable.getId()) && !used.has(variable.name));
  const names = unused.map(({ name }) => name).join(", ");
  if (!unused.length || !confirm(msg(question, { count: unused.length }) + names)) return;
  for (const variable of unused) variables.deleteVariable(variable);
}
