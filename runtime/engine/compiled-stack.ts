import { isMouth, plainLoops } from "../blocks/catalog.ts";
import type { Blocks } from "../model/blocks.ts";
import { type BlockPlace, placesOf, type Wait } from "./calls.ts";
import { type Interpreter, readsOnce } from "./interpreter.ts";
import type { Plan } from "./plan.ts";
import type { ExecutionContext, StackFrame, Thread } from "./thread.ts";

/** One level of the stack that the interpreter would have. */
export interface Level {
  blockId: string | null;
  frame: Partial<StackFrame>;
  /** It goes on with what this gives. */
  promise?: PromiseLike<unknown>;
}

type Place = BlockPlace | Wait | null | undefined;

/** Where a block stands in its script. */
interface Path {
  root: string;
  /** The blocks with mouths around it, outermost first. */
  around: string[];
  /** The block itself, or the one that it is a value of. */
  statement: string;
}

function findPath(blocks: Blocks, id: string): Path | null {
  const around: string[] = [];
  let statement = "";
  let block = blocks.getBlock(id);
  // A damaged file may hold a circle of parents.
  for (let steps = 0; block && steps < 1e6; steps++) {
    const parent = blocks.getBlock(block.parent ?? "");
    if (!parent) return { root: block.id, around: around.reverse(), statement: statement || block.id };
    const input = Object.values(parent.inputs).find((each) => each.block === block!.id);
    const isInMouth = input !== undefined && isMouth(parent.opcode, input.name);
    if (isInMouth || parent.next === block.id) statement ||= block.id;
    if (isInMouth) around.push(parent.id);
    block = parent;
  }
  return null;
}

function pathOf(blocks: Blocks, id: string): Path | null {
  const { paths } = blocks._cache;
  let path = paths.get(id) as Path | null | undefined;
  if (path === undefined) {
    path = findPath(blocks, id);
    paths.set(id, path);
  }
  return path;
}

const plainMouths = new Set(["control_if", "control_if_else", "control_all_at_once"]);

type MouthState = { isLoop: boolean; context: ExecutionContext | null };

/** What a block with mouths keeps while they run; null when the script has nothing to tell, since the block is new. */
function mouthState(opcode: string, known: unknown): MouthState | null {
  if (plainLoops.has(opcode)) return { isLoop: true, context: null };
  if (plainMouths.has(opcode)) return { isLoop: false, context: null };
  if (!Array.isArray(known)) return (known as MouthState | undefined) ?? null;
  const [round, rounds] = known as [number, number];
  const context = opcode === "control_repeat" ? { rounds: rounds - round - 1 } : { round: round + 1, rounds };
  return { isLoop: true, context };
}

/** Works out the interpreter's stack for a compiled script that waits. */
class StackReader {
  readonly levels: Level[] = [];
  private readonly blocks: Blocks;

  constructor(
    private readonly thread: Thread,
    private readonly interpreter: Interpreter,
  ) {
    // They may have changed since. The interpreter finds its way from where it would stand itself.
    this.blocks = thread.origin?.blocks ?? thread.blockContainer;
  }

  /** False when the levels end before the place where the script is. */
  read(): boolean {
    const { calls, origin } = this.thread;
    // Scripts of packed projects answer no questions, and have no blocks.
    if (!origin) return false;
    const places = placesOf(calls);
    if (places.length === 0) this.levels.push({ blockId: this.thread.peekStack(), frame: {} });
    return places.every((place, i) => {
      // The custom block that made this call is gone already, and its own caller gets no value.
      if (calls[i]!.isMute) this.levels.push({ blockId: null, frame: { isCall: true } });
      if (place && "begins" in place) return this.begin(place.begins!);
      // Other waits belong to the block below them.
      if (!place || !("blocks" in place)) return place !== null;
      return this.addCall(place, i, places[i + 1]);
    });
  }

