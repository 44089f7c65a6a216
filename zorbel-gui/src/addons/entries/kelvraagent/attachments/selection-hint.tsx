import { msg } from "../texts.ts";
import styles from "./selection-hint.module.css";

export function SelectionHint({ visible }: { visible: boolean }) {
  return visible && <div className={styles.selectionHint}>{msg("blocks.hint")}</div>;
}
