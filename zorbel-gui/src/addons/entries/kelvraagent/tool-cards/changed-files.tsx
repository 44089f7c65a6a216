/*
 * Lists the files of a change summary under a line with their number and the total counts. The
 * numbers arrive ready added up, and LineCounts draws both the totals and those of each file.
 */
import { msg } from "../texts.ts";
import styles from "./changed-files.module.css";
import type { ChangeSummary } from "./changes.ts";
import { LineCounts } from "./line-counts.tsx";

interface Props {
  changes: ChangeSummary;
  /** Tells how many scripts of each file were written. */
  showsOperations?: boolean;
}

/** Which files were changed, and how much. */
export function ChangedFiles({ changes, showsOperations = false }: Props) {
  // A file with no script operations, such as one where only drawings were written, gets no script
  // count even when showsOperations is set.
  const { files } = changes;
  return (
    <div className={styles.changes}>
      <div className={styles.head}>
        <bdi>{msg("tools.files-changed", { n: files.length })}</bdi>
        <LineCounts {...changes} />
      </div>
      <ul className={styles.files}>
        {files.map((file) => (
          <li key={file.path}>
            <span className={styles.path} dir="ltr" title={file.path}>
              {file.path}
            </span>
            {showsOperations && file.operations > 0 && (
              <bdi className={styles.operations}>{msg("tools.script-changes", { n: file.operations })}</bdi>
            )}
            <LineCounts {...file} />
          </li>
        ))}
      </ul>
    </div>
  );
}
