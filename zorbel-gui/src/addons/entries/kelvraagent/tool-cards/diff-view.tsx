/*
 * Shows one file of a parsed patch as a section that folds: the header with path and counts stays,
 * and the lines are rendered only while it is open.
 */
import chevronIcon from "lucide-static/icons/chevron-down.svg?raw";
import { useState } from "react";
import { Icon } from "../icon.tsx";
import { msg } from "../texts.ts";
import styles from "./diff-view.module.css";
import { LineCounts } from "./line-counts.tsx";
import type { DiffLine, PatchFileView } from "./patch-view.ts";

const marks: Readonly<Record<DiffLine["kind"], string>> = { add: "+", delete: "-", meta: "·", context: " " };

/** What a patch changes in one file, line by line. */
export function DiffView({ file, isOpenAtFirst }: { file: PatchFileView; isOpenAtFirst: boolean }) {
  // Only the first render reads isOpenAtFirst; after that the button alone decides.
  const [isOpen, setOpen] = useState(isOpenAtFirst);
  // Added lines have no oldLine and deleted ones no newLine, so that cell stays empty: after "@@
  // -5 +5 @@" a context line shows 5 and 5, a deletion then 6 on the left, an addition 6 on the
  // right.
  const { lines, path, truncated } = file;
  return (
    <section className={styles.diff}>
      <button aria-expanded={isOpen} className={styles.header} type="button" onClick={() => setOpen(!isOpen)}>
        <Icon className={styles.chevron} drawing={chevronIcon} />
        <span className={styles.path} dir="ltr" title={path}>
          {path}
        </span>
        <LineCounts {...file} />
      </button>
      {isOpen && (
        <div className={styles.body} dir="ltr">
          {lines.map(({ kind, newLine, oldLine, text }, i) => (
            <div className={styles[kind]} key={i}>
              <span>{oldLine}</span>
              <span>{newLine}</span>
              <span>{marks[kind]}</span>
              <code>{text || " "}</code>
            </div>
          ))}
          {truncated && <p className={styles.truncated}>{msg("tools.diff-cut")}</p>}
        </div>
      )}
    </section>
  );
}
