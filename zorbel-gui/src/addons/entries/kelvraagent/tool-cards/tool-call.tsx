/*
 * Draws one step as a row with its status, name and summary, which opens to show diffs, the result
 * and the raw texts. Everything shown comes from the view it is given, and since memo compares
 * that view by identity, a step is drawn again only when a new view object arrives or its own open
 * state changes. Whether it starts open is decided once, when it is first drawn: a patch that was
 * running then stays open even if it fails later.
 */
import checkIcon from "lucide-static/icons/check.svg?raw";
import failedIcon from "lucide-static/icons/x.svg?raw";
import { memo, useState } from "react";
import { classNames } from "#widgets/class-names.ts";
import type { ToolCallStatus } from "../chat/export.ts";
import { Icon } from "../icon.tsx";
import { msg } from "../texts.ts";
import { DiffView } from "./diff-view.tsx";
import { toolActionLabel, toolStatusLabel } from "./labels.ts";
import { JsonText, ResultView } from "./result-view.tsx";
import styles from "./tool-call.module.css";
import type { ToolCallView } from "./views.ts";

/** So many files are shown at once. */
const MOST_OPEN = 2;

function ToolStatusGlyph({ status }: { status: ToolCallStatus }) {
  // A running step has an empty span that only its class can style; any status other than success
  // or running gets the cross.
  return (
    <span className={classNames(styles.glyph, styles[status])}>
      {status !== "running" && <Icon drawing={status === "success" ? checkIcon : failedIcon} />}
    </span>
  );
}

/** One step: what the agent did in a line, and behind it everything about it. */
export const ToolCall = memo(({ view }: { view: ToolCallView }) => {
  const { files, name, rawArguments, rawResult, status, summary } = view;
  // What it changes is what people want to see.
  const [isOpen, setOpen] = useState(name === "applyPatch" && status !== "error");
  // Follows the details element through onToggle, so that the raw JSON is formatted and put on the
  // page only while someone has it open. Long arguments and results cost nothing before that.
  const [isRawOpen, setRawOpen] = useState(false);
  return (
    <li className={classNames(styles.call, status === "running" && styles.atWork)}>
      <button aria-expanded={isOpen} className={styles.header} type="button" onClick={() => setOpen(!isOpen)}>
        <ToolStatusGlyph status={status} />
        <span className={styles.name} title={name}>
          {toolActionLabel(name)}
        </span>
        <span className={styles.summary} dir="auto" title={summary}>
          {summary}
        </span>
        <span className={classNames(styles.pill, styles[status])}>{toolStatusLabel(status)}</span>
      </button>
      {isOpen && (
        <div className={styles.detail}>
          {files.map((file, i) => (
            <DiffView file={file} isOpenAtFirst={files.length <= MOST_OPEN} key={i} />
          ))}
          <h4>{msg("tools.result")}</h4>
          <ResultView view={view} />
          <details onToggle={(event) => setRawOpen(event.currentTarget.open)}>
            <summary>{msg("tools.raw")}</summary>
            {isRawOpen && (
              <>
                <h4>{msg("tools.arguments")}</h4>
                <JsonText text={rawArguments || "{}"} />
                <h4>{msg("tools.returned")}</h4>
                <JsonText text={rawResult} />
              </>
            )}
          </details>
        </div>
      )}
    </li>
  );
});
ToolCall.displayName = "ToolCall";
