/*
 * Draws the added and deleted line counts, left to right whatever the direction of the surrounding
 * text.
 */
import styles from "./line-counts.module.css";

/** How many lines came and went. */
export function LineCounts({ added, deleted }: { added: number; deleted: number }) {
  return (
    <span className={styles.counts} dir="ltr">
      <span className={styles.added}>+{added}</span>
      <span className={styles.deleted}>-{deleted}</span>
    </span>
  );
}
