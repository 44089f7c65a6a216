import { type ToolCallStatus, toolCallStatus } from "../chat/export.ts";
import { parsePayload, parseRecord } from "../chat/stream.ts";
import type { ChatMessage, ToolCall } from "../chat/types.ts";
import { msg } from "../texts.ts";
import { listOf } from "./changes.ts";
import { type PatchFileView, parsePatchForDisplay } from "./patch-view.ts";
import { type Fields, summarizeToolCall } from "./summarize.ts";

/** One step of the agent's, as the cards show it. */
export interface ToolCallView {
  id: string;
  name: string;
  args: Fields;
  rawArguments: string;
  result?: Fields;
  /** Empty while the tool is at work. */
  rawResult: string;
  status: ToolCallStatus;
  summary: string;
  /** What a patch does, file by file. */
  files: readonly PatchFileView[];
}

/** JSON as people can read it; any other text as it is. */
export function formatJsonText(text: string): string {
  try {
    return JSON.stringify(JSON.parse(text), null, 2);
  } catch {
    return text;
  }
}

function buildView({ function: call, id }: ToolCall, rawResult: string, isGenerating: boolean): ToolCallView {
  const { arguments: rawArguments, name } = call;
  const args = parseRecord(rawArguments) ?? {};
  const result = parsePayload<Fields>(rawResult);
  // When the reply broke off, or the window was closed meanwhile, nobody is at work any more.
  const status = rawResult || isGenerating ? toolCallStatus({ content: rawResult }) : "error";
  const summarize = () => {
    if (!rawResult && status === "error") return msg("tools.broken-off");
    // Very long answers are cut, and then nobody can count what is in them.
    if (!result && status === "success" && /^[[{]/.test(rawResult)) return msg("tools.summary-success");
    return summarizeToolCall(name, args, result ?? {}, status);
  };
  return {
    id,
    name,
    args,
    rawArguments,
    result: result ?? undefined,
    rawResult,
    status,
    summary: summarize(),
    files: typeof args.patch === "string" ? parsePatchForDisplay(args.patch) : [],
  };
}

/** The steps of a card. Those that are the same as in `known` are taken from there, since their texts can be long. */
export function buildToolCallViews(
  toolCalls: readonly ToolCall[],
  toolResults: readonly ChatMessage[],
  isGenerating: boolean,
  known: readonly ToolCallView[] = [],
): ToolCallView[] {
  // Some providers give the calls of each reply the same ids again, so each answer serves once.
  const answers = [...toolResults];
  return toolCalls.map((call, i) => {
    const place = answers.findIndex((answer) => answer.tool_call_id === call.id);
    const rawResult = place < 0 ? "" : answers.splice(place, 1)[0]!.content;
    const old = known[i];
    const isSame =
      old?.id === call.id &&
      old.name === call.function.name &&
      old.rawArguments === call.function.arguments &&
      old.rawResult === rawResult &&
      (rawResult !== "" || (old.status === "running") === isGenerating);
    return isSame ? old : buildView(call, rawResult, isGenerating);
  });
}

export interface DiagnosticTotals {
  errors: number;
  warnings: number;
}

/** What the tools have found fault with. */
export function countDiagnostics(views: readonly ToolCallView[]): DiagnosticTotals {
  const found = views.flatMap(({ result }) => listOf(result?.diagnostics) as (Fields | null)[]);
  const sum = (key: string) => found.reduce((total, entry) => total + listOf(entry?.[key]).length, 0);
  return { errors: sum("errors"), warnings: sum("warnings") };
}
