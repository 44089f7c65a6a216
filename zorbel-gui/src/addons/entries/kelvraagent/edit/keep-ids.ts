import { isMouth } from "#runtime/blocks/catalog.ts";
import type { BlockRecord } from "#runtime/model/records.ts";
import type { UcfBlock } from "../ucf/types.ts";

type Blocks = ReadonlyMap<string, Readonly<BlockRecord>>;

/** What makes a change of the text: blocks that go and come count more than one that says something else. */
const CHANGED = 1;
const OTHER = 2;
/** Longer stacks are compared only from both ends. */
const MOST_PAIRS = 1_000_000;

/** What a block says, with all that it holds. */
class Sayings {
  readonly #known = new Map<string, string>();

  constructor(readonly blocks: Blocks) {}

  of(id: string): string {
    const known = this.#known.get(id);
    if (known !== undefined) return known;
    // A damaged file may lead in circles.
    this.#known.set(id, "");
    const block = this.blocks.get(id);
    if (!block) return "";
    const { fields, inputs, mutation, opcode } = block;
    const values = Object.values(fields).map(({ name, value }) => [name, String(value)]);
    const held = Object.values(inputs).flatMap(({ name, block: inner }) =>
      inner ? [[name, this.ofStack(inner)]] : [],
    );
    const text = JSON.stringify([opcode, values.sort(), mutation?.proccode, held.sort()]);
    this.#known.set(id, text);
    return text;
  }

  ofStack = (first: string): string =>
    this.stack(first)
      .map((id) => this.of(id))
      .join();

  stack(first: string | null): string[] {
    const ids = new Set<string>();
    for (let id = first; id && this.blocks.has(id) && !ids.has(id); id = this.blocks.get(id)!.next) ids.add(id);
    return [...ids];
  }
}

/**
 * Gives new blocks the ids of those in whose place they come, wherever a script goes on as it was: whoever remembers a
 * block by its id finds it again.
 */
export function keepIds(old: Readonly<Record<string, Readonly<BlockRecord>>>, top: string, added: UcfBlock[]): void {
  const former = new Sayings(new Map(Object.entries(old)));
  const next = new Sayings(new Map(added.map((block) => [block.id, block as BlockRecord])));
  /** Ids of new blocks, and those that they get. */
  const ids = new Map<string, string>();

  const pair = (was: string, is: string): void => {
    const [before, after] = [former.blocks.get(was), next.blocks.get(is)];
    if (before?.opcode !== after?.opcode || !before || !after || ids.has(is)) return;
    ids.set(is, was);
    // The text says 0 of a number that nobody has typed.
    const [typed, written] = [before.fields.NUM, after.fields.NUM];
    if (typed?.value === "" && written?.value === "0") written.value = "";
    for (const { name, block, shadow } of Object.values(after.inputs)) {
      const held = Object.hasOwn(before.inputs, name) ? before.inputs[name]! : null;
      // Slots of foreign files may hold nothing at all, and the text says nothing of these.
      const filled = held?.block ? -1 : added.findIndex(({ id, isLeftOut }) => isLeftOut && id === block);
      if (filled >= 0) {
        added.splice(filled, 1);
        delete after.inputs[name];
      }
      if (!held) continue;
      if (isMouth(after.opcode, name)) pairStacks(held.block, block);
      else if (held.block && block) pair(held.block, block);
      if (held.shadow && shadow && shadow !== block && held.shadow !== held.block) {
        pair(held.shadow, shadow);
        // The text says nothing of what a reporter covers.
        if (ids.get(shadow) === held.shadow) {
          Object.assign(next.blocks.get(shadow)!.fields, structuredClone(former.blocks.get(held.shadow)!.fields));
        }
      }
    }
  };
  const pairStacks = (was: string | null, is: string | null): void => {
    for (const [a, b] of align(former.stack(was), next.stack(is), former, next)) pair(a, b);
  };
  pairStacks(top, added.find(({ topLevel }) => topLevel)?.id ?? null);

  const renamed = <Id extends string | null | undefined>(id: Id): Id => (ids.get(id ?? "") as Id | undefined) ?? id;
  for (const block of added) {
    Object.assign(block, { id: renamed(block.id), parent: renamed(block.parent), next: renamed(block.next) });
    for (const input of Object.values(block.inputs)) {
      Object.assign(input, { block: renamed(input.block), shadow: renamed(input.shadow) });
    }
  }
}

/** The pairs of two stacks that leave the fewest changes. */
function align(was: string[], is: string[], former: Sayings, next: Sayings): [was: string, is: string][] {
  const isSame = (i: number, j: number) => former.of(was[i]!) === next.of(is[j]!);
  const isKind = (i: number, j: number) => former.blocks.get(was[i]!)!.opcode === next.blocks.get(is[j]!)!.opcode;
  const pairs: [string, string][] = [];
  let [start, end, nextEnd] = [0, was.length, is.length];
  for (; start < Math.min(end, nextEnd) && isSame(start, start); start++) pairs.push([was[start]!, is[start]!]);
  for (; end > start && nextEnd > start && isSame(end - 1, nextEnd - 1); end--, nextEnd--)
    pairs.push([was[end - 1]!, is[nextEnd - 1]!]);
  const [rows, columns] = [end - start, nextEnd - start];
  if (rows * columns > MOST_PAIRS) return pairs;
  /** What it takes to change the rest of one stack into the rest of the other. */
  const costs = Array.from({ length: rows + 1 }, () => new Uint32Array(columns + 1));
  const costOf = (i: number, j: number): number =>
    isSame(start + i, start + j) ? 0 : isKind(start + i, start + j) ? CHANGED : 2 * OTHER;
  for (let i = rows; i >= 0; i--) {
    for (let j = columns; j >= 0; j--) {
      if (i === rows || j === columns) costs[i]![j] = OTHER * (rows - i + columns - j);
      else {
        const paired = costs[i + 1]![j + 1]! + costOf(i, j);
        costs[i]![j] = Math.min(paired, OTHER + costs[i + 1]![j]!, OTHER + costs[i]![j + 1]!);
      }
    }
  }
  for (let i = 0, j = 0; i < rows && j < columns; ) {
    const cost = costs[i]![j]!;
    if (cost === OTHER + costs[i + 1]![j]!) i++;
    else if (cost === OTHER + costs[i]![j + 1]!) j++;
    else pairs.push([was[start + i++]!, is[start + j++]!]);
  }
  return pairs;
}
