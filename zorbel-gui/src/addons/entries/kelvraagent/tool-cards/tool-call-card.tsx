/*
 * Draws the collapsible card for a run of tool calls. Each render pairs the calls with their
 * answers as views, and the title, the counts, the changed files and the diagnostics are all
 * derived from those views, so they cannot disagree. The views of the last render are handed back
 * to the builder, which reuses those that did not change. Rendering itself is skipped while the
 * calls, the answers and the generating flag stay the same.
 */
import chevronIcon from "lucide-static/icons/chevron-down.svg?raw";
import { memo, useState } from "react";
import { classNames } from "#widgets/class-names.ts";
import type { ToolCall as Call, ChatMessage } from "../chat/types.ts";
import { Icon } from "../icon.tsx";
import { msg } from "../texts.ts";
import { ChangedFiles } from "./changed-files.tsx";
import { ChangeCounter } from "./changes.ts";
import { ToolCall } from "./tool-call.tsx";
import styles from "./tool-call-card.module.css";
import { buildToolCallViews, countDiagnostics, type ToolCallView } from "./views.ts";

interface Props {
  toolCalls: readonly Call[];
  toolResults?: readonly ChatMessage[];
  /** Without an answer, a call still runs. */
  isGenerating: boolean;
}

/**
 * Compares the items by identity, so a new array with the same objects counts as the same. A call
 * or answer that is altered in place would go unnoticed here and the card would keep its old
 * content; changes have to arrive as new objects. A missing list equals an empty one.
 */
const isSameList = (a: readonly unknown[] = [], b: readonly unknown[] = []): boolean =>
  a.length === b.length && a.every((item, i) => item === b[i]);

const isSame = (a: Props, b: Props): boolean =>
  a.isGenerating === b.isGenerating && isSameList(a.toolCalls, b.toolCalls) && isSameList(a.toolResults, b.toolResults);

function changesOf(views: readonly ToolCallView[]) {
  // Only patches count here: the lines come from the patch text in the arguments, and the result
  // is handed over as well for what it reports.
  const changes = new ChangeCounter();
  for (const { files, name, result } of views) {
    if (name !== "applyPatch") continue;
    for (const { added, deleted, path } of files) changes.add({ path, added, deleted });
    changes.addWritten(result);
  }
  return changes.summary;
}

function countText(views: readonly ToolCallView[]): string {
  const done = views.filter(({ status }) => status === "success").length;
  const failed = views.filter(({ status }) => status === "error").length;
  // Running steps are part of n but of neither other number: one success, one error and one
  // running step give n 3, done 1, failed 1.
  return msg(failed ? "tools.card-count-failed" : "tools.card-count", { n: views.length, done, failed });
}

/** The steps that the agent took between two things that it said. */
export const ToolCallCard = memo(({ isGenerating, toolCalls, toolResults = [] }: Props) => {
  const [isOpen, setOpen] = useState(true);
  // Long texts are read once, and not again with each step that follows.
  const [known] = useState<{ views: ToolCallView[] }>({ views: [] });
  const views = buildToolCallViews(toolCalls, toolResults, isGenerating, known.views);
  // Written straight into the state object, not through a setter, because the views are a cache
  // and storing them must not cause another render.
  known.views = views;

  const isRunning = views.some(({ status }) => status === "running");
  const hasFailed = views.some(({ status }) => status === "error");
  // Running wins over failed, so an early failure does not change the title until the last step
  // has ended.
  const title = isRunning ? "tools.card-running" : hasFailed ? "tools.card-failed" : "tools.card-done";
  const changes = changesOf(views);
  // These come from the diagnostics in the results of all tools, not of patches alone.
  const { errors, warnings } = countDiagnostics(views);
  return (
    <section className={classNames(styles.card, isRunning && styles.running)}>
      <button aria-expanded={isOpen} className={styles.header} type="button" onClick={() => setOpen(!isOpen)}>
        <span className={styles.dot} />
        <span className={styles.head}>
          <span className={styles.title}>{msg(title)}</span>
          <span className={styles.count} dir="auto">
            {countText(views)}
          </span>
        </span>
        <Icon className={styles.chevron} drawing={chevronIcon} />
      </button>
      {isOpen && (
        <div className={styles.body}>
          {changes.files.length > 0 && <ChangedFiles changes={changes} />}
          {errors + warnings > 0 && (
            <div className={styles.findings}>
              <span className={errors ? styles.errors : styles.none}>{msg("tools.errors-count", { n: errors })}</span>
              <span className={warnings ? styles.warnings : styles.none}>
                {msg("tools.warnings-count", { n: warnings })}
              </span>
            </div>
          )}
          <ul className={styles.calls}>
            {views.map((view, i) => (
              <ToolCall key={i} view={view} />
            ))}
          </ul>
        </div>
      )}
    </section>
  );
}, isSame);
ToolCallCard.displayName = "ToolCallCard";
