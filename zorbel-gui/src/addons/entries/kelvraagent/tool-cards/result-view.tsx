/*
 * Shows the outcome of one tool call. The status is looked at first: a running call gets a note
 * and a failed one its error. Otherwise the tool's name picks a function that turns the view into
 * labelled rows, and a tool without one shows its raw result as text.
 */
import type { ReactNode } from "react";
import { PlainText } from "../long-text/plain-text.tsx";
import { msg } from "../texts.ts";
import { countScripts, listOf } from "./changes.ts";
import { hasFoundMistakes } from "./summarize.ts";
import styles from "./tool-call.module.css";
import { countDiagnostics, formatJsonText, type ToolCallView } from "./views.ts";

type Row = readonly [label: string, value: ReactNode];

/** What matters of a result, by the tool's name. */
const grids: Readonly<Record<string, (view: ToolCallView) => readonly Row[]>> = {
  // Drawings don't count as scripts: a scriptOperationCount of 3 with one drawing among the
  // syncResults gives 2.
  applyPatch: ({ files, result }) => [
    [msg("tools.files"), listOf(result?.changedFiles).length || files.length],
    [msg("tools.scripts"), countScripts(result ?? {})],
  ],
  getDiagnostics: (view) => {
    const { errors, warnings } = countDiagnostics([view]);
    return [
      [msg("tools.status"), msg(view.result?.valid ? "tools.valid" : "tools.invalid")],
      [msg("tools.errors"), errors],
      [msg("tools.warnings"), warnings],
    ];
  },
  readFile: ({ args, result }) => [
    [msg("tools.path"), String(result?.path || args.path || "")],
    [msg("tools.lines"), String(result?.totalLines || "?")],
  ],
};

/** What a step has brought. */
export function ResultView({ view }: { view: ToolCallView }) {
  const { name, rawResult, result, status } = view;
  if (status === "running") return <p>{msg("tools.still-running")}</p>;
  // An error that hasFoundMistakes accepts is no failure of the call itself, so it goes on to the
  // rows below.
  if (status === "error" && !hasFoundMistakes(result ?? {})) {
    return <div className={styles.failure}>{String(result?.error || rawResult || msg("tools.call-failed"))}</div>;
  }
  // The name may be one that a model made up, and without hasOwn "toString" would find the
  // inherited function. A missing result leads to the raw text too.
  const grid = result && Object.hasOwn(grids, name) ? grids[name] : undefined;
  if (!grid) return <JsonText text={rawResult} />;
  return (
    <dl className={styles.grid}>
      {grid(view).map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>
            <bdi>{value}</bdi>
          </dd>
        </div>
      ))}
    </dl>
  );
}

/** A text for machines, made readable. */
export function JsonText({ text }: { text: string }) {
  return (
    <div className={styles.raw} dir="ltr">
      <PlainText text={formatJsonText(text) || msg("tools.no-result")} />
    </div>
  );
}
