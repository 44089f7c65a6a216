import styles from "./spinner.module.css";

/** Stands in the code area until the block editor has loaded. */
export function BlockEditorSpinner() {
  return (
    <div className={styles.container}>
      <div className={styles.spinner} />
    </div>
  );
}
