import { parseRecord } from "../chat/stream.ts";
import type { ChatMessage } from "../chat/types.ts";
import { mutatingTools } from "../tools/agent-tools.ts";
import { countPatchLines } from "./patch-view.ts";
import { subjectOf } from "./summarize.ts";

export interface ChangedFileStat {
  path: string;
  added: number;
  deleted: number;
  /** How many scripts were written. */
  operations: number;
}

export interface ChangeSummary {
  files: ChangedFileStat[];
  added: number;
  deleted: number;
  operations: number;
}

export interface Deed {
  tool: string;
  /** The name of what it was done to, if there is one. */
  subject: string;
}

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

const isDrawing = (written: unknown): boolean =>
  (written as { costumeIndex?: unknown } | null)?.costumeIndex !== undefined;

/** How many scripts a patch has written. The number in its answer has the drawings in it. */
export const countScripts = ({ scriptOperationCount, syncResults }: Record<string, unknown>): number =>
  (Number(scriptOperationCount) || 0) - listOf(syncResults).filter(isDrawing).length;

/** Adds up what happened to each file. */
export class ChangeCounter {
  private readonly files = new Map<string, ChangedFileStat>();

  add({ path, ...counts }: { path: string } & Partial<ChangedFileStat>): void {
    const file = this.files.get(path) ?? { path, added: 0, deleted: 0, operations: 0 };
    this.files.set(path, file);
    file.added += counts.added ?? 0;
    file.deleted += counts.deleted ?? 0;
    file.operations += counts.operations ?? 0;
  }

  /** What the answer to a patch says was written. */
  addWritten(result: Record<string, unknown> | null | undefined): void {
    for (const entry of listOf(result?.syncResults)) {
      const { operationCount, path } = (entry ?? {}) as { operationCount?: unknown; path?: unknown };
      if (path && typeof path === "string")
        this.add({ path, operations: isDrawing(entry) ? 0 : Number(operationCount) || 0 });
    }
  }

  get summary(): ChangeSummary {
    const files = [...this.files.values()];
    const sum = (key: "added" | "deleted" | "operations") => files.reduce((total, file) => total + file[key], 0);
    return { files, added: sum("added"), deleted: sum("deleted"), operations: sum("operations") };
  }
}

/** The calls of the last reply that did what they were asked to. */
function* latestSuccesses(messages: readonly ChatMessage[]) {
  const turn = messages.slice(messages.findLastIndex(({ role }) => role === "user") + 1);
  for (const [i, { role, tool_calls: calls = [] }] of turn.entries()) {
    if (role !== "assistant") continue;
    for (const { function: call, id } of calls) {
      // Some providers give the calls of each reply the same ids again.
      const answer = turn.slice(i + 1).find((message) => message.role === "tool" && message.tool_call_id === id);
      const result = parseRecord(answer?.content);
      if (result && result.success !== false) yield { call, result };
    }
  }
}

/** What the last reply has changed in the project's files, once it has ended. */
export function summarizeLatestPatches(messages: readonly ChatMessage[], isGenerating: boolean): ChangeSummary | null {
  if (isGenerating) return null;
  const changes = new ChangeCounter();
  for (const { call, result } of latestSuccesses(messages)) {
    if (call.name !== "applyPatch") continue;
    const { patch } = parseRecord(call.arguments) ?? {};
    for (const counts of typeof patch === "string" ? countPatchLines(patch) : []) changes.add(counts);
    for (const path of listOf(result.changedFiles)) if (path && typeof path === "string") changes.add({ path });
    changes.addWritten(result);
  }
  const { summary } = changes;
  return summary.files.length ? summary : null;
}

/** What the last reply has done to sprites, costumes and extensions as wholes. */
export function listLatestDeeds(messages: readonly ChatMessage[]): Deed[] {
  const deeds: Deed[] = [];
  for (const { call, result } of latestSuccesses(messages)) {
    const subject = subjectOf(result);
    const isKnown = deeds.some((deed) => deed.tool === call.name && deed.subject === subject);
    if (call.name !== "applyPatch" && mutatingTools.has(call.name) && !isKnown)
      deeds.push({ tool: call.name, subject });
  }
  return deeds;
}
