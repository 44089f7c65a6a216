/*
 * Turns the blocks of an extension record into entries in the runtime's tables of primitives and
 * hats, and takes them out again. Opcodes get the record's id as prefix, and their functions pass
 * the call on to the host. For conditionals and loops a wrapper then starts the branch that the
 * answer names, yielding until a promised answer is there. Aliases are added after the entries
 * they copy, and cached plans are dropped last, once the tables have changed.
 */
import { opcodeAliases, slotAliases } from "../blocks/catalog.ts";
import type { BlockUtility } from "../engine/block-utility.ts";
import type { BlockFunction } from "../engine/plan.ts";
import type { Runtime } from "../engine/runtime.ts";
import { isPromise } from "../util/is-promise.ts";
import { type BlockInfo, BlockType } from "./api.ts";
import type { ExtensionHost } from "./host.ts";
import type { ExtensionRecord } from "./records.ts";

/** The mouth that the answer of a C-block names: true is the first, 0 or false none. */
function runMouth(answer: unknown, util: BlockUtility, isLoop: boolean): void {
  // Fractions are cut and text is read as a number: "2" and 2.7 both give mouth 2, while undefined
  // gives NaN, which becomes 0 and starts nothing.
  const mouth = answer === true ? 1 : Math.trunc(Number(answer)) || 0;
  if (mouth > 0) util.startBranch(mouth, isLoop);
}

/** Blocks that hold others ask their extension which mouth to run; one in a sandbox answers later. */
function mouthFunction(ask: BlockFunction, isLoop: boolean): BlockFunction {
  return (args, util) => {
    const frame = util.stackFrame as { waiting?: { answer?: unknown; isSettled: boolean } };
    // The pending answer is kept in the stack frame, so a run after a yield finds it there and
    // does not call the extension again.
    if (!frame.waiting) {
      const answer = ask(args, util);
      if (!isPromise(answer)) {
        runMouth(answer, util, isLoop);
        return;
      }
      const waiting: { answer?: unknown; isSettled: boolean } = { isSettled: false };
      frame.waiting = waiting;
      const settle = (value?: unknown) => Object.assign(waiting, { answer: value, isSettled: true });
      // A rejected promise settles too, without an answer, so the block runs no mouth instead of
      // yielding forever.
      answer.then(settle, () => settle());
    }
    if (!frame.waiting.isSettled) {
      util.yieldTick();
      return;
    }
    const { answer } = frame.waiting;
    // Removed before the mouth starts, so that a later run with this frame asks afresh.
    delete frame.waiting;
    runMouth(answer, util, isLoop);
  };
}

function functionOf(info: BlockInfo, host: ExtensionHost): BlockFunction {
  const name = info.func ?? info.opcode;
  const run: BlockFunction = (args, util) => host.call(name, [args], util, info);
  if (info.blockType === BlockType.CONDITIONAL) return mouthFunction(run, false);
  return info.blockType === BlockType.LOOP ? mouthFunction(run, true) : run;
}

const codeOf = (record: ExtensionRecord): BlockInfo[] =>
  record.blocks.flatMap(({ info, json }) => (json ? [info as BlockInfo] : []));

/** What was worked out for scripts may hold the old functions. */
function dropPlans(runtime: Runtime): void {
  for (const target of runtime.targets) if (target.isOriginal) target.blocks.resetCache();
  runtime.flyoutBlocks.resetCache();
  runtime.monitorBlocks.resetCache();
}

/** Files may hold a block under a shorter name; it runs the same code. */
function registerAliases(record: ExtensionRecord, runtime: Runtime): void {
  for (const [alias, opcode] of Object.entries(opcodeAliases)) {
    const run = runtime._primitives[opcode];
    // The underscore is part of the test: id "pen" matches "pen_clear" but not "pencil_clear".
    if (!run || !opcode.startsWith(`${record.id}_`)) continue;
    runtime._primitives[alias] = (args, util) => {
      // Slots without an alias keep their name.
      const renamed = Object.entries(args).map(([slot, value]) => [slotAliases[slot] ?? slot, value]);
      return run(Object.fromEntries(renamed), util);
    };
    if (runtime._hats[opcode]) runtime._hats[alias] = runtime._hats[opcode];
  }
}

export function registerBlocks(record: ExtensionRecord, host: ExtensionHost, runtime: Runtime): void {
  for (const info of codeOf(record)) {
    const opcode = `${record.id}_${info.opcode}`;
    const { blockType } = info;
    // An event has no condition: it runs whenever the extension starts it.
    if (blockType !== BlockType.EVENT) runtime._primitives[opcode] = functionOf(info, host);
    if (blockType === BlockType.HAT || blockType === BlockType.EVENT) {
      // A hat is edge-activated unless its info says false; an event is not, whatever its info
      // says.
      runtime._hats[opcode] = {
        edgeActivated: blockType === BlockType.HAT && info.isEdgeActivated !== false,
        restartExistingThreads: info.shouldRestartExistingThreads ?? false,
      };
    }
  }
  registerAliases(record, runtime);
  dropPlans(runtime);
}

export function unregisterBlocks(record: ExtensionRecord, runtime: Runtime): void {
  for (const { opcode } of codeOf(record)) {
    delete runtime._primitives[`${record.id}_${opcode}`];
    delete runtime._hats[`${record.id}_${opcode}`];
  }
  dropPlans(runtime);
}