  private addCall(place: BlockPlace, index: number, above: Place): boolean {
    const { blocks, levels } = this;
    const block = place.blocks[place.at]!;
    const path = pathOf(blocks, block);
    if (!path) return false;
    const known = Object.fromEntries(Object.entries(place.known).map(([i, value]) => [place.blocks[Number(i)], value]));
    const first = levels.length;
    for (const id of path.around) {
      const state = mouthState(blocks.getBlock(id)!.opcode, known[id]);
      if (!state) return false;
      this.add(id, { isLoop: state.isLoop, executionContext: state.context });
    }
    if (!this.addStatement(path.statement, block, known, above)) return false;
    if (index === 0) return true;
    const prototype = blocks.getBlock(blocks.getBlock(path.root)?.inputs.custom_block?.block ?? "");
    const body = this.bodyFrame(prototype?.mutation?.proccode, place.args);
    if (body) Object.assign(levels[first]!.frame, body, place.isWarp && { warpMode: true });
    return body !== null;
  }

  /** A custom block that has not run a block yet. */
  private begin({ run, args }: NonNullable<Wait["begins"]>): boolean {
    const { procedures } = this.thread;
    const code = Object.keys(procedures)
      .find((variant) => procedures[variant] === run)
      ?.slice(1);
    const definition = this.blocks.getProcedure(code ?? "")?.definition;
    const frame = this.bodyFrame(code, args);
    if (!definition || !frame) return false;
    this.levels.push({ blockId: this.blocks.getNextBlock(definition), frame });
    return true;
  }

  private add(blockId: string, frame: Partial<StackFrame>): Level {
    const { blocks, levels } = this;
    const opcode = blocks.getBlock(blockId)!.opcode;
    const below = blocks.getBlock(levels.at(-1)?.blockId ?? "");
    if (below?.opcode === "control_all_at_once") frame.warpMode = true;
    // The number of rounds is not worked out again.
    if (frame.executionContext && readsOnce.has(opcode)) frame.step = this.planOf(blockId)!.steps.length - 1;
    const level = { blockId, frame };
    levels.push(level);
    return level;
  }

  private planOf(blockId: string): Plan | null {
    return this.interpreter.planOf(this.blocks, blockId);
  }

  /** What the call is at: a block that is to run (again), or one that waits for what stands above it. */
  private addStatement(id: string, block: string, known: Readonly<Record<string, unknown>>, above: Place): boolean {
    const state = known[id] === undefined ? null : mouthState(this.blocks.getBlock(id)!.opcode, known[id]);
    const executionContext = state?.context ?? null;
    if (!above) {
      this.add(id, { executionContext });
      return above !== null;
    }
    const steps = this.planOf(id)?.steps ?? [];
    const index = steps.findIndex(({ blockId }) => blockId === block);
    const step = steps[index];
    if (!step) return false;
    const again = "again" in above ? above.again : null;
    // Custom blocks that the editor gives name their values in another way.
    if (again && step.opcode === "procedures_call") return false;
    const values = steps.slice(0, index).map(({ blockId, into, slot }) => {
      return again && into === step.args ? again[slot] : known[blockId];
    });
    const level = this.add(id, { values, executionContext });
    level.frame.step = index;
    if ("blocks" in above || above.begins) Object.assign(level.frame, { isCall: true, waitingReporter: true });
    else if (above.promise) level.promise = above.promise;
    else if (again) level.frame[index < steps.length - 1 ? "valueContext" : "executionContext"] = above.context ?? null;
    else Object.assign(level.frame, { hasResult: true, result: above.result });
    return true;
  }

  private bodyFrame(code: unknown, args: readonly unknown[] = []): Partial<StackFrame> | null {
    const procedure = this.blocks.getProcedure(String(code));
    if (!procedure) return null;
    return { procedureCode: String(code), params: new Map(procedure.names.map((name, i) => [name, args[i]])) };
  }
}

/** The levels that the interpreter would have for a compiled script that waits, as far as the script can tell them. */
export function compiledLevels(thread: Thread, interpreter: Interpreter): readonly Level[] {
  const reader = new StackReader(thread, interpreter);
  reader.read();
  return reader.levels;
}

/** Lets the interpreter go on with a compiled script, from where it is. False when that cannot be told in blocks. */
export function leaveCompiled(thread: Thread, interpreter: Interpreter): boolean {
  const reader = new StackReader(thread, interpreter);
  if (!reader.read()) return false;
  while (thread.stackFrames.length > 0) thread.popStack();
  for (const { blockId, frame, promise } of reader.levels) {
    const pushed = Object.assign(thread.pushStack(blockId), frame);
    // A promise of its own, or the compiled script would take the answer.
    if (promise) interpreter.waitFor(thread, pushed, Promise.resolve(promise).then());
  }
  thread.leaveCompiled();
  return true;
}
