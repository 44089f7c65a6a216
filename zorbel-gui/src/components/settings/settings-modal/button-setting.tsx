import type { ReactNode } from "react";
import styles from "./settings-modal.module.css";

interface Props {
  /** What the button does; always shown. */
  help: ReactNode;
  label: ReactNode;
  onClick: () => void;
}

export function ButtonSetting({ help, label, onClick }: Props) {
  return (
    <div className={styles.setting}>
      <div>
        <button className={styles.button} type="button" onClick={onClick}>
          {label}
        </button>
      </div>
      <div className={styles.detail}>{help}</div>
    </div>
  );
}
