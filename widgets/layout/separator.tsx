/*
 * Draws a horizontal rule with the module's own class.
 */
import styles from "./separator.module.css";

export function Separator() {
  return <hr className={styles.separator} />;
}
