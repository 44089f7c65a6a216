import type { Sequencer } from "#runtime/engine/sequencer.ts";
import { STATUS_DONE } from "#runtime/engine/status.ts";
import type { Thread } from "#runtime/engine/thread.ts";

type Level = ReturnType<Sequencer["levelsOf"]>[number];

interface Row {
  type: "thread-header" | "thread-stack" | "compiled";
  /** How many scripts wait for this one, one for the other. */
  depth: number;
}

export interface HeaderRow extends Row {
  type: "thread-header";
  targetName: string;
  /** Threads are counted from 1, as they are first seen. */
  id: number;
}

export interface StackRow extends Row {
  type: "thread-stack";
  thread: Thread;
  blockId: string;
  /** The next single step runs it. */
  running: boolean;
}

export interface CompiledRow extends Row {
  type: "compiled";
}

export type ThreadRow = HeaderRow | StackRow | CompiledRow;

interface Known {
  header: HeaderRow;
  note: CompiledRow;
  /** By block and level. */
  blocks: Map<string, StackRow>;
}

/** Tells of all running scripts where they are. The same things get the same rows, however often it is asked. */
export class ThreadRows {
  private readonly known = new WeakMap<Thread, Known>();
  private count = 0;

  constructor(private readonly sequencer: Pick<Sequencer, "levelsOf">) {}

  list(threads: readonly Thread[], running: Thread | null): ThreadRow[] {
    const rows: ThreadRow[] = [];
    // Those that a single step has brought to their end stay among the threads until the next tick.
    const shown = threads.filter(({ status, updateMonitor }) => !updateMonitor && status !== STATUS_DONE);
    const levels = new Map(shown.map((thread) => [thread, this.sequencer.levelsOf(thread)]));
    const awaitedAt = ({ frame }: Level) => frame.executionContext?.awaitedThreads ?? [];
    const awaited = new Set([...levels.values()].flatMap((own) => own.flatMap(awaitedAt)));

    const add = (thread: Thread, depth: number): void => {
      const own = levels.get(thread);
      if (!own) return;
      levels.delete(thread);
      const { blocks, header, note } = this.get(thread, depth);
      rows.push(header);
      const last = own.findLastIndex(({ blockId }) => blockId !== null);
      const addBlock = (blockId: string | null, level: number): void => {
        if (!blockId || !thread.blockContainer.getBlock(blockId)) return;
        const key = `${level} ${blockId}`;
        let row = blocks.get(key);
        if (!row) blocks.set(key, (row = { type: "thread-stack", depth, thread, blockId, running: false }));
        row.running = thread === running && level === last;
        rows.push(row);
      };
      if (own[0]?.blockId !== thread.topBlock) addBlock(thread.topBlock, -1);
      own.forEach((level, i) => {
        addBlock(level.blockId, i);
        for (const each of awaitedAt(level)) add(each, depth + 1);
      });
      if (own.length === 0) rows.push(note);
    };
    for (const thread of shown) if (!awaited.has(thread)) add(thread, 0);
    // Two that wait for one another.
    for (const thread of shown) add(thread, 0);
    return rows;
  }

  private get(thread: Thread, depth: number): Known {
    let known = this.known.get(thread);
    if (!known) {
      const targetName = thread.target.getName();
      known = {
        header: { type: "thread-header", depth, targetName, id: ++this.count },
        note: { type: "compiled", depth: 1 },
        blocks: new Map(),
      };
      this.known.set(thread, known);
    }
    return known;
  }
}
